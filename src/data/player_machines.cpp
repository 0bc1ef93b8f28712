#include "data/player_machines.h"

#include <algorithm>

#include "base/number_text.h"
#include "data/date_text.h"
#include "data/game_bonuses.h"
#include "data/game_economy.h"
#include "data/game_machines.h"
#include "data/player_clock.h"
#include "data/player_collections.h"
#include "data/player_progress.h"
#include "data/player_records.h"
#include "data/settings_journal.h"
#include "engine/clock.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

std::string keyOf(int index) { return GameMachines::instance().slotMachineKeyFromIndex(index).value_or(""); }
std::string settingOf(int index, const char* suffix) { return "SlotMachine" + keyOf(index) + suffix; }

double storedDate(const std::string& setting) {
    return parseDateText(settings().getText(setting)).value_or(utcNow());
}

}  // namespace

// ---- Bonus pool

const Json* PlayerMachines::bonusPoolSymbolsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* symbols = machine ? findMember(*machine, "bonuses") : nullptr;
    return symbols && symbols->is_array() ? symbols : nullptr;
}

bool PlayerMachines::addBonusPoolSymbol(const std::string& bonusPoolSymbol, int index) {
    const Json* collected = bonusPoolSymbolsForSlotMachine(index);
    if (!collected || std::find(collected->begin(), collected->end(), bonusPoolSymbol) != collected->end()) {
        return false;
    }
    const GameBonuses& bonuses = GameBonuses::instance();
    const GameMachines& table = GameMachines::instance();
    if (collected->empty()) {  // it opens a pool
        const double end = PlayerClock::instance().currentTimeStamp() + bonuses.bonusPoolDurationInSeconds();
        addBonusPoolChips(table.startingBonusPoolChipsForSlotMachine(
                              index, PlayerCollections::instance().levelForSlotMachine(index)),
                          index);
        (*changeMachineRecord(index))["bonusExpireTime"] = end;
    }
    (*changeMachineRecord(index))["bonuses"].push_back(bonusPoolSymbol);
    return true;
}

void PlayerMachines::addBonusPoolChips(double deltaBonusPoolChips, int index) {
    if (Json* deltas = changeMachineDeltas(index))
        addTo(*deltas, "deltaBonusPool", deltaBonusPoolChips, false);
}
double PlayerMachines::bonusPoolChipsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* deltas = machineDeltas(index);
    if (!machine) return 0;
    return numberOf(*machine, "bonusPool") + (deltas ? numberOf(*deltas, "deltaBonusPool") : 0);
}
double PlayerMachines::IsbonusPoolTime(int index) const {
    const Json* machine = machineRecord(index);
    return machine ? numberOf(*machine, "bonusExpireTime") : 0;
}
double PlayerMachines::bonusPoolEndTimeForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && findMember(*machine, "bonusExpireTime") ? IsbonusPoolTime(index) : utcNow();
}
void PlayerMachines::clearBonusPoolForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) {
        (*machine)["bonusPool"] = 0.0;
        (*machine)["bonuses"] = Json::array();
        (*machine)["bonusExpireTime"] = 0.0;
    }
    if (Json* deltas = changeMachineDeltas(index)) {
        (*deltas)["deltaBonusPool"] = 0.0;
        (*deltas)["claimedBonusPool"] = true;
    }
}

// ---- Spins and the bonus that each machine gives once

int PlayerMachines::lifetimeSpinsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* deltas = machineDeltas(index);
    return static_cast<int>((machine ? numberOf(*machine, "spins") : 0) +
                            (deltas ? numberOf(*deltas, "deltaSpins") : 0));
}
void PlayerMachines::incrementLifetimeSpinsForSlotMachine(int index) {
    if (Json* deltas = changeMachineDeltas(index)) addTo(*deltas, "deltaSpins", 1, true);
}
bool PlayerMachines::awardedBonusForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && truthOf(*machine, "bonused");
}
void PlayerMachines::setAwardedBonusForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) (*machine)["bonused"] = true;
}

// ---- A free-spin series under way, kept on this device so that it goes on after a restart

int PlayerMachines::freeSpins(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpins")));
}
void PlayerMachines::setFreeSpins(int freeSpins, int index) {
    settings().setInt(settingOf(index, ".freeSpins"), freeSpins);
}
void PlayerMachines::addFreeSpins(int deltaFreeSpins, int index) {
    setFreeSpins(freeSpins(index) + deltaFreeSpins, index);
}
double PlayerMachines::freeSpinWinningsForGen2Machine(int index) const {
    return settings().getDouble(settingOf(index, ".freeSpinsWinnings"));
}
void PlayerMachines::setFreeSpinWinnings(double winnings, int index) {
    settings().setDouble(settingOf(index, ".freeSpinsWinnings"), winnings);
}
int PlayerMachines::freeSpinsBetAmountIndexForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinsBetAmountIndex")));
}
void PlayerMachines::setFreeSpinsBetAmountIndex(int betAmountIndex, int index) {
    settings().setInt(settingOf(index, ".freeSpinsBetAmountIndex"), betAmountIndex);
}
int PlayerMachines::freeSpinsPayLines(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinsPayLines")));
}
void PlayerMachines::setFreeSpinsPayLines(int payLines, int index) {
    settings().setInt(settingOf(index, ".freeSpinsPayLines"), payLines);
}
int PlayerMachines::freeSpinModeTypeForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinModeType")));
}
void PlayerMachines::setFreeSpinModeType(int freeSpinModeType, int index) {
    settings().setInt(settingOf(index, ".freeSpinModeType"), freeSpinModeType);
}
std::string PlayerMachines::reelSetNameForGen2Machine(int index) const {
    return settings().getText(settingOf(index, ".reelSetName"));
}
void PlayerMachines::setReelSetName(const std::string& reelSetName, int index) {
    settings().setText(settingOf(index, ".reelSetName"), reelSetName);
}
std::string PlayerMachines::heldWildsForGen2Machine(int index) const {
    return settings().getText(settingOf(index, ".heldWilds"));
}
void PlayerMachines::setHeldWilds(const std::string& heldWilds, int index) {
    settings().setText(settingOf(index, ".heldWilds"), heldWilds);
}

// ---- What a running spin owes

const Json* PlayerMachines::owed() const { return findMember(playerData_, "owed"); }
void PlayerMachines::setOwed(Json owed) {
    Json& record = changeSyncedQuietly();
    if (owed.is_null()) {
        record.erase("owed");
    } else {
        record["owed"] = std::move(owed);
    }
}
int PlayerMachines::freeSpinMultiplierForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinMultiplier")));
}
void PlayerMachines::setFreeSpinMultiplier(int freeSpinMultiplier, int index) {
    settings().setInt(settingOf(index, ".freeSpinMultiplier"), freeSpinMultiplier);
}
// The jackpot's dates are stored under the machine's key alone; the caller saves the player in the same step.
double PlayerMachines::progressiveJackpotStartTimeForGen2Machine(int index) const {
    return storedDate(keyOf(index) + ".progressiveJackpotStartTime");
}
void PlayerMachines::setProgressiveJackpotStartTime(double utc, int index) {
    SettingsJournal::set(keyOf(index) + ".progressiveJackpotStartTime", dateText(utc));
}
double PlayerMachines::progressiveJackpotResetTimeForGen2Machine(int index) const {
    return storedDate(keyOf(index) + ".progressiveJackpotResetTime");
}
void PlayerMachines::setProgressiveJackpotResetTime(double utc, int index) {
    SettingsJournal::set(keyOf(index) + ".progressiveJackpotResetTime", dateText(utc));
}

// ---- Machine and bet to begin with, favourites

int PlayerMachines::lastSlotMachinePlayed() const {
    const auto index = static_cast<int>(settings().getInt("lastSlotMachinePlayed"));
    return index > 0 ? index : -1;
}
void PlayerMachines::setLastSlotMachinePlayed(int index) {
    settings().setInt("lastSlotMachinePlayed", index);
    settings().flush();
}
int PlayerMachines::defaultBetIndexForSlotMachine(int index) const {
    const GameMachines& table = GameMachines::instance();
    const GameEconomy& economy = GameEconomy::instance();
    const float wanted = table.defaultBetForSlotMachine(index);
    const int playerLevel = PlayerProgress::instance().level(),
              count = economy.betCountForPlayerLevel(playerLevel);
    for (int bet = 0; bet < count; ++bet) {
        if (economy.betForPlayerLevel(playerLevel, bet) == wanted) return bet;
    }
    return 0;
}

void PlayerMachines::updateFavoriteMachinesSessionWithBet(double bet, int index) {
    Json& bets = changeSyncedQuietly()["favoriteMachinesSessions"];
    if (!bets.is_object()) bets = Json::object();
    addTo(bets, std::to_string(index), bet, false);
}
// The two smallest sums of machines that are still there, smallest first.
std::vector<int> PlayerMachines::favoriteMachines() const {
    const Json* bets = findMember(playerData_, "favoriteMachinesSessions");
    if (!bets || !bets->is_object()) return {};
    std::vector<std::pair<double, int>> sums;
    for (const auto& [machine, sum] : bets->items()) {
        const auto index = static_cast<int>(parseWhole(machine).value_or(-1));
        if (GameMachines::instance().slotMachinePosition(index) >= 0)
            sums.emplace_back(numberOf(&sum), index);
    }
    const auto bySum = [](const auto& a, const auto& b) { return a.first < b.first; };
    std::vector<int> machines;
    while (!sums.empty() && machines.size() < 2) {
        const auto smallest = std::min_element(sums.begin(), sums.end(), bySum);
        machines.push_back(smallest->second);
        sums.erase(smallest);
    }
    return machines;
}

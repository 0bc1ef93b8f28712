// State of the machines, times of the bonuses, and the machines played most.
#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "data/date_text.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "data/player_records.h"
#include "data/settings_journal.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// The entry of a machine in one of the two records. Their tables have the game data's order nearly always.
const Json* entryOf(const Json& record, int index) {
    const GameData& game = GameData::instance();
    const int position = game.slotMachinePosition(index);
    const Json* table = findMember(record, "slotMachines");
    if (position < 0 || !table || !table->is_object()) return nullptr;
    const std::string& key = game.slotMachineKeys()[static_cast<std::size_t>(position)];
    const auto& rows = table->get_ref<const Json::object_t&>();
    if (position < static_cast<int>(rows.size()) && (rows.begin() + position)->first == key) {
        return &(rows.begin() + position)->second;
    }
    return findMember(*table, key);
}

std::string keyOf(int index) { return GameData::instance().slotMachineKeyFromIndex(index).value_or(""); }
std::string settingOf(int index, const char* suffix) { return "SlotMachine" + keyOf(index) + suffix; }

constexpr double wheelWaitSeconds = 4 * 3600;

double storedDate(const std::string& setting) {
    return parseDateText(settings().getText(setting)).value_or(utcNow());
}

}  // namespace

const Json* PlayerData::machineRecord(int index) const { return entryOf(playerData_, index); }
const Json* PlayerData::machineDeltas(int index) const { return entryOf(playerDeltas_, index); }
Json* PlayerData::changeMachineRecord(int index) { return const_cast<Json*>(entryOf(changeSynced(), index)); }
Json* PlayerData::changeMachineDeltas(int index) { return const_cast<Json*>(entryOf(changeDeltas(), index)); }

// ---- Bonus pool

const Json* PlayerData::bonusPoolSymbolsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* symbols = machine ? findMember(*machine, "bonuses") : nullptr;
    return symbols && symbols->is_array() ? symbols : nullptr;
}

bool PlayerData::addBonusPoolSymbol(const std::string& bonusPoolSymbol, int index) {
    const Json* collected = bonusPoolSymbolsForSlotMachine(index);
    if (!collected || std::find(collected->begin(), collected->end(), bonusPoolSymbol) != collected->end()) {
        return false;
    }
    const GameData& game = GameData::instance();
    if (collected->empty()) {  // it opens a pool
        const double end = currentTimeStamp() + game.bonusPoolDurationInSeconds();
        addBonusPoolChips(game.startingBonusPoolChipsForSlotMachine(index, levelForSlotMachine(index)),
                          index);
        (*changeMachineRecord(index))["bonusExpireTime"] = end;
    }
    (*changeMachineRecord(index))["bonuses"].push_back(bonusPoolSymbol);
    return true;
}

void PlayerData::addBonusPoolChips(double deltaBonusPoolChips, int index) {
    if (Json* deltas = changeMachineDeltas(index))
        addTo(*deltas, "deltaBonusPool", deltaBonusPoolChips, false);
}
double PlayerData::bonusPoolChipsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* deltas = machineDeltas(index);
    if (!machine) return 0;
    return numberOf(*machine, "bonusPool") + (deltas ? numberOf(*deltas, "deltaBonusPool") : 0);
}
double PlayerData::IsbonusPoolTime(int index) const {
    const Json* machine = machineRecord(index);
    return machine ? numberOf(*machine, "bonusExpireTime") : 0;
}
double PlayerData::bonusPoolEndTimeForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && findMember(*machine, "bonusExpireTime") ? IsbonusPoolTime(index) : utcNow();
}
void PlayerData::clearBonusPoolForSlotMachine(int index) {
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

int PlayerData::lifetimeSpinsForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    const Json* deltas = machineDeltas(index);
    return static_cast<int>((machine ? numberOf(*machine, "spins") : 0) +
                            (deltas ? numberOf(*deltas, "deltaSpins") : 0));
}
void PlayerData::incrementLifetimeSpinsForSlotMachine(int index) {
    if (Json* deltas = changeMachineDeltas(index)) addTo(*deltas, "deltaSpins", 1, true);
}
bool PlayerData::awardedBonusForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && truthOf(*machine, "bonused");
}
void PlayerData::setAwardedBonusForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) (*machine)["bonused"] = true;
}

// ---- A free-spin series under way, kept on this device so that it goes on after a restart

int PlayerData::freeSpins(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpins")));
}
void PlayerData::setFreeSpins(int freeSpins, int index) {
    settings().setInt(settingOf(index, ".freeSpins"), freeSpins);
}
void PlayerData::addFreeSpins(int deltaFreeSpins, int index) {
    setFreeSpins(freeSpins(index) + deltaFreeSpins, index);
}
double PlayerData::freeSpinWinningsForGen2Machine(int index) const {
    return settings().getDouble(settingOf(index, ".freeSpinsWinnings"));
}
void PlayerData::setFreeSpinWinnings(double winnings, int index) {
    settings().setDouble(settingOf(index, ".freeSpinsWinnings"), winnings);
}
int PlayerData::freeSpinsBetAmountIndexForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinsBetAmountIndex")));
}
void PlayerData::setFreeSpinsBetAmountIndex(int betAmountIndex, int index) {
    settings().setInt(settingOf(index, ".freeSpinsBetAmountIndex"), betAmountIndex);
}
int PlayerData::freeSpinsPayLines(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinsPayLines")));
}
void PlayerData::setFreeSpinsPayLines(int payLines, int index) {
    settings().setInt(settingOf(index, ".freeSpinsPayLines"), payLines);
}
int PlayerData::freeSpinModeTypeForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinModeType")));
}
void PlayerData::setFreeSpinModeType(int freeSpinModeType, int index) {
    settings().setInt(settingOf(index, ".freeSpinModeType"), freeSpinModeType);
}
std::string PlayerData::reelSetNameForGen2Machine(int index) const {
    return settings().getText(settingOf(index, ".reelSetName"));
}
void PlayerData::setReelSetName(const std::string& reelSetName, int index) {
    settings().setText(settingOf(index, ".reelSetName"), reelSetName);
}
std::string PlayerData::heldWildsForGen2Machine(int index) const {
    return settings().getText(settingOf(index, ".heldWilds"));
}
void PlayerData::setHeldWilds(const std::string& heldWilds, int index) {
    settings().setText(settingOf(index, ".heldWilds"), heldWilds);
}

// ---- What a running spin owes

const Json* PlayerData::owed() const { return findMember(playerData_, "owed"); }
void PlayerData::setOwed(Json owed) {
    Json& record = changeSyncedQuietly();
    if (owed.is_null()) {
        record.erase("owed");
    } else {
        record["owed"] = std::move(owed);
    }
}
int PlayerData::freeSpinMultiplierForGen2Machine(int index) const {
    return static_cast<int>(settings().getInt(settingOf(index, ".freeSpinMultiplier")));
}
void PlayerData::setFreeSpinMultiplier(int freeSpinMultiplier, int index) {
    settings().setInt(settingOf(index, ".freeSpinMultiplier"), freeSpinMultiplier);
}
// The jackpot's dates are stored under the machine's key alone.
double PlayerData::progressiveJackpotStartTimeForGen2Machine(int index) const {
    return storedDate(keyOf(index) + ".progressiveJackpotStartTime");
}
void PlayerData::setProgressiveJackpotStartTime(double utc, int index) {
    settings().setText(keyOf(index) + ".progressiveJackpotStartTime", dateText(utc));
}
double PlayerData::progressiveJackpotResetTimeForGen2Machine(int index) const {
    return storedDate(keyOf(index) + ".progressiveJackpotResetTime");
}
void PlayerData::setProgressiveJackpotResetTime(double utc, int index) {
    settings().setText(keyOf(index) + ".progressiveJackpotResetTime", dateText(utc));
}

// ---- Machine and bet to begin with, favourites

int PlayerData::lastSlotMachinePlayed() const {
    const auto index = static_cast<int>(settings().getInt("lastSlotMachinePlayed"));
    return index > 0 ? index : -1;
}
void PlayerData::setLastSlotMachinePlayed(int index) {
    settings().setInt("lastSlotMachinePlayed", index);
    settings().flush();
}
int PlayerData::defaultBetIndexForSlotMachine(int index) const {
    const GameData& game = GameData::instance();
    const float wanted = game.defaultBetForSlotMachine(index);
    const int playerLevel = level(), count = game.betCountForPlayerLevel(playerLevel);
    for (int bet = 0; bet < count; ++bet) {
        if (game.betForPlayerLevel(playerLevel, bet) == wanted) return bet;
    }
    return 0;
}

void PlayerData::updateFavoriteMachinesSessionWithBet(double bet, int index) {
    Json& bets = changeSyncedQuietly()["favoriteMachinesSessions"];
    if (!bets.is_object()) bets = Json::object();
    addTo(bets, std::to_string(index), bet, false);
}
// The two smallest sums, smallest first.
std::vector<int> PlayerData::favoriteMachines() const {
    const Json* bets = findMember(playerData_, "favoriteMachinesSessions");
    if (!bets || !bets->is_object()) return {};
    std::vector<std::pair<double, int>> sums;
    for (const auto& [machine, sum] : bets->items()) {
        if (const auto index = parseWhole(machine))
            sums.emplace_back(numberOf(&sum), static_cast<int>(*index));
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

// ---- Clock and bonus wheel

double PlayerData::currentTimeStamp() const { return utcNow() - serverTimeDelta_; }
void PlayerData::updateServerTimeDelta(double serverTimeStamp) {
    if (serverTimeStamp > 0) serverTimeDelta_ = utcNow() - serverTimeStamp;
}
// A clock that was wrong once must not close the wheel for years: no wait is longer than a new one.
double PlayerData::timeOfNextBonus() {
    const std::string stored = settings().getText("BonusReadyTime2");
    double time = stored.empty() ? utcNow() : parseDateText(stored).value_or(0);  // unreadable: ready
    if (time > utcNow() + wheelWaitSeconds) {
        setTimeOfNextBonus();
        time = utcNow() + wheelWaitSeconds;
    }
    playerData_["bonusReadyTime"] = dateText(time);
    return time;
}
void PlayerData::setTimeOfNextBonus() {
    const std::string time = dateText(utcNow() + wheelWaitSeconds);
    changeSyncedQuietly()["bonusReadyTime"] = time;
    SettingsJournal::set("BonusReadyTime2", time);
}

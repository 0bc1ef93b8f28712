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
#include "data/record/player_fields.h"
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
    countAtMachine("bonusPool", deltaBonusPoolChips, index);
}
double PlayerMachines::bonusPoolChipsForSlotMachine(int index) const {
    return machineRecord(index) ? countedAtMachine("bonusPool", index) : 0;
}
// The clocks of two devices may differ a little. When a pool ends later than that, it was opened by a wrong
// clock, or today's is wrong, and nobody can tell: it keeps its end, by which it is known, and is over one
// pool's time after it was first seen so.
double PlayerMachines::IsbonusPoolTime(int index) {
    const Json* machine = machineRecord(index);
    const double end = machine ? numberOf(*machine, "bonusExpireTime") : 0;
    const double now = PlayerClock::instance().currentTimeStamp();
    if (end <= now) return end;
    const double duration = GameBonuses::instance().bonusPoolDurationInSeconds();
    if (end <= now + 2 * duration) return std::min(end, now + duration);
    Json& seen = changeSyncedQuietly()["poolsOfFuture"][plainNumber(end)];
    if (seen.is_null() || seen > now) seen = now;
    return seen.get<double>() + duration;
}
double PlayerMachines::bonusPoolEndTimeForSlotMachine(int index) {
    const Json* machine = machineRecord(index);
    return machine && findMember(*machine, "bonusExpireTime") ? IsbonusPoolTime(index) : utcNow();
}
void PlayerMachines::clearBonusPoolForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) {
        Json& record = changeSyncedQuietly();
        if (record.contains("poolsOfFuture"))
            record["poolsOfFuture"].erase(plainNumber(numberOf(*machine, "bonusExpireTime")));
        (*machine)["bonusPool"] = 0.0;
        (*machine)["bonuses"] = Json::array();
        (*machine)["bonusExpireTime"] = 0.0;
    }
    if (Json* deltas = changeMachineDeltas(index)) {
        (*deltas)[counterNamed("bonusPool", machineFields).deltaKey()] = 0.0;
        (*deltas)["claimedBonusPool"] = true;
    }
}

// ---- Spins and the bonus that each machine gives once

int PlayerMachines::lifetimeSpinsForSlotMachine(int index) const {
    return static_cast<int>(countedAtMachine("spins", index));
}
void PlayerMachines::incrementLifetimeSpinsForSlotMachine(int index) { countAtMachine("spins", 1, index); }
bool PlayerMachines::awardedBonusForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && truthOf(*machine, "bonused");
}
void PlayerMachines::setAwardedBonusForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) (*machine)["bonused"] = true;
}

// ---- A free-spin series under way: the player's own, on this device, so that it goes on after a restart

namespace {

constexpr const char* allSeries = "freeSpinSeries";

// Where the numbers of a series were kept while it belonged to the device, whoever played.
constexpr std::pair<const char*, const char*> oldSettings[] = {{".freeSpins", "freeSpins"},
                                                               {".freeSpinsBetAmountIndex", "betIndex"},
                                                               {".freeSpinsPayLines", "payLines"},
                                                               {".freeSpinModeType", "mode"},
                                                               {".freeSpinMultiplier", "multiplier"}};
constexpr const char* oldCount = oldSettings[0].first;

Json oldSeries(int index) {
    Json series = {{"winnings", settings().getDouble(settingOf(index, ".freeSpinsWinnings"))},
                   {"reelSet", settings().getText(settingOf(index, ".reelSetName"))}};
    for (const auto& [setting, key] : oldSettings) series[key] = settings().getInt(settingOf(index, setting));
    const std::string wilds = settings().getText(settingOf(index, ".heldWilds"));
    if (!wilds.empty()) guarded("held wilds", [&] { series["wilds"] = parseList(wilds); });
    return series;
}

bool isNothing(const Json& value) { return value.empty() || value == 0 || value == ""; }

}  // namespace

const Json& PlayerMachines::freeSpinSeries(int index) const {
    static const Json none = Json::object();
    const Json* all = findMember(playerData_, allSeries);
    const Json* series = all ? findMember(*all, std::to_string(index)) : nullptr;
    return series && series->is_object() ? *series : none;
}
// The file is written with every spin, and most machines owe nothing: only what is not 0 is kept.
void PlayerMachines::setFreeSpinSeries(const Json& series, int index) {
    const std::string old = settingOf(index, oldCount);
    if (settings().getInt(old) > 0) SettingsJournal::set(old, 0);  // or the next player would find it there
    Json kept = Json::object();
    for (const auto& [key, value] : series.items())
        if (!isNothing(value)) kept[key] = value;
    Json& all = changeSyncedQuietly()[allSeries];
    if (!all.is_object()) all = Json::object();
    const std::string machine = std::to_string(index);
    kept.empty() ? void(all.erase(machine)) : void(all[machine] = std::move(kept));
}
void PlayerMachines::changeSeries(const char* key, const Json& value, int index) {
    Json series = freeSpinSeries(index);
    series[key] = value;
    setFreeSpinSeries(series, index);
}
bool PlayerMachines::takeFreeSpinsOfDevice() {
    bool isAny = false;
    for (const std::string& key : GameMachines::instance().slotMachineKeys()) {
        const int index = GameMachines::instance().slotMachineIndexFromKey(key);
        if (settings().getInt(settingOf(index, oldCount)) <= 0) continue;
        setFreeSpinSeries(oldSeries(index), index);
        isAny = true;
    }
    return isAny;
}

int PlayerMachines::freeSpins(int index) const {
    return static_cast<int>(numberOf(freeSpinSeries(index), "freeSpins"));
}
void PlayerMachines::setFreeSpins(int freeSpins, int index) { changeSeries("freeSpins", freeSpins, index); }
void PlayerMachines::addFreeSpins(int deltaFreeSpins, int index) {
    setFreeSpins(freeSpins(index) + deltaFreeSpins, index);
}
double PlayerMachines::freeSpinWinningsForGen2Machine(int index) const {
    return numberOf(freeSpinSeries(index), "winnings");
}
void PlayerMachines::setFreeSpinWinnings(double winnings, int index) {
    changeSeries("winnings", winnings, index);
}
int PlayerMachines::freeSpinsBetAmountIndexForGen2Machine(int index) const {
    return static_cast<int>(numberOf(freeSpinSeries(index), "betIndex"));
}
void PlayerMachines::setFreeSpinsBetAmountIndex(int betAmountIndex, int index) {
    changeSeries("betIndex", betAmountIndex, index);
}
int PlayerMachines::freeSpinModeTypeForGen2Machine(int index) const {
    return static_cast<int>(numberOf(freeSpinSeries(index), "mode"));
}
void PlayerMachines::setFreeSpinModeType(int freeSpinModeType, int index) {
    changeSeries("mode", freeSpinModeType, index);
}
std::string PlayerMachines::reelSetNameForGen2Machine(int index) const {
    return readText(freeSpinSeries(index), "reelSet", "");
}
void PlayerMachines::setReelSetName(const std::string& reelSetName, int index) {
    changeSeries("reelSet", reelSetName, index);
}
int PlayerMachines::freeSpinMultiplierForGen2Machine(int index) const {
    return static_cast<int>(numberOf(freeSpinSeries(index), "multiplier"));
}
void PlayerMachines::setFreeSpinMultiplier(int freeSpinMultiplier, int index) {
    changeSeries("multiplier", freeSpinMultiplier, index);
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

// ---- Jackpots of registry machines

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
        if (static_cast<float>(economy.betForPlayerLevel(playerLevel, bet)) == wanted) return bet;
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

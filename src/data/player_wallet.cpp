// Wallet, experience, level, locks, tokens and counters.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/random.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/player_data.h"
#include "data/player_records.h"
#include "data/settings_journal.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

bool isUsable(double amount, std::string_view what) {
    if (std::isfinite(amount)) return true;
    log(LogLevel::error, fmt::format("{}: {} is no amount", what, amount));
    return false;
}

}  // namespace

double PlayerData::summed(const char* syncedKey, const char* deltaKey) const {
    return numberOf(playerData_, syncedKey) + numberOf(playerDeltas_, deltaKey);
}
std::uint64_t PlayerData::summedCount(const char* syncedKey, const char* deltaKey) const {
    return static_cast<std::uint64_t>(std::max(0., summed(syncedKey, deltaKey)));
}
void PlayerData::addCount(const char* deltaKey, std::int64_t amount) {
    addTo(changeDeltas(), deltaKey, static_cast<double>(amount), true);
}

// ---- Wallet

double PlayerData::chips() const { return summed("chips", "deltaChips"); }
void PlayerData::addChips(double deltaChips) {
    if (isUsable(deltaChips, "addChips")) addTo(changeDeltas(), "deltaChips", deltaChips, false);
}
void PlayerData::awardChips(double deltaChips) {
    if (!haveRemotePlayerData_) return addChips(deltaChips);
    if (isUsable(deltaChips, "awardChips")) addTo(changeSynced(), "chips", deltaChips, false);
}
void PlayerData::addFreeChips(double chips, bool awardedOnServer) {
    awardedOnServer ? awardChips(chips) : addChips(chips);
    if (std::isfinite(chips)) freeBalance_ += chips;
    saveBalances();
}
void PlayerData::addPurchasedChips(double chips) {
    addChips(chips);  // no server has credited them
    if (std::isfinite(chips)) paidBalance_ += chips;
    saveBalances();
}

void PlayerData::deductBet(double chips, int, const std::string&) {
    generateSpinID();
    if (!(chips > 0) || !isUsable(chips, "deductBet")) return;
    addChips(-chips);
    paidBetRatio_ = std::min(1.f, static_cast<float>(paidBalance_ / chips));
    const double paid = std::nearbyint(paidBetRatio_ * static_cast<float>(chips));
    paidBalance_ = std::max(0., paidBalance_ - paid);
    freeBalance_ -= std::min(std::max(0., chips - paid), freeBalance_);
    saveBalances();
}
void PlayerData::addPayout(double chips, bool awardedOnServer, int) {
    awardedOnServer ? awardChips(chips) : addChips(chips);
    saveBalances();
}
bool PlayerData::bookPurchase(const std::string& transactionID) {
    constexpr std::size_t remembered = 50;
    Json& booked = changeSyncedQuietly()["bookedPurchases"];
    if (!booked.is_array()) booked = Json::array();
    if (std::find(booked.begin(), booked.end(), Json(transactionID)) != booked.end()) return false;
    booked.push_back(transactionID);
    if (booked.size() > remembered) booked.erase(booked.begin());
    return true;
}
void PlayerData::setChips(double chips) {
    if (isUsable(chips, "setChips")) changeSynced()["chips"] = chips;
}
// Made durable by the next `save`: a file for every bet would cost more than the whole spin.
void PlayerData::saveBalances() {
    settings().setDouble("paidBalance", paidBalance_);
    settings().setDouble("freeBalance", freeBalance_);
}

int PlayerData::defaultAdaptiveBetIndexForBetAmounts(const std::vector<double>& betAmounts) const {
    const double ratio = GameData::instance().walletToBetRatio();
    return ratio > 0 ? GameData::closestIndexInBetAmounts(betAmounts, chips() / ratio) : 0;
}

// ---- Experience, level, locks

double PlayerData::XP() const { return summed("XP", "deltaXP"); }

// The last row of the table is never reached: it is the threshold shown for the level below it.
int PlayerData::levelFrom(int level) const {
    const GameData& game = GameData::instance();
    const Json* rows = game.playerLevels();
    const int end = game.minPlayerLevel() + (rows ? static_cast<int>(rows->size()) : 0) - 1;
    const double experience = XP();
    while (level + 1 < end && experience >= game.requiredXPForPlayerLevel(level + 1)) ++level;
    return level;
}
int PlayerData::level() const {
    const GameData& game = GameData::instance();
    if (cachedLevel_ == 0 || cachedLevelDocument_ != game.documentNumber()) {
        cachedLevel_ = levelFrom(game.minPlayerLevel());
        cachedLevelDocument_ = game.documentNumber();
    }
    return cachedLevel_;
}

bool PlayerData::addXP(double deltaXP, int) {
    const GameData& game = GameData::instance();
    const int oldLevel = level();
    double eventMultiplier = 1;
    if (const Json* event = LiveOps::instance().activeXPEvent())
        guarded("experience event", [&] { eventMultiplier = readDouble(*event, "multiplier", 1); });
    double experience = deltaXP * eventMultiplier * game.deltaXPMultiplier();
    const auto cap = static_cast<float>(game.deltaXPCap());
    if (cap > 0) experience = std::min(static_cast<float>(experience), cap);
    if (!isUsable(experience, "addXP")) return false;
    addTo(changeDeltas(), "deltaXP", experience, false);

    const int newLevel = experience >= 0 ? levelFrom(oldLevel) : levelFrom(game.minPlayerLevel());
    cachedLevel_ = newLevel;
    if (newLevel <= oldLevel) return false;
    for (const std::string& key : game.slotMachineKeys()) {
        const int index = game.slotMachineIndexFromKey(key);
        if (isLockedAtLevel(index, oldLevel) && !isLockedAtLevel(index, newLevel)) {
            unlockedSlotMachineIndex = index;
            break;
        }
    }
    return true;
}

bool PlayerData::isSlotMachineLocked(int index) const { return isLockedAtLevel(index, level()); }
bool PlayerData::isClassicSlotMachineLocked(int index) const {
    return isClassicLockedAtLevel(index, level());
}
// Registry machines know no level: only a sale that sells the unlock closes them.
bool PlayerData::isLockedAtLevel(int index, int level) const {
    if (!GameData::instance().isGen2SlotMachine(index)) return isClassicLockedAtLevel(index, level);
    return LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(index) &&
           !unlockPurchasedForSlotMachine(index);
}
bool PlayerData::isClassicLockedAtLevel(int index, int level) const {
    if (level >= GameData::instance().requiredPlayerLevelForSlotMachine(index)) return false;
    const LiveOps& events = LiveOps::instance();
    return !unlockPurchasedForSlotMachine(index) && !events.activeUnlockEventForSlotMachine(index) &&
           !events.activeJackpotEventForSlotMachine(index) && !events.activeParsEventForSlotMachine(index);
}
bool PlayerData::unlockPurchasedForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && truthOf(*machine, "unlockPurchased");
}
void PlayerData::setUnlockPurchasedForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) (*machine)["unlockPurchased"] = true;
}

// ---- Free-spin tokens

int PlayerData::freeSpinTokens() const { return static_cast<int>(settings().getInt("freeSpinTokens")); }
void PlayerData::deductFreeSpinToken() {
    const int old = freeSpinTokens();
    SettingsJournal::set("freeSpinTokens", old - 1);
    FreeSpinTokensChanged.raise(old - 1, old);
}
void PlayerData::grantFreeSpinTokens(int freeSpinTokenAmount, const std::string& bonusKey) {
    const int old = freeSpinTokens();
    SettingsJournal::set("freeSpinTokens", old + freeSpinTokenAmount);
    SettingsJournal::set("bonusKeyForFreeSpinTokens", bonusKey);
    FreeSpinTokensChanged.raise(old + freeSpinTokenAmount, old);
}
std::string PlayerData::bonusKeyForFreeSpinTokens() const {
    return settings().getText("bonusKeyForFreeSpinTokens");
}

// ---- Counters

std::uint64_t PlayerData::totalSpins() const { return summedCount("spins", "deltaSpins"); }
std::uint64_t PlayerData::spinsSinceBonusWheel() const {
    return summedCount("spinsSinceBonusWheel", "deltaSpinsSinceBonusWheel");
}
std::uint64_t PlayerData::spinsSinceChipPurchase() const {
    return summedCount("spinsSinceChipPurchase", "deltaSpinsSinceChipPurchase");
}
void PlayerData::incrementSpins() {
    for (const char* key : {"deltaSpins", "deltaSpinsSinceBonusWheel", "deltaSpinsSinceChipPurchase"}) {
        addCount(key, 1);
    }
}
// Counters fall by a change as they rise by one: the server adds changes and would not notice a new sum.
void PlayerData::clearSpinsSinceBonusWheel() {
    addCount("deltaSpinsSinceBonusWheel", -static_cast<std::int64_t>(spinsSinceBonusWheel()));
}
void PlayerData::clearSpinsSinceChipPurchase() {
    addCount("deltaSpinsSinceChipPurchase", -static_cast<std::int64_t>(spinsSinceChipPurchase()));
}
int PlayerData::bonusWheelSuperCounter() const {
    return static_cast<int>(summed("bonusWheelSuperCounter", "deltaBonusWheelSuperCounter"));
}
void PlayerData::incrementBonusWheelSuperCounter() { addCount("deltaBonusWheelSuperCounter", 1); }
void PlayerData::clearBonusWheelSuperCounter() {
    addCount("deltaBonusWheelSuperCounter", -bonusWheelSuperCounter());
}
int PlayerData::bonusWheelSuperSpins() const {
    return static_cast<int>(summed("bonusWheelSuperSpins", "deltaBonusWheelSuperSpins"));
}
void PlayerData::incrementBonusWheelSuperSpins() { addCount("deltaBonusWheelSuperSpins", 1); }
void PlayerData::decrementBonusWheelSuperSpins() { addCount("deltaBonusWheelSuperSpins", -1); }
// No request tells the server of a bought super spin, so it travels as a change.
void PlayerData::awardBonusWheelSuperSpin() { incrementBonusWheelSuperSpins(); }

double PlayerData::totalPurchases() const { return numberOf(playerData_, "totalPurchases"); }
void PlayerData::addPurchase(double amount) {
    if (isUsable(amount, "addPurchase")) addTo(changeSynced(), "totalPurchases", amount, false);
}
double PlayerData::playTime() const { return numberOf(playerData_, "playTime"); }
void PlayerData::addPlayTime(double seconds) { addTo(changeSyncedQuietly(), "playTime", seconds, false); }

bool PlayerData::likedApp() const { return truthOf(playerData_, "likedApp"); }
bool PlayerData::isNewUser() const { return truthOf(playerData_, "tutorialComplete"); }

// ---- Ids and settings

void PlayerData::generateSpinID() { spinID_ = newGuid(); }
std::string PlayerData::mobileID() const { return deviceId(); }
bool PlayerData::maxBetDisabled() const { return settings().getInt("maxBetDisabled") == 1; }
void PlayerData::setMaxBetDisabled(bool disabled) {
    settings().setInt("maxBetDisabled", disabled);
    log(LogLevel::information,
        fmt::format("maxBetDisabled set to {} = {}", disabled ? 1 : 0, disabled ? "True" : "False"));
    settings().flush();
}
void PlayerData::toogleMaxBet(bool enable) { changeSyncedQuietly()["maxBetDisabled"] = enable; }

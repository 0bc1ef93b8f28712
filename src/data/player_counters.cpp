#include "data/player_counters.h"

#include <algorithm>

#include "data/player_records.h"

std::uint64_t PlayerCounters::summedCount(const char* syncedKey, const char* deltaKey) const {
    return static_cast<std::uint64_t>(std::max(0., summed(syncedKey, deltaKey)));
}
void PlayerCounters::addCount(const char* deltaKey, std::int64_t amount) {
    addTo(changeDeltas(), deltaKey, static_cast<double>(amount), true);
}

std::uint64_t PlayerCounters::totalSpins() const { return summedCount("spins", "deltaSpins"); }
std::uint64_t PlayerCounters::spinsSinceBonusWheel() const {
    return summedCount("spinsSinceBonusWheel", "deltaSpinsSinceBonusWheel");
}
std::uint64_t PlayerCounters::spinsSinceChipPurchase() const {
    return summedCount("spinsSinceChipPurchase", "deltaSpinsSinceChipPurchase");
}
void PlayerCounters::incrementSpins() {
    for (const char* key : {"deltaSpins", "deltaSpinsSinceBonusWheel", "deltaSpinsSinceChipPurchase"}) {
        addCount(key, 1);
    }
}
// Counters fall by a change as they rise by one: the server adds changes and would not notice a new sum.
void PlayerCounters::clearSpinsSinceBonusWheel() {
    addCount("deltaSpinsSinceBonusWheel", -static_cast<std::int64_t>(spinsSinceBonusWheel()));
}
void PlayerCounters::clearSpinsSinceChipPurchase() {
    addCount("deltaSpinsSinceChipPurchase", -static_cast<std::int64_t>(spinsSinceChipPurchase()));
}
int PlayerCounters::bonusWheelSuperCounter() const {
    return static_cast<int>(summed("bonusWheelSuperCounter", "deltaBonusWheelSuperCounter"));
}
void PlayerCounters::incrementBonusWheelSuperCounter() { addCount("deltaBonusWheelSuperCounter", 1); }
void PlayerCounters::clearBonusWheelSuperCounter() {
    addCount("deltaBonusWheelSuperCounter", -bonusWheelSuperCounter());
}
int PlayerCounters::bonusWheelSuperSpins() const {
    return static_cast<int>(summed("bonusWheelSuperSpins", "deltaBonusWheelSuperSpins"));
}
void PlayerCounters::incrementBonusWheelSuperSpins() { addCount("deltaBonusWheelSuperSpins", 1); }
void PlayerCounters::decrementBonusWheelSuperSpins() { addCount("deltaBonusWheelSuperSpins", -1); }
// No request tells the server of a bought super spin, so it travels as a change.
void PlayerCounters::awardBonusWheelSuperSpin() { incrementBonusWheelSuperSpins(); }

double PlayerCounters::totalPurchases() const { return numberOf(playerData_, "totalPurchases"); }
void PlayerCounters::addPurchase(double amount) {
    if (isUsable(amount, "addPurchase")) addTo(changeSynced(), "totalPurchases", amount, false);
}
// The sum is kept in tenths of a dollar.
void PlayerCounters::countPurchase(double dollars) {
    clearSpinsSinceChipPurchase();
    addPurchase(10 * dollars);
}
double PlayerCounters::playTime() const { return numberOf(playerData_, "playTime"); }
void PlayerCounters::addPlayTime(double seconds) { addTo(changeSyncedQuietly(), "playTime", seconds, false); }

bool PlayerCounters::likedApp() const { return truthOf(playerData_, "likedApp"); }
bool PlayerCounters::isNewUser() const { return truthOf(playerData_, "tutorialComplete"); }

#include "data/player_counters.h"

#include <algorithm>

#include "data/player_records.h"

std::uint64_t PlayerCounters::spinsCounted(const char* name) const {
    return static_cast<std::uint64_t>(std::max(0., counted(name)));
}

std::uint64_t PlayerCounters::totalSpins() const { return spinsCounted("spins"); }
std::uint64_t PlayerCounters::spinsSinceBonusWheel() const { return spinsCounted("spinsSinceBonusWheel"); }
std::uint64_t PlayerCounters::spinsSinceChipPurchase() const {
    return spinsCounted("spinsSinceChipPurchase");
}
void PlayerCounters::incrementSpins() {
    for (const char* name : {"spins", "spinsSinceBonusWheel", "spinsSinceChipPurchase"}) count(name, 1);
}
// Counters fall by a change as they rise by one: the server adds changes and would not notice a new sum.
void PlayerCounters::clearSpinsSinceBonusWheel() {
    count("spinsSinceBonusWheel", -static_cast<double>(spinsSinceBonusWheel()));
}
void PlayerCounters::clearSpinsSinceChipPurchase() {
    count("spinsSinceChipPurchase", -static_cast<double>(spinsSinceChipPurchase()));
}
int PlayerCounters::bonusWheelSuperCounter() const {
    return static_cast<int>(counted("bonusWheelSuperCounter"));
}
void PlayerCounters::incrementBonusWheelSuperCounter() { count("bonusWheelSuperCounter", 1); }
void PlayerCounters::clearBonusWheelSuperCounter() {
    count("bonusWheelSuperCounter", -bonusWheelSuperCounter());
}
int PlayerCounters::bonusWheelSuperSpins() const { return static_cast<int>(counted("bonusWheelSuperSpins")); }
void PlayerCounters::incrementBonusWheelSuperSpins() { count("bonusWheelSuperSpins", 1); }
void PlayerCounters::decrementBonusWheelSuperSpins() { count("bonusWheelSuperSpins", -1); }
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

#include "data/player_clock.h"

#include "data/date_text.h"
#include "data/settings_journal.h"
#include "engine/clock.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr double wheelWaitSeconds = 4 * 3600;

}  // namespace

double PlayerClock::currentTimeStamp() const { return utcNow() - serverTimeDelta_; }
void PlayerClock::updateServerTimeDelta(double serverTimeStamp) {
    if (serverTimeStamp > 0) serverTimeDelta_ = utcNow() - serverTimeStamp;
}
// A clock that was wrong once must not close the wheel for years: no wait is longer than a new one.
double PlayerClock::timeOfNextBonus() {
    const std::string stored = settings().getText("BonusReadyTime2");
    double time = stored.empty() ? utcNow() : parseDateText(stored).value_or(0);  // unreadable: ready
    if (time > utcNow() + wheelWaitSeconds) {
        setTimeOfNextBonus();
        time = utcNow() + wheelWaitSeconds;
    }
    playerData_["bonusReadyTime"] = dateText(time);
    return time;
}
bool PlayerClock::isBonusDue() { return timeOfNextBonus() <= utcNow(); }
void PlayerClock::setTimeOfNextBonus() {
    const std::string time = dateText(utcNow() + wheelWaitSeconds);
    changeSyncedQuietly()["bonusReadyTime"] = time;
    SettingsJournal::set("BonusReadyTime2", time);
}

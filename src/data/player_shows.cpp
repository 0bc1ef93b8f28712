#include "data/player_shows.h"

#include "core/common.h"
#include "data/game_settings.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// A name without a cap in the game data never shows; a negative cap means no cap.
bool mayShow(const std::map<std::string, int>& shows, const Json* caps, const std::string& name) {
    const int cap = caps ? readInt(*caps, name, 0) : 0;
    const auto shown = shows.find(name);
    return cap < 0 || (shown == shows.end() ? 0 : shown->second) < cap;
}

}  // namespace

bool PlayerShows::canShowShareDialogForWinTypeName(const std::string& winTypeName) const {
    return mayShow(currentShareDialogShows_, GameSettings::instance().maxShareDialogShows(), winTypeName);
}
void PlayerShows::incrementShareDialogShowsForWinTypeName(const std::string& winTypeName) {
    ++currentShareDialogShows_[winTypeName];
}
bool PlayerShows::canShowErrorDialogForType(const std::string& type) const {
    return mayShow(currentErrorDialogShows_, GameSettings::instance().maxErrorDialogShows(), type);
}
void PlayerShows::incrementErrorDialogShowsForType(const std::string& type) {
    ++currentErrorDialogShows_[type];
}

PlayerShows::InterstitialShows& PlayerShows::currentInterstitialShowsForEventName(
    const std::string& eventName) {
    InterstitialShows& shows = currentInterstitialShows_[eventName];
    const double now = utcNow();
    if (now - shows.dailyStart > Common::SECONDS_PER_DAY) shows.dailyStart = now, shows.daily = 0;
    if (now - shows.weeklyStart > Common::SECONDS_PER_WEEK) shows.weeklyStart = now, shows.weekly = 0;
    return shows;
}
int PlayerShows::currentSessionShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).session;
}
int PlayerShows::currentDailyShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).daily;
}
int PlayerShows::currentWeeklyShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).weekly;
}
bool PlayerShows::canShowInterstitialForEventName(const std::string& eventName) {
    const InterstitialShows& shows = currentInterstitialShowsForEventName(eventName);
    const Json* caps = GameSettings::instance().interstitialScheduleTable();
    const auto isBelow = [&](int count, const char* key) {
        const int cap = readInt(caps ? *caps : Json::object(), key);
        return cap < 0 || count < cap;
    };
    return isBelow(shows.session, "maxShowsPerSession") && isBelow(shows.daily, "maxShowsPerDay") &&
           isBelow(shows.weekly, "maxShowsPerWeek");
}
void PlayerShows::incrementInterstitialShowsForEventName(const std::string& eventName) {
    InterstitialShows& shows = currentInterstitialShowsForEventName(eventName);
    ++shows.session, ++shows.daily, ++shows.weekly;
    storeInterstitialShows();
}
void PlayerShows::resetAllInterstitialSessionShows() {
    for (auto& [name, shows] : currentInterstitialShows_) shows.session = 0;
}

void PlayerShows::storeInterstitialShows() const {
    Json table = Json::object();
    for (const auto& [name, shows] : currentInterstitialShows_) {
        table[name] = {{"dailyShowCount", shows.daily},
                       {"dailyStartDate", shows.dailyStart},
                       {"weeklyShowCount", shows.weekly},
                       {"weeklyStartDate", shows.weeklyStart}};
    }
    settings().setText("currentInterstitialShows", compactJson(table));
    settings().flush();
}
void PlayerShows::loadInterstitialShows() {
    const std::string stored = settings().getText("currentInterstitialShows");
    if (stored.empty()) return;
    guarded("stored interstitial counts", [&] {
        const Json table = parseObject(stored);
        for (const auto& [name, shows] : table.items()) {
            currentInterstitialShows_[name] = {
                0, readInt(shows, "dailyShowCount", 0), readInt(shows, "weeklyShowCount", 0),
                readDouble(shows, "dailyStartDate", 0), readDouble(shows, "weeklyStartDate", 0)};
        }
    });
}

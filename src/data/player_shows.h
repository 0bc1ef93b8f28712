#pragma once
// How often dialogs may show. Part of PlayerData.
#include <map>
#include <string>

#include "data/player_state.h"

class PlayerShows : public virtual PlayerState {
public:
    static PlayerShows& instance();

    bool canShowShareDialogForWinTypeName(const std::string& winTypeName) const;
    void incrementShareDialogShowsForWinTypeName(const std::string& winTypeName);
    void resetAllShareDialogShows() { currentShareDialogShows_.clear(); }
    bool canShowErrorDialogForType(const std::string& type) const;
    void incrementErrorDialogShowsForType(const std::string& type);
    void resetAllErrorDialogShows() { currentErrorDialogShows_.clear(); }
    bool canShowInterstitialForEventName(const std::string& eventName);
    void incrementInterstitialShowsForEventName(const std::string& eventName);
    int currentSessionShowCountForEventName(const std::string& eventName);
    int currentDailyShowCountForEventName(const std::string& eventName);
    int currentWeeklyShowCountForEventName(const std::string& eventName);
    void resetAllInterstitialSessionShows();

protected:
    void loadInterstitialShows();

private:
    struct InterstitialShows {
        int session = 0, daily = 0, weekly = 0;
        double dailyStart = 0, weeklyStart = 0;
    };
    InterstitialShows& currentInterstitialShowsForEventName(const std::string& eventName);
    void storeInterstitialShows() const;

    std::map<std::string, int> currentShareDialogShows_, currentErrorDialogShows_;
    std::map<std::string, InterstitialShows> currentInterstitialShows_;
};

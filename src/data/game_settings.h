#pragma once
// Timers, limits and switches. Part of GameData.
#include <optional>
#include <string>

#include "data/game_configuration.h"

class GameSettings : public virtual GameConfiguration {
public:
    static const GameSettings& instance();

    float syncInterval() const;                                 // seconds, never below 60
    float progressiveJackpotMaxIntervalBetweenUpdates() const;  // seconds
    float bonusWheelInterval() const;
    float serverInterstitialsEnabled() const;
    const Json* maxShareDialogShows() const;
    const Json* maxErrorDialogShows() const;
    const Json* interstitialScheduleTable() const;
    bool periodicBonusFrameworkEnabled() const;
    const Json* periodicBonusConfiguration() const;
    bool chooseHighestBetForMaxBet() const;
    bool restrictedMegaPJEligibility() const;
    bool showChooseABetOnMachineEntry() const;
    bool holidayLobbyEnabled() const;
    std::string highRollerLobbyBgImage() const;
    std::optional<std::string> abTestGetSideForTest(std::string_view test) const;
    std::string abid() const;
};

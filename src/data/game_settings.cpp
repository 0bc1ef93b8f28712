#include "data/game_settings.h"

#include <algorithm>

#include "data/game_configuration_parts.h"

float GameSettings::syncInterval() const {
    return std::max(60.f, readFloat(document_->json, "syncInterval", 60));
}
float GameSettings::progressiveJackpotMaxIntervalBetweenUpdates() const {
    const float seconds = readFloat(document_->json, "pjMaxIntervalBetweenUpdates", 300);
    return seconds == 0 ? 300 : seconds;
}
float GameSettings::bonusWheelInterval() const { return readFloat(document_->json, "bonusWheelInterval", 0); }
float GameSettings::serverInterstitialsEnabled() const {
    return readFloat(document_->json, "hasServerInterstitials", 0);
}
const Json* GameSettings::maxShareDialogShows() const {
    return objectMember(document_->json, "maxShareDialogShows");
}
const Json* GameSettings::maxErrorDialogShows() const {
    return objectMember(document_->json, "maxErrorDialogShows");
}
const Json* GameSettings::interstitialScheduleTable() const {
    return objectOrNone(neededMember(neededMember(document_->json, "interstitialData"), "schedules"));
}
bool GameSettings::periodicBonusFrameworkEnabled() const {
    return readBool(document_->json, "periodicBonusFrameworkEnabled", false);
}
const Json* GameSettings::periodicBonusConfiguration() const {
    return objectMember(document_->json, "periodicBonusConfiguration");
}
bool GameSettings::chooseHighestBetForMaxBet() const {
    return readBool(document_->json, "chooseHighestBetForMaxBet", false);
}
bool GameSettings::restrictedMegaPJEligibility() const {
    return readBool(document_->json, "restrictedMegaPJEligibility", false);
}
bool GameSettings::showChooseABetOnMachineEntry() const {
    return readBool(document_->json, "showChooseABetOnMachineEntry", false);
}
bool GameSettings::holidayLobbyEnabled() const {
    return readBool(document_->json, "holidayLobbyEnabled", false);
}
std::string GameSettings::highRollerLobbyBgImage() const {
    return holidayLobbyEnabled() ? "HighRollerScene-Winter-Background.png" : "HighRollerScene-Background.png";
}
std::optional<std::string> GameSettings::abTestGetSideForTest(std::string_view test) const {
    try {
        return readText(neededMember(neededMember(document_->json, "ab"), "sides"), test);
    } catch (const std::exception& error) {
        noteError(error);
        return std::nullopt;
    }
}
std::string GameSettings::abid() const { return readText(document_->json, "abid", ""); }

// What the document says beside the machine table.
#include <algorithm>

#include "data/game_data_parts.h"

namespace {

const Json* asObject(const Json& value) { return value.is_object() ? &value : nullptr; }
const Json* asListOnly(const Json& value) { return value.is_array() ? &value : nullptr; }

}  // namespace

const Json& GameData::constants() const { return neededMember(document_->json, "slotMachineConstants"); }

// ---- Player levels and bets

const Json* GameData::playerLevels() const {
    return asListOnly(neededMember(document_->json, "playerLevels"));
}
int GameData::minPlayerLevel() const { return readInt(document_->json, "minPlayerLevel"); }

const Json* GameData::playerLevel(int level) const {
    const Json* rows = playerLevels();
    if (!rows || rows->empty()) return nullptr;
    const int last = static_cast<int>(rows->size()) - 1;
    return asObject((*rows)[static_cast<std::size_t>(std::clamp(level - minPlayerLevel(), 0, last))]);
}
double GameData::requiredXPForPlayerLevel(int level) const {
    const Json* row = playerLevel(level);
    return readDouble(row ? *row : Json::object(), "requiredXP");
}
int GameData::betCountForPlayerLevel(int level) const {
    const Json* row = playerLevel(level);
    return readInt(row ? *row : Json::object(), "maxBetIndex");
}
float GameData::rewardForPlayerLevel(int atLevel) const {
    const Json* row = playerLevel(atLevel);
    return row ? readFloat(*row, "levelUpReward", 0) : 0;
}

std::vector<double> GameData::totalBetsForPlayerLevel(int atLevel, int payLines) const {
    const Json& bets = neededMember(document_->json, "playerBets");
    const auto count = std::min<std::size_t>(
        bets.size(), static_cast<std::size_t>(std::max(0, betCountForPlayerLevel(atLevel))));
    std::vector<double> totals(count);
    for (std::size_t i = 0; i < count; ++i) totals[i] = toDouble(bets[i], "playerBets") * payLines;
    return totals;
}
float GameData::betForPlayerLevel(int level, int betIndex) const {
    const Json& bets = neededMember(document_->json, "playerBets");
    const int open = std::min(betCountForPlayerLevel(level), static_cast<int>(bets.size()));
    if (open < 1) throw DocumentError("\"playerBets\": no bet is open");
    return static_cast<float>(
        toDouble(bets[static_cast<std::size_t>(std::clamp(betIndex, 0, open - 1))], "playerBets"));
}

// ---- Economy

float GameData::initialChips() const { return readFloat(document_->json, "initialChips"); }
float GameData::deltaXPMultiplier() const {
    const float multiplier = readFloat(document_->json, "deltaXPMultiplier");
    return multiplier > 0 ? multiplier : 1;
}
double GameData::deltaXPCap() const { return readDouble(document_->json, "deltaXPCap"); }
double GameData::walletToBetRatio() const { return readDouble(document_->json, "walletToBetRatio", 0); }
std::string GameData::levelerMode() const { return readText(document_->json, "levelerMode"); }
int GameData::missedLevelUpRewardsGate() const {
    return readInt(document_->json, "missedLevelUpRewardsGate");
}
int GameData::maxLevelUpRewardLevel() const { return readInt(document_->json, "maxLevelUpRewardLevel"); }
float GameData::levelUpRewardMultiplier() const {
    return readFloat(document_->json, "levelUpRewardMultiplier");
}
int GameData::adFreeSpinTokensBetIndex() const {
    return readInt(document_->json, "adFreeSpinTokensBetIndex", 0);
}
int GameData::dailyFreeSpinTokensBetIndex() const {
    return readInt(document_->json, "dailyFreeSpinTokensBetIndex", 0);
}
float GameData::adFreeSpinTokensBetAmount() const {
    return readFloat(document_->json, "adFreeSpinTokensBetAmount", 0);
}
float GameData::dailyFreeSpinTokensBetAmount() const {
    return readFloat(document_->json, "dailyFreeSpinTokensBetAmount", 0);
}
float GameData::FBConnectBonusChips() const {
    return static_cast<float>(readInt(constants(), "FBConnectBonusChips"));
}

// ---- Timers, limits and switches

float GameData::syncInterval() const {
    return std::max(60.f, readFloat(document_->json, "syncInterval", 60));
}
float GameData::progressiveJackpotMaxIntervalBetweenUpdates() const {
    const float seconds = readFloat(document_->json, "pjMaxIntervalBetweenUpdates", 300);
    return seconds == 0 ? 300 : seconds;
}
float GameData::bonusWheelInterval() const { return readFloat(document_->json, "bonusWheelInterval", 0); }
float GameData::serverInterstitialsEnabled() const {
    return readFloat(document_->json, "hasServerInterstitials", 0);
}
const Json* GameData::maxShareDialogShows() const {
    return objectMember(document_->json, "maxShareDialogShows");
}
const Json* GameData::maxErrorDialogShows() const {
    return objectMember(document_->json, "maxErrorDialogShows");
}
const Json* GameData::interstitialScheduleTable() const {
    return asObject(neededMember(neededMember(document_->json, "interstitialData"), "schedules"));
}
bool GameData::periodicBonusFrameworkEnabled() const {
    return readBool(document_->json, "periodicBonusFrameworkEnabled", false);
}
const Json* GameData::periodicBonusConfiguration() const {
    return objectMember(document_->json, "periodicBonusConfiguration");
}
bool GameData::chooseHighestBetForMaxBet() const {
    return readBool(document_->json, "chooseHighestBetForMaxBet", false);
}
bool GameData::restrictedMegaPJEligibility() const {
    return readBool(document_->json, "restrictedMegaPJEligibility", false);
}
bool GameData::showChooseABetOnMachineEntry() const {
    return readBool(document_->json, "showChooseABetOnMachineEntry", false);
}
bool GameData::holidayLobbyEnabled() const { return readBool(document_->json, "holidayLobbyEnabled", false); }
std::string GameData::highRollerLobbyBgImage() const {
    return holidayLobbyEnabled() ? "HighRollerScene-Winter-Background.png" : "HighRollerScene-Background.png";
}
std::optional<std::string> GameData::abTestGetSideForTest(std::string_view test) const {
    try {
        return readText(neededMember(neededMember(document_->json, "ab"), "sides"), test);
    } catch (const std::exception& error) {
        noteError(error);
        return std::nullopt;
    }
}
std::string GameData::abid() const { return readText(document_->json, "abid", ""); }

// ---- Bonus wheel, bonus pool, collections

int GameData::bonusWheelSuperInterval() const { return readInt(constants(), "bonusWheelSuperInterval"); }
float GameData::bonusWheelLikeMultiplier() const {
    return static_cast<float>(readInt(constants(), "bonusWheelLikeMultiplier"));
}
int GameData::tutorialBonusWheelWedgeIndex() const {
    return readInt(constants(), "tutorialBonusWheelWedgeIndex");
}
float GameData::bonusPoolDurationInSeconds() const { return readFloat(constants(), "bonusTTL"); }
float GameData::bonusPoolBetMultiplier() const { return readFloat(constants(), "bonusPoolBetMultiplier"); }
const Json* GameData::scatterTable() const { return asObject(neededMember(constants(), "scatterTable")); }
float GameData::bogaProbabilityDenominator() const {
    const float denominator = readFloat(document_->json, "bogaProbabilityDenominator", 1);
    return denominator == 0 ? 1 : denominator;
}
std::string GameData::bonusPoolSymbolWithReelIndex(int reelIndex) const {
    return "Symbol.Bonus" + std::to_string(reelIndex);
}
std::string GameData::imageFileNameForResourceWithID(std::string_view resourceID) const {
    return readText(neededMember(document_->json, "requiredResourceImageFileNames"), resourceID);
}

// ---- Store

std::string GameData::superSpinSKU() const { return readText(document_->json, "superSpinSKU", ""); }
std::string GameData::superSpinSKUData() const { return readText(document_->json, "superSpinSKUData", ""); }
const Json* GameData::superSpinSkuDataList() const {
    const Json* value = findMember(document_->json, "superSpinSKUData");
    if (value && !value->is_array()) throw DocumentError("\"superSpinSKUData\": a list expected");
    return value;
}
std::string GameData::upgradeItemSKU() const { return readText(document_->json, "upgradeItemSKU", ""); }
const Json* GameData::upgradeItemSKUData() const { return listMember(document_->json, "upgradeItemSKUData"); }
const Json* GameData::newMobileEconomySKUTable() const {
    return objectMember(document_->json, "newMobileEconomySKUTable");
}
const Json* GameData::newMobileEconomyBuyPageData() const {
    return objectMember(document_->json, "newMobileEconomyBuyPageData");
}
const Json* GameData::megaProgressiveJackpotDefs() const { return listMember(document_->json, "megaPJDefs"); }

#include "data/game_economy.h"

#include <algorithm>

#include "data/game_configuration_parts.h"

const Json* GameEconomy::playerLevels() const {
    return listOrNone(neededMember(document_->json, "playerLevels"));
}
int GameEconomy::minPlayerLevel() const { return readInt(document_->json, "minPlayerLevel"); }

const Json* GameEconomy::playerLevel(int level) const {
    const Json* rows = playerLevels();
    if (!rows || rows->empty()) return nullptr;
    const int last = static_cast<int>(rows->size()) - 1;
    return objectOrNone((*rows)[static_cast<std::size_t>(std::clamp(level - minPlayerLevel(), 0, last))]);
}
double GameEconomy::requiredXPForPlayerLevel(int level) const {
    const Json* row = playerLevel(level);
    return readDouble(row ? *row : Json::object(), "requiredXP");
}
// The last row of the table is never reached: it is the threshold shown for the level below it.
int GameEconomy::playerLevelForXP(double XP, int level) const {
    const Json* rows = playerLevels();
    const int end = minPlayerLevel() + (rows ? static_cast<int>(rows->size()) : 0) - 1;
    while (level + 1 < end && XP >= requiredXPForPlayerLevel(level + 1)) ++level;
    return level;
}
int GameEconomy::betCountForPlayerLevel(int level) const {
    const Json* row = playerLevel(level);
    return readInt(row ? *row : Json::object(), "maxBetIndex");
}
double GameEconomy::rewardForPlayerLevel(int atLevel) const {
    const Json* row = playerLevel(atLevel);
    return row ? readDouble(*row, "levelUpReward", 0) : 0;
}

std::vector<double> GameEconomy::totalBetsForPlayerLevel(int atLevel, int payLines) const {
    const Json& bets = neededMember(document_->json, "playerBets");
    const auto count = std::min<std::size_t>(
        bets.size(), static_cast<std::size_t>(std::max(0, betCountForPlayerLevel(atLevel))));
    std::vector<double> totals(count);
    for (std::size_t i = 0; i < count; ++i) totals[i] = toDouble(bets[i], "playerBets") * payLines;
    return totals;
}
double GameEconomy::betForPlayerLevel(int level, int betIndex) const {
    const Json& bets = neededMember(document_->json, "playerBets");
    const int open = std::min(betCountForPlayerLevel(level), static_cast<int>(bets.size()));
    if (open < 1) throw DocumentError("\"playerBets\": no bet is open");
    return toDouble(bets[static_cast<std::size_t>(std::clamp(betIndex, 0, open - 1))], "playerBets");
}

// ---- Economy

double GameEconomy::initialChips() const { return readDouble(document_->json, "initialChips"); }
float GameEconomy::deltaXPMultiplier() const {
    const float multiplier = readFloat(document_->json, "deltaXPMultiplier");
    return multiplier > 0 ? multiplier : 1;
}
double GameEconomy::deltaXPCap() const { return readDouble(document_->json, "deltaXPCap"); }
double GameEconomy::walletToBetRatio() const { return readDouble(document_->json, "walletToBetRatio", 0); }
std::string GameEconomy::levelerMode() const { return readText(document_->json, "levelerMode"); }
int GameEconomy::missedLevelUpRewardsGate() const {
    return readInt(document_->json, "missedLevelUpRewardsGate");
}
int GameEconomy::maxLevelUpRewardLevel() const { return readInt(document_->json, "maxLevelUpRewardLevel"); }
float GameEconomy::levelUpRewardMultiplier() const {
    return readFloat(document_->json, "levelUpRewardMultiplier");
}
int GameEconomy::adFreeSpinTokensBetIndex() const {
    return readInt(document_->json, "adFreeSpinTokensBetIndex", 0);
}
int GameEconomy::dailyFreeSpinTokensBetIndex() const {
    return readInt(document_->json, "dailyFreeSpinTokensBetIndex", 0);
}
double GameEconomy::adFreeSpinTokensBetAmount() const {
    return readDouble(document_->json, "adFreeSpinTokensBetAmount", 0);
}
double GameEconomy::dailyFreeSpinTokensBetAmount() const {
    return readDouble(document_->json, "dailyFreeSpinTokensBetAmount", 0);
}
double GameEconomy::FBConnectBonusChips() const { return readInt(constants(), "FBConnectBonusChips"); }

int GameEconomy::closestIndexInBetAmounts(const std::vector<double>& betAmounts, double betAmount) {
    if (betAmounts.empty() || !(betAmount >= betAmounts.front())) return 0;
    const auto above = std::lower_bound(betAmounts.begin(), betAmounts.end(), betAmount);
    if (above == betAmounts.end()) return static_cast<int>(betAmounts.size()) - 1;
    const int index = static_cast<int>(above - betAmounts.begin());
    const bool lowerIsNearer = index > 0 && betAmount - above[-1] < *above - betAmount;
    return lowerIsNearer ? index - 1 : index;
}

#pragma once
// What levels open and reward, which bets there are, and what play costs and gives. Part of GameData.
#include <string>
#include <vector>

#include "data/game_configuration.h"

class GameEconomy : public virtual GameConfiguration {
public:
    static const GameEconomy& instance();

    // ---- Player levels and bets
    const Json* playerLevels() const;
    int minPlayerLevel() const;
    const Json* playerLevel(int level) const;
    double requiredXPForPlayerLevel(int level) const;
    // Counted up from a level that is reached.
    int playerLevelForXP(double XP, int fromLevel) const;
    int betCountForPlayerLevel(int level) const;
    std::vector<double> totalBetsForPlayerLevel(int atLevel, int payLines) const;
    double betForPlayerLevel(int level, int betIndex) const;
    double rewardForPlayerLevel(int atLevel) const;
    static int closestIndexInBetAmounts(const std::vector<double>& betAmounts, double betAmount);

    // ---- Economy
    double initialChips() const;
    float deltaXPMultiplier() const;
    double deltaXPCap() const;
    double walletToBetRatio() const;
    std::string levelerMode() const;
    int missedLevelUpRewardsGate() const;
    int maxLevelUpRewardLevel() const;
    float levelUpRewardMultiplier() const;
    int adFreeSpinTokensBetIndex() const;
    int dailyFreeSpinTokensBetIndex() const;
    double adFreeSpinTokensBetAmount() const;
    double dailyFreeSpinTokensBetAmount() const;
    double FBConnectBonusChips() const;
};

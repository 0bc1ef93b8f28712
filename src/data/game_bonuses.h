/*
 * Answers questions about bonuses from the current configuration document and makes the random
 * draws. All methods are const and keep nothing themselves; the only state that moves on is that
 * of the random source. The tables carry weights, and the draws return a row's value, its index or
 * a list written out by weight.
 */
#pragma once
// The bonus wheel, the bonus pool, treasure and scatters, and the draws from their tables. Part of GameData.
#include <string>
#include <vector>

#include "data/game_configuration.h"

class Random;

class GameBonuses : public virtual GameConfiguration {
public:
    static const GameBonuses& instance();

    int bonusWheelSuperInterval() const;
    float bonusWheelLikeMultiplier() const;
    int tutorialBonusWheelWedgeIndex() const;
    float bonusPoolDurationInSeconds() const;
    float bonusPoolBetMultiplier() const;
    const Json* scatterTable() const;
    float bogaProbabilityDenominator() const;
    std::string bonusPoolSymbolWithReelIndex(int reelIndex) const;

    // ---- Draws
    const Json* selectFromWeightedChoices(const Json& choices, int totalWeight) const;
    // What one box holds. An ID may stand in the list more than once, and the list may be empty.
    struct TreasureBoxAward {
        double chips = 0;
        std::vector<std::string> resourceIDs;
    };
    TreasureBoxAward chooseTreasureBoxAwardForSlotMachine(int index) const;
    // Takes every draw from `random`, so a generator in the same state gives the same award for
    // the same document.
    TreasureBoxAward chooseTreasureBoxAwardForSlotMachine(int index, Random& random) const;
    std::vector<double> bonusWheelWedgeAmountsForSuperSpin(bool forSuperSpin) const;
    int randomBonusWheelWedgeIndexForSuperSpin(bool forSuperSpin) const;
    // Each multiplier is repeated by its weight, so a uniform pick from the list is a weighted
    // one.
    std::vector<int> weightedBonusPoolMultipliers() const;
    std::vector<int> bonusPoolMultipliersContaining(int selectedMultiplier) const;  // empty: not among them
    int lifetimeSpinsUntilBonus() const;
};

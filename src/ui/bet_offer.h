#pragma once
// Bets to choose from by the shared jackpot that they play for, and the row that shows one of them.
#include <functional>
#include <optional>
#include <vector>

#include "data/game_feeds.h"
#include "engine/names.h"
#include "engine/node.h"

// The bets that are offered, ascending: of all below the first tier, the smallest one that reaches each tier,
// and the bet in play; `most` of them, around the last.
std::vector<double> offeredBets(const std::vector<double>& bets, const std::vector<double>& tierMinimums,
                                double inPlay, int most = 5);
std::vector<double> jackpotTierMinimums();

// None also where the bet is below the one of the machine's that suits the player's wallet, if the game data
// ask for that.
JackpotLevel jackpotLevelOf(double bet, const std::vector<double>& machineBets);

struct BetRow {
    double bet = 0;
    std::optional<JackpotLevel> jackpot;  // none: the row has the bet alone
    bool isInPlay = false;
};
constexpr Vec2 betRowSize{700, 76};
// Lively if it plays for a jackpot.
Node& addBetRow(Node& parent, std::string name, Vec2 place, const BetRow& row, std::function<void()> tapped);

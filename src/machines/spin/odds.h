#pragma once
// What a machine pays in the long run, measured by playing it. The same seed gives the same figures on any
// number of cores: games are played in fixed blocks, each with a seed of its own, and summed in block order.
#include <functional>

#include "machines/spin/whole_game.h"

struct Odds {
    std::int64_t spins = 0;    // paid ones
    double returned = 0;       // won over bet
    double standardError = 0;  // of `returned`
    double hitRate = 0;        // games that won anything
    double freeSpinRate = 0;   // games that won free spins
    double largestWin = 0;     // of one game, in total bets
    double jackpotRate = 0;    // games that won a jackpot, which `returned` leaves out
    double experience = 0;     // of a game, in total bets
};

// Plays one game after the other; each block of games has its own, and may remember.
using GamePlayer = std::function<GameWin(Random&)>;

// `threads`: 0 for all cores. An error of a game ends the measurement and is thrown on.
Odds measureOdds(const std::function<GamePlayer()>& newPlayer, std::int64_t spins, std::uint64_t seed,
                 int threads = 0);

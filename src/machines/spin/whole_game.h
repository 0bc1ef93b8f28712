#pragma once
// A whole game: one paid spin with the respins, picks and free spins that follow it.
#include "machines/spin/classic.h"
#include "machines/spin/spin.h"
#include "machines/spin/tumble.h"

struct GameWin {
    double totalBets = 0;    // won in all, over the bet of the one paid spin
    bool freeSpins = false;  // the game won free spins; the respins of walking wilds are none
};

// A sheet whose free spins win more free spins than they use up never ends its game.
struct EndlessSeries : std::runtime_error {
    EndlessSeries();
};
inline constexpr int longestSeries = 10'000;

// `betBase`: the total bet at which a ways machine pays its table in chips; unused by line machines.
// `scratch` lends its memory to the spins.
GameWin playWholeGame(const SpinSheet& sheet, double betBase, Random& random, SpinResult& scratch);

// All lines played; without treasure chips and the bonus pool.
GameWin playWholeGame(const ClassicSheet& sheet, Random& random);
GameWin playWholeGame(const TumbleSheet& sheet, Random& random);

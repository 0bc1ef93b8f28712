#pragma once
// A whole game: one paid spin with the respins, picks and free spins that follow it.
#include <functional>

#include "machines/spin/classic.h"
#include "machines/spin/spin.h"
#include "machines/spin/tumble.h"

struct GameWin {
    double totalBets = 0;    // won in all, over the bet of the one paid spin
    double experience = 1;   // in total bets: respins give it like paid spins
    bool freeSpins = false;  // the game won free spins; the respins of walking wilds are none
    bool jackpot = false;    // beside `totalBets`: only the clock knows its worth, or the server
};

// The jackpot of a Wheel machine in total bets at any bet, when it begins anew and when it is as old as it
// gets.
struct JackpotWorth {
    double fresh = 0, oldest = 0;
};
JackpotWorth jackpotWorth(const SpinSheet& sheet, double lowestBet);

// What the player takes where he may choose: multipliers or whole wild reels, free spins or presents.
enum class BonusChoice { First, Second, ByChance };
std::vector<BonusChoice> bonusChoicesOf(const SpinSheet& sheet);  // the first one where there is none

// Presents in place of free spins: one of each round, in 180ths of the total bet.
constexpr double presentUnit = 180;
const std::array<std::vector<int>, 3>& presentRounds();
double bestPresents();  // of all rounds together, in total bets

// A sheet whose free spins win more free spins than they use up never ends its game.
struct EndlessSeries : std::runtime_error {
    EndlessSeries();
};
inline constexpr int longestSeries = 10'000;

// `betBase`: the total bet at which a ways machine pays its table in chips; unused by line machines.
// `scratch` lends its memory to the spins. `first`: the outcome of the paid spin, given instead of drawn.
GameWin playWholeGame(const SpinSheet& sheet, double betBase, Random& random, SpinResult& scratch,
                      BonusChoice choice = BonusChoice::ByChance, const ForcedSpin* first = nullptr);

// All lines played.
GameWin playWholeGame(const ClassicSheet& sheet, Random& random);
GameWin playWholeGame(const TumbleSheet& sheet, Random& random);
// `spin` plays the paid spin and every free one.
GameWin playClassicGame(std::size_t lines, const std::function<ClassicResult(bool isFree)>& spin);

#pragma once
// A whole game: one paid spin with the respins, picks and free spins that follow it.
#include <optional>

#include "machines/spin/classic.h"
#include "machines/spin/spin.h"
#include "machines/spin/tumble.h"

struct GameWin {
    double totalBets = 0;    // won in all, over the bet of the one paid spin
    bool freeSpins = false;  // the game won free spins; the respins of walking wilds are none
    // What `totalBets` leaves out, since only the game data and the clock know its worth.
    bool timedJackpot = false;      // Wheel machines
    int chests = 0, fullPools = 0;  // classic machines
};

// That jackpot in total bets at any bet, when it begins anew and when it is as old as it gets.
struct JackpotWorth {
    double fresh = 0, oldest = 0;
};
JackpotWorth jackpotWorth(const SpinSheet& sheet, double lowestBet);

// What the player takes where he may choose: multipliers or whole wild reels, free spins or presents.
enum class BonusChoice { First, Second, ByChance };
std::vector<BonusChoice> bonusChoicesOf(const SpinSheet& sheet);  // the first one where there is none

// Presents in place of free spins: one of each round, in 180ths of the total bet. The best of all rounds are
// 1,350 together, as the machine promises.
constexpr double presentUnit = 180;
const std::array<std::vector<int>, 3>& presentRounds();

// A sheet whose free spins win more free spins than they use up never ends its game.
struct EndlessSeries : std::runtime_error {
    EndlessSeries();
};
inline constexpr int longestSeries = 10'000;

// `betBase`: the total bet at which a ways machine pays its table in chips; unused by line machines.
// `scratch` lends its memory to the spins. `first`: the outcome of the paid spin, given instead of drawn.
GameWin playWholeGame(const SpinSheet& sheet, double betBase, Random& random, SpinResult& scratch,
                      BonusChoice choice = BonusChoice::ByChance, const ForcedSpin* first = nullptr);

// All lines played. `pool`: the reels whose bonus symbol the player has, kept from game to game.
using BonusSymbols = std::array<bool, classicReels>;
GameWin playWholeGame(const ClassicSheet& sheet, Random& random, BonusSymbols* pool = nullptr);
GameWin playWholeGame(const TumbleSheet& sheet, Random& random);

// A classic machine of the game data, as a player with so many of its stars meets it.
class ClassicMachine {
public:
    ClassicMachine(const Json& gameData, Json row, int stars = 0);
    GameWin play(Random& random, BonusSymbols& pool) const;
    // Treasure grows with the bet, a bonus pool does not.
    double chipsOf(const GameWin& win, double totalBet) const;
    double usualBet = 0;

private:
    ClassicSheet sheet_;
    std::optional<TumbleSheet> tumbling_;
    double chest_ = 0, pool_ = 0;  // on average: in total bets, and in chips
};

#pragma once
// The maths of the classic machines: five reels of three rows, each cell drawn by weight. The machine passes
// the tables of the game data and what the player owns; treasure, the bonus pool and the wallet are its own
// matter.
#include <span>
#include <string>

#include "base/json.h"
#include "base/random.h"
#include "machines/spin/pay_lines.h"

struct PClassic_SymbolIDs_New {
    enum : SymbolId {
        MINOR1,
        MINOR2,
        MINOR3,
        MINOR4,
        MINOR5,
        MAJOR0,
        MAJOR1,
        MAJOR2,
        MAJOR3,
        WILD,  // the last that forms lines
        SCATTER,
        BOGA,
        BONUS,
        JACKPOT,
        TREASURE,
        SYMBOLS,  // how many there are
    };
};

inline constexpr int classicReels = 5, classicRows = 3;

// "Symbol.Minor1" and so on; the bonus symbol has a name for each reel.
std::string classicSymbolName(SymbolId symbol, int reel = 0);
SymbolId classicSymbolFromName(std::string_view name);  // noSymbol for any other text

// Some symbols, a flag for each.
using ClassicSymbolSet = std::array<bool, PClassic_SymbolIDs_New::SYMBOLS>;

// The game data's "mechanic". They differ in what falls and in what five wilds pay.
enum class ClassicMechanic { Spin, ProgressiveJackpot, Tumble };

struct ClassicRules {
    ClassicMechanic mechanic = ClassicMechanic::Spin;
    ClassicSymbolSet neverDrawn{};
};
ClassicRules classicRules(std::string_view mechanic);

// A lower value is a better win.
enum class ClassicSlotWinType {
    JACKPOT_WIN,
    FIVE_OF_A_KIND_WIN,
    FOUR_OF_A_KIND_WIN,
    BIG_WIN,
    BONUS_WIN,
    BOGA_WIN,
    SCATTER_WIN,
    WHEEL_WIN,
    UPGRADE_WIN,
    PROGRESSIVE_JACKPOT_WIN,
    STANDARD_WIN,
    NO_WIN,
};

// One entry of "parsChoices", checked: the machine loads it when `chooseParsName` answers another name.
struct ClassicPars {
    using Counts = std::array<int, PClassic_SymbolIDs_New::SYMBOLS>;
    std::array<Counts, classicReels> counts;                    // how often each symbol weighs on a reel
    std::array<std::vector<SymbolId>, classicReels> drawLists;  // the same spread out, grouped by symbol
    std::array<std::array<double, classicReels + 1>, PClassic_SymbolIDs_New::SYMBOLS>
        pays{};  // by run length
    double xpm;

    double payoutForSymbol(SymbolId symbol, int count) const { return pays[symbol][count]; }
};
ClassicPars readClassicPars(const Json& parsEntry, const ClassicSymbolSet& neverDrawn = {});
std::vector<PayLine> readClassicLines(const Json& payLines);

// What decides the pars, as the decision table's "x", "y" and "z".
struct ClassicHistory {
    std::uint64_t totalSpins = 0, spinsSinceBonusWheel = 0, spinsSinceChipPurchase = 0;
};
std::string chooseParsName(const Json& decisionTable, const ClassicHistory& history);

// A machine's tables together, from one document, as a player with this history meets them.
struct ClassicSheet {
    std::vector<PayLine> lines;
    ClassicPars pars;
    double bogaProbabilityDenominator;
    std::array<int, classicReels * classicRows + 1> freeSpins;  // by scatters
    ClassicMechanic mechanic = ClassicMechanic::Spin;
};
ClassicSheet readClassicSheet(const Json& document, const ClassicHistory& history = {});
ClassicSheet readClassicSheet(const Json& document, std::string_view parsName);

struct ClassicSpinInput {
    const ClassicPars& pars;
    std::span<const PayLine> lines;  // the active ones
    double bogaProbabilityDenominator = 1;
    double jackpotMultiplier = 1;  // of five wilds, the machine's upgrade included
    std::array<int, classicReels * classicRows + 1> freeSpins{};  // by scatters, the upgrade included
    std::array<bool, classicReels> bonusCollected{};              // reels whose bonus symbol is in the pool
    bool omitBoga = false, omitScatters = false;
    ClassicMechanic mechanic = ClassicMechanic::Spin;
    int payoutMultiplier = 1;  // the lines keep their own pay
};

struct ClassicResult : SpinResult {  // payout in line bets
    ClassicSlotWinType winType = ClassicSlotWinType::NO_WIN;
    CellSet bonus, treasure, boga;  // `scatters` beside them
    int bogaLine = -1;              // the first line with three bogas: it pays nothing and is shown first
    CellSet bogaLineCells;

    int chestCount() const;  // each window with treasure opens one
};

// `forced`: a given window, to which no drawing rule applies.
ClassicResult spinClassic(const ClassicSpinInput& input, Random& random, const Window* forced = nullptr);

SymbolId drawClassicSymbol(const ClassicPars& pars, int reel, const ClassicSymbolSet& refused,
                           Random& random);
Window drawClassicWindow(const ClassicSpinInput& input, Random& random);
ClassicResult evaluateClassic(const ClassicSpinInput& input, const Window& window);

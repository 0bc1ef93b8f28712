#pragma once
// Pay lines: what one line is worth under the rules of each machine kind, and all lines of a window.
#include <span>
#include <vector>

#include "machines/spin/spin_result.h"

using PayLine = std::array<std::uint8_t, maxReels>;  // a row for each reel

// Pays by symbol and count, in line bets; 0 where the sheet lists none.
class PayTable {
public:
    static constexpr int maxSymbols = 32, maxCount = maxReels * maxRows;

    double pay(SymbolId symbol, int count) const { return pays_[symbol][count]; }
    // Some prizes go to every listed count, even one that pays 0.
    bool lists(SymbolId symbol, int count) const { return listed_[symbol] >> count & 1; }
    int highestCount(SymbolId symbol) const {  // listed; 0 when none is
        return listed_[symbol] == 0 ? 0 : std::bit_width(listed_[symbol]) - 1;
    }
    // For counts that the table does not list: the highest listed one below.
    double payUpTo(SymbolId symbol, int count) const;
    void set(SymbolId symbol, int count, double pay) {
        pays_[symbol][count] = pay;
        listed_[symbol] |= 1U << count;
    }

private:
    std::array<std::array<double, maxCount + 1>, maxSymbols> pays_{};
    std::array<std::uint32_t, maxSymbols> listed_{};  // a bit for each count
};

// What every sheet of a line machine has.
struct LineSheet {
    std::vector<PayLine> lines;
    PayTable pays;
};

using Hand = std::span<const SymbolId>;  // the cells of one line, left to right

struct LineWin {
    double pay;
    SymbolId symbol;
    int count;
};

// The run from the left that pays best. Leading wilds pay as wilds or count for the first other symbol,
// whichever is worth more; a scatter ends the run.
struct RunRules {
    SymbolId wild, scatter;
    bool longerWinsTie = true;   // else the shorter run is reported; both pay the same
    bool doubledByWild = false;  // a run of another symbol pays double, once, when a wild stands in it
};
LineWin matchBestRun(const PayTable& pays, Hand hand, const RunRules& rules);

// Three-reel machines: equal symbols count wherever they stand; three mixed bars pay as `any`.
struct BarRules {
    std::uint32_t bars;  // a bit for each bar symbol
    SymbolId any;
};
LineWin matchAnyBar(const PayTable& pays, Hand hand, const BarRules& rules);

// Twin symbols count two of their picture, and so does a wild in a line of pictures. The pay goes by that
// weight, the reported count by the cells. A leading wild is joined by wilds only.
struct TwinRules {
    SymbolId wild, scatter;
    std::array<SymbolId, PayTable::maxSymbols> single;  // what each symbol counts as
    std::uint32_t twins, pictures;                      // a bit for each such symbol
};
LineWin matchWeighted(const PayTable& pays, Hand hand, const TwinRules& rules);

// The first `count` cells of a line.
CellSet lineCells(const PayLine& line, int count);

// Adds the paying lines to `wins`, each pay times `factor`, and returns their sum.
template <class Match>
double evaluateLines(const Window& window, std::span<const PayLine> lines, int factor, const Match& match,
                     std::vector<WinLine>& wins) {
    double total = 0;
    for (std::size_t index = 0; index < lines.size(); ++index) {
        std::array<SymbolId, maxReels> hand;
        for (int reel = 0; reel < maxReels; ++reel) hand[reel] = window.cells[reel][lines[index][reel]];
        const LineWin win = match(Hand(hand.data(), window.reels));
        if (win.pay <= 0) continue;
        total += win.pay * factor;
        wins.push_back(
            {win.pay * factor, win.symbol, win.count, int(index), lineCells(lines[index], win.count)});
    }
    return total;
}

#include "machines/spin/ways.h"

#include <algorithm>

#include "machines/spin/strips.h"

namespace {

struct Run {
    SymbolId symbol;
    CellSet cells;   // the symbol's own
    int length = 0;  // reels from the first on
};

bool isFirstOfItsKind(const Window& window, int row) {
    const auto& column = window.cells[0];
    return std::find(column.begin(), column.begin() + row, column[row]) == column.begin() + row;
}

Run findRun(const Window& window, SymbolId symbol, const CellSet& wilds) {
    Run run{symbol, findCells(window, symbol)};
    while (run.length < window.reels && (run.cells.reels[run.length] | wilds.reels[run.length])) ++run.length;
    return run;
}

int wildReels(const CellSet& wilds, int length) {
    int reels = 0;
    for (int reel = 0; reel < length; ++reel) reels += wilds.reels[reel] != 0;
    return reels;
}

double countWays(const Run& run, const CellSet& wilds, int wildWorth) {
    double ways = 1;
    for (int reel = 0; reel < run.length; ++reel)
        ways *= run.cells.countOn(reel) + wildWorth * wilds.countOn(reel);
    return ways;
}

// What stands behind the run pays nothing.
CellSet payingCells(const Run& run, const CellSet& wilds) {
    CellSet cells = run.cells;
    cells.add(wilds);
    std::fill(cells.reels.begin() + run.length, cells.reels.end(), 0);
    return cells;
}

}  // namespace

WaysResult evaluateWays(const Window& window, const PayTable& pays, const WaysRules& rules,
                        std::vector<WinLine>& wins) {
    CellSet wilds = findCells(window, rules.wild);
    if (wilds.reels[0]) wilds = {};  // they are an ordinary symbol in this window

    std::array<Run, maxRows> runs;
    int runCount = 0, longest = 0;
    for (int row = 0; row < window.rows; ++row) {
        const SymbolId symbol = window.at(0, row);
        if (symbol == rules.scatter || !isFirstOfItsKind(window, row)) continue;
        runs[runCount] = findRun(window, symbol, wilds);
        longest = std::max(longest, runs[runCount++].length);
    }

    WaysResult result;
    result.wildReels = wildReels(wilds, longest);
    result.multiplied = result.wildReels >= rules.wildReelsToDouble;
    for (const Run& run : std::span(runs.data(), runCount)) {
        const double pay = run.length < 2 ? 0 : pays.pay(run.symbol, run.length);
        if (pay == 0) continue;
        const double win = pay * countWays(run, wilds, result.multiplied ? 2 : 1);
        result.payout += win;
        wins.push_back({win, run.symbol, run.length, -1, payingCells(run, wilds)});
    }
    return result;
}

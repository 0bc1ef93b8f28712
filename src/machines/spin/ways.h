#pragma once
// Ways machines: a symbol pays for every combination of its cells on neighbouring reels from the first on.
#include "machines/spin/pay_lines.h"

struct WaysRules {
    SymbolId wild, scatter;
    // A way pays double for each wild it passes through once this many reels of the longest run hold wilds.
    int wildReelsToDouble;
};

struct WaysResult {
    double payout = 0;        // in bet bases, without the scatters
    int wildReels = 0;        // reels of the longest run on which wilds substitute
    bool multiplied = false;  // the doubling applied
};

// Wilds substitute on the later reels, unless the first reel shows one: then all of them only extend the
// wild's own ways. Paying symbols join `wins` in the order in which the first reel shows them.
WaysResult evaluateWays(const Window& window, const PayTable& pays, const WaysRules& rules,
                        std::vector<WinLine>& wins);

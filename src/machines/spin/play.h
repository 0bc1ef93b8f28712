#pragma once
// What the engines of all families are made of. Only they include this.
#include "machines/spin/spin.h"

// A spin in the making: what every engine takes and fills.
struct Play {
    const SlotFamily family;
    const SpinState& state;
    Random& random;
    const ForcedSpin* forced;
    SpinResult& result;

    // The given stop of a reel, else the one that `draw` answers.
    template <class Draw>
    int stopOf(std::size_t reel, const Draw& draw) const {
        return forced && forced->stops ? (*forced->stops)[reel] : draw();
    }
    void drawStops(const Strips& strips, StopRange range);
    void cut(const Strips& strips, StopRange range = StopRange::WithoutLast);
    void findScatters();
    void awardFreeSpins(int freeSpins);  // for three scatter cells or more, which may share a reel

    template <class Match>
    void payLines(std::span<const PayLine> lines, int factor, const Match& match) {
        result.payout += evaluateLines(result.window, lines, factor, match, result.winLines);
    }
};

inline RunRules runRules(SlotFamily family) { return {wildSymbol(family), scatterSymbol(family)}; }

inline auto bestRun(const PayTable& pays, const RunRules& rules) {
    return [&pays, rules](Hand hand) { return matchBestRun(pays, hand, rules); };
}

/*
 * Supplies the chance and the cell work of a spin: it draws stops and weighted entries, cuts
 * windows out of strips, and finds, replaces, holds or moves symbols in them. The functions keep
 * no state; windows are changed in place, while cell sets are taken and returned by value.
 */
#include "machines/spin/strips.h"

#include <numeric>

// The upper bound is exclusive: on a strip of 30, `All` draws 0 to 29 and `WithoutLast` 0 to 28.
int drawStop(Random& random, int length, StopRange range) {
    return random.randomInt(0, range == StopRange::All ? length : length - 1);
}

void cutColumn(const Strip& strip, int stop, int rows, std::array<SymbolId, maxRows>& column) {
    const int length = static_cast<int>(strip.size());
    // The strip must not be empty, nor the stop negative. On a strip of 5, stop 7 starts at
    // position 2, and four rows show positions 2, 3, 4 and 0.
    int position = stop < length ? stop : stop % length;
    for (int row = 0; row < rows; ++row) {
        column[row] = strip[position];
        if (++position == length) position = 0;
    }
}

void cutWindow(const Strips& strips, std::span<const int> stops, int rows, Window& window) {
    window.reels = static_cast<int>(strips.size());
    window.rows = rows;
    for (int reel = 0; reel < window.reels; ++reel)
        cutColumn(strips[reel], stops[reel], rows, window.cells[reel]);
}

CellSet findCells(const Window& window, SymbolId symbol) {
    CellSet found;
    for (int reel = 0; reel < window.reels; ++reel)
        for (int row = 0; row < window.rows; ++row)
            found.reels[reel] |= static_cast<std::uint8_t>((window.at(reel, row) == symbol) << row);
    return found;
}

void replaceSymbol(Window& window, SymbolId from, SymbolId to) {
    for (int reel = 0; reel < window.reels; ++reel)
        for (int row = 0; row < window.rows; ++row)
            if (window.at(reel, row) == from) window.cells[reel][row] = to;
}

CellSet stickWilds(Window& window, CellSet held, SymbolId wild) {
    for (int reel = 0; reel < window.reels; ++reel)
        for (int row = 0; row < window.rows; ++row) {
            if (window.at(reel, row) == wild) held.add(reel, row);
            if (held.has(reel, row)) window.cells[reel][row] = wild;
        }
    return held;
}

CellSet walkLeft(CellSet held) {
    // Going up, each reel is read before it is overwritten; going down would spread the last reel
    // over all the others.
    for (int reel = 1; reel < maxReels; ++reel) held.reels[reel - 1] = held.reels[reel];
    held.reels[maxReels - 1] = 0;
    return held;
}

namespace {

template <class Number>
std::size_t entryAt(Number draw, std::span<const Number> weights) {
    // With weights 2, 3, 5 a draw of 4 loses 2, and the remaining 2 is below 3: entry 1. Entries
    // of weight 0 are stepped over. The loop halts at the last entry, so rounding in the
    // floating-point sums cannot lead past the end.
    std::size_t entry = 0;
    while (entry + 1 < weights.size() && draw >= weights[entry]) draw -= weights[entry++];
    return entry;
}

}  // namespace

std::size_t pickWeighted(Random& random, std::span<const int> weights) {
    return entryAt(random.randomInt(0, std::accumulate(weights.begin(), weights.end(), 0)), weights);
}

std::size_t pickWeighted(Random& random, std::span<const double> weights) {
    return entryAt(random.randomFloat(0, std::accumulate(weights.begin(), weights.end(), 0.0)), weights);
}

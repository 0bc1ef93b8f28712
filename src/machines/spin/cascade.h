#pragma once
// Windows whose winning cells leave: what stands above them falls, and new symbols follow.
#include "machines/spin/spin_result.h"

// Endless strips of one paying symbol end here.
inline constexpr int longestCascade = 200;

// Each reel's lowest gap is filled first. `next(reel)` names the symbol that falls in.
template <class Next>
void refill(Window& window, const CellSet& removed, Next&& next) {
    for (int reel = 0; reel < window.reels; ++reel) {
        auto& column = window.cells[reel];
        for (int row = 0; row < window.rows; ++row) {
            if (!removed.has(reel, row)) continue;
            std::copy_backward(column.begin(), column.begin() + row, column.begin() + row + 1);
            column[0] = next(reel);
        }
    }
}

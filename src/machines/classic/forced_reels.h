#pragma once
// The outcomes that testers choose, as the machines read them: their list counts two symbols the other way
// round.
#include "dialogs/forced_outcomes.h"
#include "machines/spin/classic.h"

inline Window windowOf(const ForcedReels& reels) {
    using Symbols = PClassic_SymbolIDs_New;
    constexpr int listedJackpot = 12, listedBonus = 13;
    Window window{{}, classicReels, classicRows};
    for (std::size_t reel = 0; reel < reels.size(); ++reel) {
        for (std::size_t row = 0; row < reels[reel].size(); ++row) {
            const int id = reels[reel][row];
            window.cells[reel][row] = id == listedJackpot ? Symbols::JACKPOT
                                      : id == listedBonus ? Symbols::BONUS
                                                          : static_cast<SymbolId>(id);
        }
    }
    return window;
}

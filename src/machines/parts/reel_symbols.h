#pragma once
// The pictures of a machine's symbols: at rest, at full speed, and when they win. Its reels share them.
#include <vector>

#include "machines/parts/symbol_move.h"

struct ReelSymbol {
    Sprite sharp, blurred, frame;
    std::shared_ptr<const SymbolMove> move;  // some have none
    SymbolParts parts;
};

class ReelSymbols {
public:
    static constexpr float blurLength = 128;  // that a blurred one reaches over its cell, both ends together

    explicit ReelSymbols(const std::vector<Sprite>& pictures, const SymbolMoves& moves = {});
    // Content may bring a picture in parts; until they are there it moves as a whole.
    void loadParts(Component& owner);

    const ReelSymbol& operator[](int id) const;  // without pictures where there is no such symbol
    const Sprite& frameOf(int id);               // light along its edge; made when it first wins
    // Where the way from a point inside to one outside leaves this light; both from its middle.
    Vec2 edgeOf(int id, Vec2 inside, Vec2 outside);

private:
    std::vector<ReelSymbol> symbols_;
};

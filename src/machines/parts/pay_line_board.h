#pragma once
// Draws winning pay lines over the reels, each in its own colour, with a box around every cell that wins.
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/parts/reel_window.h"
#include "machines/spin/pay_lines.h"

class PayLineBoard : public Component {
public:
    void setUp(ReelWindow& reels, Vec2 cell);  // once the reels are built
    // `boxed`: the winning cells, none for the bare line.
    void drawPayLine(int payLineIndex, const PayLine& line, const CellSet& boxed = {});
    void clear();

private:
    Vec2 pointForReelIndex(int reel, int row, int payLineIndex) const;
    Box rectForReelIndex(int reel, int row) const;
    void drawPaths(const std::vector<std::vector<Vec2>>& paths, const Colour& colour);

    Weak<ReelWindow> reels_;
    Vec2 cell_;
};

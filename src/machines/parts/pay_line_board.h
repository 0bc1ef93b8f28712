#pragma once
// Draws winning pay lines over the reels, each in its own colour: a line runs from the left edge to the last
// symbol that wins, with a box around every one.
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/parts/reel_window.h"
#include "machines/spin/pay_lines.h"

enum class PayLineLook { boxed, bare };

class PayLineBoard : public Component {
public:
    void setUp(ReelWindow& reels, Vec2 cell);  // once the reels are built
    void drawPayLine(int payLineIndex, const PayLine& line, const CellSet& winners,
                     PayLineLook look = PayLineLook::boxed);
    void clear();

private:
    struct Stroke {
        std::vector<Vec2> points;
        float speed;  // units a second
    };
    Vec2 pointForReelIndex(int reel, int row, int payLineIndex) const;
    Box rectForReelIndex(int reel, int row) const;
    void drawStrokes(const std::vector<Stroke>& strokes, float width, const Colour& colour);

    Weak<ReelWindow> reels_;
    Vec2 cell_;
};

#pragma once
// Draws winning pay lines over the reels, each in its own colour: a line runs from the left edge to the last
// symbol that wins, and leaves those that do free.
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/parts/reel_window.h"
#include "machines/spin/pay_lines.h"

enum class PayLineLook { framed, bare };  // bare: over the winners, too

class PayLineBoard : public Component {
public:
    void setUp(ReelWindow& reels);  // once the reels are built
    void drawPayLine(int payLineIndex, const PayLine& line, const CellSet& winners,
                     PayLineLook look = PayLineLook::framed);
    void clear();

private:
    struct Stroke {
        Vec2 from, to;
    };
    Vec2 pointForReelIndex(int reel, int row, int payLineIndex) const;
    Vec2 edgeOf(int reel, int row, Vec2 inside, Vec2 outside) const;
    void drawStrokes(const std::vector<Stroke>& strokes, float width, const Colour& colour);

    Weak<ReelWindow> reels_;
};

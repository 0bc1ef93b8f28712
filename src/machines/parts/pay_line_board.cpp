#include "machines/parts/pay_line_board.h"

#include <cmath>
#include <utility>

#include "engine/tween.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

namespace {

constexpr float outlineWidth = 13, lineWidth = 8, coreWidth = 2, offsetStep = 5.5f;
constexpr float lineSpeed = 2000;    // units a second
constexpr float shortestStart = 30;  // from the reels' edge; less of a line would be a dot

// The colours of neighbours in the list are far apart.
Colour colourOf(int payLineIndex) {
    constexpr int colours = ClassicFiveReelsSlotMachineData::maxPayLineColours;
    const auto& [red, green, blue] =
        ClassicFiveReelsSlotMachineData::payLineColour((payLineIndex ^ 3) % colours);
    return Colour{static_cast<float>(red) / 255, static_cast<float>(green) / 255,
                  static_cast<float>(blue) / 255};
}

float distance(Vec2 from, Vec2 to) { return std::hypot(to.x - from.x, to.y - from.y); }

}  // namespace

void PayLineBoard::setUp(ReelWindow& reels) { reels_ = reels; }

void PayLineBoard::clear() {
    for (Node* line : node().children()) destroy(line);
}

// Lines over the same cells run side by side.
Vec2 PayLineBoard::pointForReelIndex(int reel, int row, int payLineIndex) const {
    const int offset = ClassicFiveReelsSlotMachineData::payLineYOffsets(
        payLineIndex % ClassicFiveReelsSlotMachineData::maxPayLines)[static_cast<std::size_t>(reel)];
    return node().size() / 2 + reels_->cellCentre(reel, row) +
           Vec2{0, static_cast<float>(offset) * offsetStep};
}

// Where a line to a winner meets its light.
Vec2 PayLineBoard::edgeOf(int reel, int row, Vec2 inside, Vec2 outside) const {
    const Vec2 centre = node().size() / 2 + reels_->cellCentre(reel, row);
    return centre + reels_->reel(reel).edgeOf(row, inside - centre, outside - centre);
}

void PayLineBoard::drawPayLine(int index, const PayLine& line, const CellSet& winners, PayLineLook look) {
    std::vector<Vec2> points;
    for (int reel = 0; reel < reels_->reelCount(); ++reel)
        points.push_back(pointForReelIndex(reel, line[reel], index));
    while (points.size() > 1 && !winners.has(static_cast<int>(points.size()) - 1, line[points.size() - 1]))
        points.pop_back();

    std::vector<Stroke> strokes;
    Vec2 pen{0, points.front().y};
    for (std::size_t reel = 0; reel < points.size(); ++reel) {
        const Vec2 here = points[reel];
        if (look == PayLineLook::bare || !winners.has(static_cast<int>(reel), line[reel])) {
            strokes.push_back({std::exchange(pen, here), here});
            continue;
        }
        const auto edgeTowards = [&](Vec2 outside) {
            return edgeOf(static_cast<int>(reel), line[reel], here, outside);
        };
        const Vec2 edge = edgeTowards(pen);
        if (reel > 0 || distance(pen, edge) > shortestStart) strokes.push_back({pen, edge});
        if (reel + 1 < points.size()) pen = edgeTowards(points[reel + 1]);
    }
    drawStrokes(strokes, outlineWidth, Colour{0, 0, 0, 1});
    drawStrokes(strokes, lineWidth, colourOf(index));
    drawStrokes(strokes, coreWidth, Colour{1, 1, 1, .6f});
}

// One after the other, as if by one pen.
void PayLineBoard::drawStrokes(const std::vector<Stroke>& strokes, float width, const Colour& colour) {
    double delay = 0;
    for (const Stroke& stroke : strokes) {
        auto& line = add<Polyline>(Node::create("Line", &node(), filling()));
        line.thickness = width;
        line.colour = colour;
        const auto draw = [&line, stroke](float part) {
            line.points = {stroke.from, stroke.from + (stroke.to - stroke.from) * part};
            for (Vec2& point : line.points) point.y -= line.node().size().y;
        };
        const double seconds = distance(stroke.from, stroke.to) / lineSpeed;
        tweenValue(line.node(), 0, 1, draw, {.seconds = seconds, .ease = Ease::linear, .delay = delay});
        delay += seconds;
    }
}

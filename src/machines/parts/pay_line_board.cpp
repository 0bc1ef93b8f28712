#include "machines/parts/pay_line_board.h"

#include <algorithm>

#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

namespace {

constexpr float outlineWidth = 10, lineWidth = 6, offsetStep = 5.5f;

// The colours of neighbours in the list are far apart.
Colour colourOf(int payLineIndex) {
    constexpr int colours = ClassicFiveReelsSlotMachineData::maxPayLineColours;
    const auto& [red, green, blue] =
        ClassicFiveReelsSlotMachineData::payLineColour((payLineIndex ^ 3) % colours);
    return Colour{static_cast<float>(red) / 255, static_cast<float>(green) / 255,
                  static_cast<float>(blue) / 255};
}

// Where the way from a point inside the box to one outside leaves it.
Vec2 clipLineFrom(Vec2 inside, Vec2 outside, const Box& box) {
    const Vec2 way = outside - inside, upper = box.corner + box.size;
    float part = 1;
    if (way.x != 0) part = std::min(part, ((way.x > 0 ? upper.x : box.corner.x) - inside.x) / way.x);
    if (way.y != 0) part = std::min(part, ((way.y > 0 ? upper.y : box.corner.y) - inside.y) / way.y);
    return inside + way * std::max(part, 0.f);
}

}  // namespace

void PayLineBoard::setUp(ReelWindow& reels, Vec2 cell) {
    reels_ = reels;
    cell_ = cell;
}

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

Box PayLineBoard::rectForReelIndex(int reel, int row) const {
    return {node().size() / 2 + reels_->cellCentre(reel, row) - cell_ / 2, cell_};
}

void PayLineBoard::drawPayLine(int index, const PayLine& line, const CellSet& boxed) {
    const int reels = reels_->reelCount();
    std::vector<Vec2> points;
    for (int reel = 0; reel < reels; ++reel) points.push_back(pointForReelIndex(reel, line[reel], index));
    const auto leaving = [&](int reel, Vec2 towards) {
        if (!boxed.has(reel, line[reel])) return points[reel];
        return clipLineFrom(points[reel], towards, rectForReelIndex(reel, line[reel]));
    };
    const Vec2 left{0, points.front().y}, right{node().size().x, points.back().y};
    std::vector<std::vector<Vec2>> paths{{left, leaving(0, left)}, {leaving(reels - 1, right), right}};
    for (int reel = 0; reel + 1 < reels; ++reel)
        paths.push_back({leaving(reel, points[reel + 1]), leaving(reel + 1, points[reel])});
    for (int reel = 0; reel < reels; ++reel) {
        if (!boxed.has(reel, line[reel])) continue;
        const Box box = rectForReelIndex(reel, line[reel]);
        const Vec2 low = box.corner + Vec2{4, 4}, high = box.corner + box.size - Vec2{4, 4};
        paths.push_back({{low.x, high.y}, low, {high.x, low.y}, high, {low.x, high.y}});
    }
    drawPaths(paths, colourOf(index));
}

// The whole line with its dark edge first, then in its colour.
void PayLineBoard::drawPaths(const std::vector<std::vector<Vec2>>& paths, const Colour& colour) {
    for (const float width : {outlineWidth, lineWidth}) {
        for (const auto& path : paths) {
            if (path[0] == path[1]) continue;
            auto& line = add<Polyline>(Node::create("Line", &node(), filling()));
            for (const Vec2 point : path) line.points.push_back({point.x, point.y - node().size().y});
            line.thickness = width;
            line.colour = width == lineWidth ? colour : Colour{0, 0, 0, 1};
        }
    }
}

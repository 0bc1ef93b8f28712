#include "machines/parts/pay_line_board.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/tween.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

namespace {

constexpr float outlineWidth = 13, lineWidth = 8, coreWidth = 2, offsetStep = 5.5f;
constexpr float lineSpeed = 2000, boxSpeed = 6000;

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

// Around a cell, with round corners, from the left side's middle.
std::vector<Vec2> edgeOf(const Box& box) {
    constexpr float inset = 5, radius = 20;
    constexpr int steps = 5;  // of a corner
    const Vec2 middle = box.corner + box.size / 2;
    const Vec2 reach = box.size / 2 - Vec2{inset + radius, inset + radius};
    const Vec2 start{box.corner.x + inset, middle.y};
    std::vector<Vec2> edge{start};
    for (int corner = 0; corner < 4; ++corner) {
        const Vec2 centre =
            middle + reach * Vec2{corner == 0 || corner == 3 ? -1.f : 1.f, corner < 2 ? 1.f : -1.f};
        for (int step = 0; step <= steps; ++step) {
            const float angle = std::numbers::pi_v<float> / 2 *
                                (2 - static_cast<float>(corner) - static_cast<float>(step) / steps);
            edge.push_back(centre + Vec2{std::cos(angle), std::sin(angle)} * radius);
        }
    }
    edge.push_back(start);
    return edge;
}

float distance(Vec2 from, Vec2 to) { return std::hypot(to.x - from.x, to.y - from.y); }

float lengthOf(const std::vector<Vec2>& points) {
    float length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) length += distance(points[i - 1], points[i]);
    return length;
}

std::vector<Vec2> firstPart(const std::vector<Vec2>& points, float length) {
    std::vector<Vec2> part{points.front()};
    for (std::size_t i = 1; i < points.size() && length > 0; ++i) {
        const float step = distance(points[i - 1], points[i]);
        part.push_back(length < step ? points[i - 1] + (points[i] - points[i - 1]) * (length / step)
                                     : points[i]);
        length -= step;
    }
    return part;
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
            strokes.push_back({{std::exchange(pen, here), here}, lineSpeed});
            continue;
        }
        const Box box = rectForReelIndex(static_cast<int>(reel), line[reel]);
        strokes.push_back({{pen, clipLineFrom(here, pen, box)}, lineSpeed});
        strokes.push_back({edgeOf(box), boxSpeed});
        if (reel + 1 < points.size()) pen = clipLineFrom(here, points[reel + 1], box);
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
        const float length = lengthOf(stroke.points);
        const auto draw = [&line, points = stroke.points, length](float part) {
            line.points = firstPart(points, length * part);
            for (Vec2& point : line.points) point.y -= line.node().size().y;
        };
        const double seconds = length / stroke.speed;
        tweenValue(line.node(), 0, 1, draw, {.seconds = seconds, .ease = Ease::linear, .delay = delay});
        delay += seconds;
    }
}

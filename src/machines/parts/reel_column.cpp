#include "machines/parts/reel_column.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "engine/edge_light.h"
#include "engine/tween.h"

namespace {

constexpr float coverAlpha = 128 / 255.f;

}  // namespace

void ReelColumn::build(ReelShape shape) {
    shape_ = std::move(shape);
    node().setSize({shape_.cell.x, shape_.cell.y * static_cast<float>(shape_.rows)});
    add<Clip>(node());
    for (int row = 0; row < shape_.rows; ++row) cells_.push_back(buildCell(row));
    show(std::vector<int>(static_cast<std::size_t>(shape_.rows)));
}

ReelColumn::Cell ReelColumn::buildCell(int row) {
    const Vec2 size = shape_.cell;
    Node& place = Node::create("Cell " + std::to_string(row), &node(),
                               fixed(size, {0, -size.y * static_cast<float>(row)}, {.5f, 1}, {.5f, 1}));
    Image& symbol = add<Image>(Node::create("Symbol", &place, fixed(size)));
    symbol.keepsAspect = true;
    Image& cover = addBox(place, "Cover", Colour{0, 0, 0, coverAlpha}, filling());
    Image& frame =
        add<Image>(Node::create("Frame", &place, fixed(size + Vec2(edgeLightReach, edgeLightReach) * 2)));
    frame.keepsAspect = true;
    setActive(cover.node(), false);
    setActive(frame.node(), false);
    auto& moving = add<MovingSymbol>(Node::create("Moving", &place, filling()));
    moving.build(symbol, frame);
    return {place, symbol, cover, frame, moving};
}

void ReelColumn::show(std::span<const int> symbols) {
    land(symbols);
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const Cell& cell = cells_[row];
        cell.moving->end();
        cell.symbol->setSprite((*shape_.symbols)[shown_[row]].sharp);
    }
    setInMotion(false, true);
}

Vec2 ReelColumn::edgeOf(int row, Vec2 inside, Vec2 outside) const {
    return shape_.symbols->edgeOf(shown_[static_cast<std::size_t>(row)], inside, outside);
}

void ReelColumn::beginMotion(bool hidesCells) {
    lightsOff();
    setInMotion(true, !hidesCells);
}

// At rest a jumping symbol may reach over the edge.
void ReelColumn::setInMotion(bool on, bool showsCells) {
    setEnabled(*get<Clip>(node()), on);
    for (const Cell& cell : cells_) setActive(*cell.node, showsCells);
}

void ReelColumn::move(int row, double delay) {
    const int shown = shown_[static_cast<std::size_t>(row)];
    if (shape_.isPart(shown)) return;
    const Cell& cell = cells_[static_cast<std::size_t>(row)];
    const ReelSymbol& symbol = (*shape_.symbols)[shown];
    if (!symbol.move) return punchScale(cell.symbol->node(), {.12f, .12f}, .6, 2);
    cell.moving->begin(symbol.move, symbol.parts, delay);
}

unsigned ReelColumn::withWholePictures(unsigned rows) const {
    unsigned all = 0;
    for (int row = 0; row < shape_.rows; ++row) {
        if (!(rows >> row & 1U)) continue;
        const int symbol = shown_[static_cast<std::size_t>(row)];
        const int first = std::max(0, row - shape_.cellsAbove(symbol)),
                  last = std::min(shape_.rows - 1, row + shape_.cellsBelow(symbol));
        for (int part = first; part <= last; ++part) all |= 1U << part;
    }
    return all;
}

// Light comes at once, shade gently.
void ReelColumn::light(unsigned rows, bool flash, double delay) {
    constexpr double shadeSeconds = .15;
    rows = withWholePictures(rows);
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const Cell& cell = cells_[row];
        const bool wins = rows >> row & 1U;
        const bool isShaded = cell.cover->node().isActive() && cell.cover->node().index() > 0;
        if (!isShaded) cell.cover->colour.alpha = 0;
        tweenAlpha(*cell.cover, coverAlpha, {.seconds = shadeSeconds});
        setActive(cell.cover->node(), true);
        cell.cover->node().moveTo(wins ? 0 : 1);  // behind a winner
        showFrame(row, wins ? 1 : 0);
        cell.moving->end();
        if (wins && flash) move(static_cast<int>(row), delay);
    }
}

void ReelColumn::mark(unsigned rows) {
    constexpr float faint = .4f;
    rows = withWholePictures(rows);
    for (std::size_t row = 0; row < cells_.size(); ++row)
        if (rows >> row & 1U) showFrame(row, faint);
}

void ReelColumn::showFrame(std::size_t row, float strength) {
    Image& frame = *cells_[row].frame;
    setActive(frame.node(), strength > 0);
    if (strength <= 0) return;
    frame.setSprite(shape_.symbols->frameOf(shown_[row]));
    frame.renderAlpha = strength;
}

void ReelColumn::lightsOff() {
    for (const Cell& cell : cells_) {
        cell.moving->end();
        setActive(cell.cover->node(), false);
        setActive(cell.frame->node(), false);
    }
}

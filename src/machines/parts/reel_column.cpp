#include "machines/parts/reel_column.h"

#include "core/screen_parts.h"
#include "engine/blur.h"
#include "engine/tween.h"

namespace {

constexpr float coverAlpha = 128 / 255.f;

}  // namespace

std::shared_ptr<const ReelSymbols> ReelSymbols::of(const std::vector<Sprite>& pictures) {
    auto symbols = std::make_shared<ReelSymbols>();
    symbols->sharp = pictures;
    for (const Sprite& picture : pictures) {
        symbols->blurred.push_back(blurredDownwards(picture, symbolBlurLength));
    }
    return symbols;
}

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
    Image& frame = add<Image>(Node::create("Frame", &place, filling()), shape_.highlight);
    setActive(cover.node(), false);
    setActive(frame.node(), false);
    return {place, symbol, cover, frame};
}

void ReelColumn::show(std::span<const int> symbols) {
    shown_.assign(symbols.begin(), symbols.end());
    const std::vector<Sprite>& pictures = shape_.symbols->sharp;
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const auto id = static_cast<std::size_t>(shown_[row]);
        cells_[row].symbol->setSprite(id < pictures.size() ? pictures[id] : Sprite{});
    }
    setInMotion(false, true);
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

void ReelColumn::light(unsigned rows, bool flash) {
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const Cell& cell = cells_[row];
        const bool wins = rows >> row & 1U;
        setActive(cell.cover->node(), !wins);
        setActive(cell.frame->node(), wins);
        if (wins && flash) punchScale(cell.symbol->node(), {.12f, .12f}, .6, 2);
    }
}

void ReelColumn::lightsOff() {
    for (const Cell& cell : cells_) {
        setActive(cell.cover->node(), false);
        setActive(cell.frame->node(), false);
    }
}

#include "machines/parts/reel_view.h"

#include <algorithm>
#include <cmath>

#include "core/screen_parts.h"
#include "engine/blur.h"
#include "engine/painter.h"
#include "engine/tween.h"

namespace {

constexpr double unitsPerSecond = 3600;  // at full speed
constexpr float blurLength = 64;
constexpr double startSeconds = .14;  // to reach it
constexpr double bounceCells = .11;   // how far it shoots past its place
constexpr float coverAlpha = 128 / 255.f;

}  // namespace

std::shared_ptr<const ReelSymbols> ReelSymbols::of(const std::vector<Sprite>& pictures) {
    auto symbols = std::make_shared<ReelSymbols>();
    symbols->sharp = pictures;
    for (const Sprite& picture : pictures) {
        symbols->blurred.push_back(blurredDownwards(picture, blurLength));
    }
    return symbols;
}

void ReelView::build(ReelShape shape) {
    shape_ = std::move(shape);
    node().setSize({shape_.cell.x, shape_.cell.y * static_cast<float>(shape_.rows)});
    add<Clip>(node());
    setEnabled(*get<Clip>(node()), false);  // at rest a jumping symbol may reach over the edge
    for (int row = 0; row < shape_.rows; ++row) cells_.push_back(buildCell(row));
    shown_.assign(static_cast<std::size_t>(shape_.rows), 0);
}

ReelView::Cell ReelView::buildCell(int row) {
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

void ReelView::show(std::span<const int> column) {
    shown_.assign(column.begin(), column.end());
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const auto id = static_cast<std::size_t>(shown_[row]);
        cells_[row].symbol->setSprite(id < shape_.symbols->sharp.size() ? shape_.symbols->sharp[id]
                                                                        : Sprite{});
    }
    setMoving(Phase::rest);
}

void ReelView::setMoving(Phase phase) {
    phase_ = phase;
    sincePhase_ = 0;
    setEnabled(*get<Clip>(node()), phase != Phase::rest);
    for (const Cell& cell : cells_) setActive(*cell.node, phase == Phase::rest);
}

void ReelView::spin() {
    lightsOff();
    next_.clear();
    travelled_ = speed_ = 0;
    setMoving(Phase::running);
}

void ReelView::stopOn(std::span<const int> column, double seconds) {
    next_.assign(column.begin(), column.end());
    const double fullSpeed = unitsPerSecond / shape_.cell.y;
    // Far enough up to come in from outside the window.
    const double way = std::max(fullSpeed * seconds, shape_.rows + 2.);
    goal_ = static_cast<int>(std::ceil(travelled_ + way));
    stopFrom_ = travelled_;
    stopSeconds_ = std::max(seconds, .01);
    setMoving(Phase::stopping);
}

void ReelView::hurry(double seconds) {
    if (phase_ != Phase::stopping || stopSeconds_ - sincePhase_ <= seconds) return;
    const std::vector<int> column = next_;
    stopOn(column, seconds);
}

void ReelView::update(double seconds) {
    if (phase_ == Phase::rest) return;
    sincePhase_ += seconds;
    if (phase_ == Phase::running) {
        const double fullSpeed = unitsPerSecond / shape_.cell.y;
        speed_ = std::min(fullSpeed, speed_ + fullSpeed * seconds / startSeconds);
        travelled_ += speed_ * seconds;
    } else if (phase_ == Phase::stopping) {
        const double part = std::min(1., sincePhase_ / stopSeconds_);
        travelled_ = stopFrom_ + (goal_ - stopFrom_) * part;
        if (part < 1) return;
        phase_ = Phase::bounce;
        sincePhase_ -= stopSeconds_;
        landed.raise();
    } else {
        const double part = sincePhase_ / bounceSeconds;
        if (part >= 1) return show(std::vector<int>(next_));
        travelled_ = goal_ + bounceCells * std::sin(part * 2 * 3.14159265) * (1 - part) * 1.4;
    }
}

// Cells are counted downwards from the top row of what stood here when the spin began.
int ReelView::symbolOf(int cell) const {
    if (cell >= 0 && cell < shape_.rows) return shown_[static_cast<std::size_t>(cell)];
    const int row = cell + goal_;
    if (!next_.empty() && row >= 0 && row < shape_.rows) return next_[static_cast<std::size_t>(row)];
    const std::size_t count = shape_.passing.size();
    return count ? shape_.passing[static_cast<std::size_t>(std::abs(cell)) % count] : 0;
}

// The result comes in sharp, and what stood here leaves so.
bool ReelView::isBlurred(int cell) const {
    if (phase_ == Phase::bounce) return false;
    if (phase_ == Phase::stopping && cell < shape_.rows - goal_) return goal_ - travelled_ > 1.5;
    return speed_ > unitsPerSecond / shape_.cell.y * .5;
}

void ReelView::draw(Painter& painter) {
    if (phase_ == Phase::rest) return;
    const Vec2 cellSize = shape_.cell;
    const float top = cellSize.y * static_cast<float>(shape_.rows);
    // A smeared neighbour reaches into the window.
    const int first = static_cast<int>(std::floor(-travelled_)) - 1;
    for (int cell = first; cell <= shape_.rows - travelled_; ++cell) {
        const auto id = static_cast<std::size_t>(symbolOf(cell));
        const bool blurred = isBlurred(cell);
        const auto& pictures = blurred ? shape_.symbols->blurred : shape_.symbols->sharp;
        if (id >= pictures.size()) continue;
        const float smear = blurred ? blurLength : 0;
        const auto down = static_cast<float>(cell + 1 + travelled_);
        painter.picture(pictures[id],
                        {{0, top - down * cellSize.y - smear / 2}, {cellSize.x, cellSize.y + smear}});
    }
}

void ReelView::light(unsigned rows, bool flash) {
    for (std::size_t row = 0; row < cells_.size(); ++row) {
        const Cell& cell = cells_[row];
        const bool wins = rows >> row & 1U;
        setActive(cell.cover->node(), !wins);
        setActive(cell.frame->node(), wins);
        if (wins && flash) punchScale(cell.symbol->node(), {.12f, .12f}, .6, 2);
    }
}

void ReelView::lightsOff() {
    for (const Cell& cell : cells_) {
        setActive(cell.cover->node(), false);
        setActive(cell.frame->node(), false);
    }
}

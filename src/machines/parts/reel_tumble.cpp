#include "machines/parts/reel_tumble.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr double gravity = 5600;      // units a second, each second
constexpr double hopSpeed = .17;      // of the speed at which it landed
constexpr double squashSeconds = .1;  // behind the landing
constexpr float squashed = .1f;       // of its height
constexpr float spacing = .3f;        // cells between symbols that come in together
constexpr double leavingStep = .035;  // from the lowest symbol to the next

double secondsToFall(double height) { return std::sqrt(2 * height / gravity); }

}  // namespace

void ReelTumble::created() { column_ = *get<ReelColumn>(node()); }

void ReelTumble::replace(std::vector<int> symbols, double delay) {
    next_ = std::move(symbols);
    phase_ = Phase::leaving;
    sincePhase_ = -delay;
    column_->beginMotion(false);
}

// Who stood over gaps falls as deep as they are; the new ones come from over the edge.
void ReelTumble::fillGaps(unsigned burst, std::vector<int> symbols) {
    int gaps = 0;
    std::vector<float> heights;  // from the lowest row up
    for (int row = column_->shape().rows - 1; row >= 0; --row)
        if (burst >> row & 1U)
            ++gaps;
        else
            heights.push_back(static_cast<float>(gaps));
    for (int added = 1; added <= gaps; ++added)
        heights.push_back(static_cast<float>(gaps) + spacing * static_cast<float>(added));
    next_ = std::move(symbols);
    comeFrom(heights);
}

void ReelTumble::comeFrom(const std::vector<float>& heights) {
    column_->show(next_);
    column_->beginMotion(false);
    falls_.clear();
    for (const float cells : heights) falls_.insert(falls_.begin(), {cells * column_->shape().cell.y, false});
    phase_ = Phase::coming;
    sincePhase_ = 0;
    for (int row = 0; row < column_->shape().rows; ++row) fall(row);
}

void ReelTumble::update(double seconds) {
    if (phase_ == Phase::rest) return;
    sincePhase_ += seconds;
    const int rows = column_->shape().rows;
    if (phase_ == Phase::leaving) {
        if (leave()) return;
        return fillGaps((1U << rows) - 1, next_);
    }
    bool isMoving = false;
    for (int row = 0; row < rows; ++row) isMoving |= fall(row);
    if (isMoving) return;
    phase_ = Phase::rest;
    column_->show(next_);
}

bool ReelTumble::leave() {
    const int rows = column_->shape().rows;
    const float depth = column_->shape().cell.y * static_cast<float>(rows);
    bool isSeen = false;
    for (int row = 0; row < rows; ++row) {
        const double passed = std::max(0., sincePhase_ - leavingStep * (rows - 1 - row));
        const auto fallen = static_cast<float>(gravity * passed * passed / 2);
        place(row, -std::min(fallen, depth), 0);
        isSeen |= fallen < depth;
    }
    return isSeen;
}

// Follows from the time alone, whatever the frame rate.
bool ReelTumble::fall(int row) {
    Fall& one = falls_[static_cast<std::size_t>(row)];
    if (one.height == 0) return false;
    const double way = secondsToFall(one.height), behind = sincePhase_ - way;
    if (behind < 0) {
        place(row, one.height - static_cast<float>(gravity * sincePhase_ * sincePhase_ / 2), 0);
        return true;
    }
    if (!std::exchange(one.isDown, true)) landed.raise();
    const double speed = gravity * way * hopSpeed, hopSeconds = 2 * speed / gravity;
    const double hop = behind < hopSeconds ? speed * behind - gravity * behind * behind / 2 : 0;
    const double squash = behind < squashSeconds ? std::sin(behind / squashSeconds * std::numbers::pi) : 0;
    place(row, static_cast<float>(hop), squashed * static_cast<float>(squash));
    return behind < std::max(hopSeconds, squashSeconds);
}

// A squashed symbol stays on its ground.
void ReelTumble::place(int row, float height, float squash) const {
    Node& symbol = column_->symbolAt(row).node();
    symbol.setScale({1 + squash / 2, 1 - squash});
    symbol.setAnchoredPosition({0, height - squash * column_->shape().cell.y / 2});
}

#include "machines/parts/reel_spin.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/painter.h"

namespace {

constexpr double unitsPerSecond = 3600;              // at full speed
constexpr double pullSeconds = .1, pullCells = .13;  // upwards, before it runs
constexpr double startSeconds = .12;                 // to reach full speed
constexpr double bounceCells = .11;                  // how far it shoots past its place

}  // namespace

void ReelSpin::created() { column_ = *get<ReelColumn>(node()); }

double ReelSpin::fullSpeed() const { return unitsPerSecond / column_->shape().cell.y; }

void ReelSpin::enter(Phase phase) {
    phase_ = phase;
    sincePhase_ = 0;
}

void ReelSpin::run(std::vector<int> result, double seconds, double delay) {
    strip_ = ReelStrip(column_->shape(), column_->shown(), result);
    next_ = std::move(result);
    landsIn_ = seconds;
    travelled_ = speed_ = 0;
    enter(Phase::starting);
    sincePhase_ = -delay;
    column_->beginMotion(true);
}

void ReelSpin::hurry(double seconds) {
    if (hasLanded() || landsIn_ <= seconds) return;
    landsIn_ = seconds;
    aim(seconds);
}

// The result comes in from outside the window and arrives in time.
void ReelSpin::aim(double seconds) {
    goal_ = strip_.placeResult(travelled_ + std::max(fullSpeed() * seconds, strip_.resultCells() + 2.));
    stopFrom_ = travelled_;
    stopSeconds_ = std::max(seconds, .01);
    speed_ = fullSpeed();
    enter(Phase::stopping);
}

void ReelSpin::accelerate(double seconds) {
    if (sincePhase_ < pullSeconds) {
        const double part = std::max(0., sincePhase_ / pullSeconds);
        travelled_ = -pullCells * std::sin(part * std::numbers::pi / 2);
        return;
    }
    speed_ = std::min(fullSpeed(), speed_ + fullSpeed() * seconds / startSeconds);
    travelled_ += speed_ * seconds;
    if (sincePhase_ >= pullSeconds + startSeconds) aim(landsIn_);
}

void ReelSpin::update(double seconds) {
    if (phase_ == Phase::rest) return;
    sincePhase_ += seconds;
    landsIn_ -= seconds;
    if (phase_ == Phase::starting) {
        accelerate(seconds);
    } else if (phase_ == Phase::stopping) {
        const double part = std::min(1., sincePhase_ / stopSeconds_);
        travelled_ = stopFrom_ + (goal_ - stopFrom_) * part;
        if (part < 1) return;
        phase_ = Phase::bounce;
        sincePhase_ -= stopSeconds_;
        column_->land(next_);
        landed.raise();
    } else {
        const double part = sincePhase_ / bounceSeconds;
        if (part >= 1) {
            phase_ = Phase::rest;
            return column_->show(next_);
        }
        travelled_ = goal_ + bounceCells * std::sin(part * 2 * std::numbers::pi) * (1 - part) * 1.4;
    }
}

// The result comes in sharp, and what stood here leaves so.
bool ReelSpin::isBlurred(int cell) const {
    if (phase_ == Phase::bounce) return false;
    if (phase_ == Phase::stopping && strip_.isResult(cell)) return goal_ - travelled_ > 1.5;
    return speed_ > fullSpeed() * .5;
}

void ReelSpin::draw(Painter& painter) {
    if (phase_ == Phase::rest) return;
    const ReelShape& shape = column_->shape();
    const float top = shape.cell.y * static_cast<float>(shape.rows);
    // A smeared neighbour reaches into the window.
    const int first = static_cast<int>(std::floor(-travelled_)) - 1;
    for (int cell = first; cell <= shape.rows - travelled_; ++cell) {
        const ReelSymbol& symbol = (*shape.symbols)[strip_.symbolAt(cell)];
        const bool blurred = isBlurred(cell);
        const float smear = blurred ? ReelSymbols::blurLength : 0;
        const auto down = static_cast<float>(cell + 1 + travelled_);
        painter.picture(blurred ? symbol.blurred : symbol.sharp,
                        {{0, top - down * shape.cell.y - smear / 2}, {shape.cell.x, shape.cell.y + smear}});
    }
}

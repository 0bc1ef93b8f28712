#include "core/count_up.h"

#include <cmath>

#include "core/common.h"
#include "core/machine_sounds.h"
#include "core/sound_controller.h"
#include "engine/clock.h"

namespace {

// Whoever counts more lets it last longer: a few coins, a handful, a shower.
int coinsFor(double seconds) { return seconds < 1.1 ? 0 : seconds < 1.8 ? 1 : 2; }

}  // namespace

CountUp& CountUp::on(Text& label) {
    if (auto* own = get<CountUp>(label.node())) return *own;
    return on(label, [](double value) { return Common::stringWithChips(value); });
}

CountUp& CountUp::on(Text& label, std::function<std::string(double)> format) {
    Display display = [shown = Weak(label), format = std::move(format)](double value) {
        if (shown) shown->setText(format(value));
    };
    auto* own = get<CountUp>(label.node());
    if (!own) return add<CountUp>(label.node(), std::move(display));
    own->display_ = std::move(display);
    return *own;
}

void CountUp::countTo(double target, double seconds, std::function<void()> done) {
    const bool wasCounting = isCounting(), rises = target > shown_;
    if (wasCounting && target == target_ && !done) return;  // it keeps its pace
    done_ = rises || wasCounting ? std::move(done) : nullptr;
    target_ = target;
    stepsLeft_ = std::max(1, static_cast<int>(std::lround(seconds / stepSeconds)));
    if (!rises || !isActive()) return finish();
    if (wasCounting) return;  // the running one reads the new target
    if (!sound.empty() && SoundController::instance())
        ringing_ = SoundController::instance()->playSound(versionOf(sound, coinsFor(seconds)), true);
    counting_ = start(*this, run());
}

void CountUp::show(double value) {
    done_ = {};
    target_ = value;
    finish();
}

// As many steps as the time since the last frame holds: a slow computer counts for no longer.
Routine CountUp::run() {
    double due = time() + stepSeconds;
    for (co_await wait(stepSeconds); stepsLeft_ > 1; co_await wait(stepSeconds)) {
        for (; stepsLeft_ > 1 && due <= time() + 1e-6; due += stepSeconds)
            shown_ += (target_ - shown_) / stepsLeft_--;
        display_(std::floor(shown_));
    }
    finish();
}

// The listener comes last: it may start a new count or destroy the label.
void CountUp::finish() {
    stop(std::exchange(counting_, {}));
    stop(std::exchange(ringing_, {}), .12);
    shown_ = target_;
    display_(shown_);
    if (const auto done = std::exchange(done_, {})) done();
}

void CountUp::disabled() {
    if (shown_ != target_ || done_) finish();
}

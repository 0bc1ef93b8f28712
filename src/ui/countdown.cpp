#include "ui/countdown.h"

#include "core/common.h"
#include "engine/clock.h"

Countdown& Countdown::on(Text& label) {
    if (auto* own = get<Countdown>(label.node())) return *own;
    auto& countdown = add<Countdown>(label.node());
    countdown.label_ = label;
    return countdown;
}

void Countdown::countTo(double endUtc, std::function<void()> over) {
    endUtc_ = endUtc;
    over_ = std::move(over);
    label_->setText(Common::stringWithTimeLeft(endUtc_, true, true));
    if (isActive()) enabled();
}

void Countdown::enabled() {
    if (!label_ || running_.isRunning()) return;
    running_ = start(*this, run());
}

Routine Countdown::run() {
    for (bool isOver = false; !isOver;) {
        isOver = endUtc_ <= utcNow();
        label_->setText(Common::stringWithTimeLeft(endUtc_, true, true));
        co_await wait(1);
    }
    running_ = {};
    if (const auto over = std::exchange(over_, {})) over();
}

#include "ui/frame_cycle.h"

FrameCycle& FrameCycle::on(Image& image, std::vector<Sprite> frames, double secondsEach) {
    remove(get<FrameCycle>(image.node()));
    auto& cycle = add<FrameCycle>(image.node());
    cycle.image_ = image;
    cycle.frames_ = std::move(frames);
    cycle.secondsEach_ = secondsEach;
    cycle.showFrame(0);
    if (cycle.isActive()) cycle.enabled();
    return cycle;
}

void FrameCycle::showFrame(int index) {
    if (index < 0 || index >= static_cast<int>(frames_.size())) return;
    current_ = static_cast<std::size_t>(index);
    if (image_) image_->setSprite(frames_[current_]);
}

void FrameCycle::enabled() {
    if (frames_.size() > 1 && !turning_.isRunning()) turning_ = start(*this, turn());
}

Routine FrameCycle::turn() {
    for (;;) {
        co_await wait(secondsEach_);
        showFrame(static_cast<int>((current_ + 1) % frames_.size()));
    }
}

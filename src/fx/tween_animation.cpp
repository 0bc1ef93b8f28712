#include "fx/tween_animation.h"

#include <utility>

#include "engine/graphics.h"

namespace Tween {

// At most one pass a frame: steps that take no time would go round for ever.
void TweenAnimation::update(double seconds) {
    elapsed_ += seconds;
    for (std::size_t left = steps_.size(); left > 0 && !hasEnded() && !isGone(); --left) {
        const TweenHolder& step = steps_[animationIndex_];
        if (!std::exchange(hasBegun_, true)) begin(step);
        if (elapsed_ < step.duration) return apply(step, static_cast<float>(elapsed_ / step.duration));
        elapsed_ -= step.duration;
        hasBegun_ = false;
        if (++animationIndex_ == steps_.size() && loop_) animationIndex_ = 0;
        finish(step);
    }
    elapsed_ = 0;
}

void TweenAnimation::begin(const TweenHolder& step) {
    const Node& target = node();
    if (step.animType == TweenStepKind::MOVE_TO) start_ = target.localPosition();
    if (step.animType == TweenStepKind::SCALE_TO) start_ = target.scale();
    if (step.animType == TweenStepKind::ROTATE_TO || step.animType == TweenStepKind::ROTATE_BY)
        start_ = {target.rotation(), 0};
}

void TweenAnimation::apply(const TweenHolder& step, float progress) {
    const float part = eased(step.easeType, progress);
    const Vec2 now = start_ + (step.end - start_) * part;
    if (step.animType == TweenStepKind::MOVE_TO) node().setLocalPosition(now);
    if (step.animType == TweenStepKind::SCALE_TO) node().setScale(now);
    if (step.animType == TweenStepKind::ROTATE_TO) node().setRotation(now.x);
    if (step.animType == TweenStepKind::ROTATE_BY) node().setRotation(start_.x + step.end.x * part);
}

void TweenAnimation::finish(const TweenHolder& step) {
    apply(step, 1);
    auto* image = step.animType == TweenStepKind::FADE_TO ? get<Image>(node()) : nullptr;
    if (image) image->colour.alpha = step.end.x;
    if (step.callback) step.callback();
}

}  // namespace Tween

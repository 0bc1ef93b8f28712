/*
 * Changes a node's world position, world rotation, scale or alpha by a progress that goes from 0
 * to 1. StartWithTarget has to come before the first LerpAction: it lets the base class start,
 * then reads the value that later steps count from. A step whose node, graphic or fader is missing
 * changes nothing.
 */
#include "fx/cc_transform.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "engine/graphics.h"

namespace CC {

namespace {

float limited(float progress) { return std::clamp(progress, 0.f, 1.f); }

// The part of a change that is done; at the end exactly the end.
template <class Value>
Value between(Value start, Value end, float progress) {
    // Progress outside 0 to 1 is cut off. The end is returned as it is, since start + (end -
    // start) can miss it by a rounding error.
    const float part = limited(progress);
    return part == 1 ? end : start + (end - start) * part;
}

}  // namespace

void MoveTo::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = target.worldPosition();
}
void MoveTo::LerpAction(float progress) {
    if (target()) target()->setWorldPosition(between(start_, end_, progress));
}

void MoveBy::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = previous_ = target.worldPosition();
}
void MoveBy::LerpAction(float progress) {
    if (!target()) return;
    // What others moved the node since the last step is added to the start. With a way of 100, the
    // node stands at 50 at half time; pushed to 70, its start becomes 20, and at progress .6 it
    // goes to 80.
    start_ += target()->worldPosition() - previous_;
    target()->setWorldPosition(start_ + way_ * progress);
    previous_ = target()->worldPosition();
}

void JumpBy::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = previous_ = target.worldPosition();
}
void JumpBy::LerpAction(float progress) {
    if (!target()) return;
    // How far the present jump has got, from 0 to 1. With 2 jumps, progress .25 gives .5, the top:
    // 4 * height * .5 * .5 is the full height. Progress 1 gives 0, back on the ground.
    const float hop = std::fmod(static_cast<float>(jumps_) * progress, 1.f);
    start_ += target()->worldPosition() - previous_;
    target()->setWorldPosition(start_ + way_ * progress + Vec2{0, 4 * height_ * hop * (1 - hop)});
    previous_ = target()->worldPosition();
}

void JumpTo::StartWithTarget(Node& target) {
    JumpBy::StartWithTarget(target);
    // The way handed to JumpBy was a place, not a distance. It can be worked out once the base has
    // read start_, so that call comes first.
    way_ = end_ - start_;
}

void RotateTo::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = target.worldRotation();
    // Brings the turn into -180 to 180: from 350 to 10 the difference is -340, which becomes 20.
    way_ = std::remainder(end_ - start_, 360.f);
}
void RotateTo::LerpAction(float progress) {
    if (target()) target()->setWorldRotation(start_ + way_ * limited(progress));
}

void RotateBy::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = target.worldRotation();
}
void RotateBy::LerpAction(float progress) {
    if (target()) target()->setWorldRotation(start_ + way_ * limited(progress));
}

void ScaleTo::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    start_ = target.scale();
}
void ScaleTo::LerpAction(float progress) {
    if (target()) target()->setScale(between(start_, end_, progress));
}

void UIFadeTo::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    graphic_ = get<Graphic>(target);
    fader_ = graphic_ ? nullptr : get<GroupFader>(target);
    if (!graphic_ && !fader_) log(LogLevel::error, "nothing to fade on " + target.name());
    // A given start wins over what the node shows, and it is set at once, before the first step.
    start_ = from_ ? *from_ : graphic_ ? graphic_->renderAlpha : fader_ ? fader_->alpha : 1;
    setAlpha(start_);
}
void UIFadeTo::LerpAction(float progress) { setAlpha(between(start_, to_, progress)); }
void UIFadeTo::setAlpha(float alpha) {
    if (graphic_) graphic_->renderAlpha = alpha;
    if (fader_) fader_->alpha = alpha;
}

ActionPtr UIFadeIn::Reverse() const { return UIFadeOut(duration_); }

void UImageFadeTo::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    image_ = get<Image>(target);
    if (image_) start_ = image_->colour.alpha;
}
void UImageFadeTo::LerpAction(float progress) {
    if (image_) image_->colour.alpha = between(start_, end_, progress);
}

}  // namespace CC

/*
 * Passes start, resume and stop on from an ease to its inner action, and builds the reversed and
 * cloned Bezier eases.
 */
#include "fx/cc_ease.h"

namespace CC {

ActionEase::ActionEase(ActionPtr inner) : inner_(std::move(inner)) {
    // Throws when the inner action is none or takes no time.
    duration_ = asInterval(inner_)->GetDuration();
}

void ActionEase::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    inner_->StartWithTarget(target);
}

void ActionEase::Resume(Node& target) {
    // The base's start, not the ease's own: that would start the inner action afresh, and what has
    // acted would act again.
    ActionInterval::StartWithTarget(target);
    inner_->Resume(target);
}

void ActionEase::Stop() {
    inner_->Stop();
    ActionInterval::Stop();
}

void EaseBezierAction::SetBezierParamer(float p0, float p1, float p2, float p3) {
    p0_ = p0, p1_ = p1, p2_ = p2, p3_ = p3;
}

// The same way with the curve turned round.
ActionPtr EaseBezierAction::Reverse() const {
    EaseBezierAction reversed(getInnerAction()->Clone());
    reversed.SetBezierParamer(p3_, p2_, p1_, p0_);
    return reversed;
}

ActionPtr EaseBezierAction::Clone() const {
    EaseBezierAction copy(getInnerAction()->Clone());
    // The constructor takes no control values; without this the copy would stand still.
    copy.SetBezierParamer(p0_, p1_, p2_, p3_);
    return copy;
}

float EaseBezierAction::curve(float progress) const {
    return tweenfunc::bezieratFunction(p0_, p1_, p2_, p3_, progress);
}

}  // namespace CC

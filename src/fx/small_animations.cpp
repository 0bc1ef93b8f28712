#include "fx/small_animations.h"

void SlotAnimation::started() {
    animateObject_ = node().child(0);
    onMessage<TriggerSlotAnimation>(
        *this, [this](const TriggerSlotAnimation& cell) { PlayAnimation(cell.reelIndex, cell.rowIndex); });
}

void SlotAnimation::PlayAnimation(int reel, int row) {
    if (reel == reelIndex && row == rowIndex && animateObject_)
        punchScale(*animateObject_, {.2f, .2f}, 1.5, 3, 1);
}

void RotateObject::update(double seconds) {
    node().setRotation(node().rotation() + rotationSpeed * static_cast<float>(seconds));
}

void CustomAnimation::PlayAnimation() {
    if (animationType != AnimationType::ZoomIn) return;
    tweenScale(node(), {1, 1}, {.seconds = playTime, .ease = easeType, .delay = delayTime});
}

void CustomAnimation::started() {
    if (!isPlayOnEnable) PlayAnimation();
}
void CustomAnimation::enabled() {
    if (isPlayOnEnable) PlayAnimation();
}
void CustomAnimation::disabled() {
    if (setScaleOnDisable) node().setScale(disableScale);
}

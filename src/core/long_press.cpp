#include "core/long_press.h"

#include "engine/clock.h"

Button* LongPressEventTrigger::button() const { return get<Button>(node()); }

void LongPressEventTrigger::pointerDown(const Pointer&) {
    if (const Button* own = button(); own && !own->isInteractable()) return;
    timePressStarted_ = time();
    isPointerDown_ = true;
    longPressTriggered_ = false;
}

void LongPressEventTrigger::update(double) {
    if (!isPointerDown_) return;
    if (const Button* own = button(); own && !own->isInteractable()) {
        isPointerDown_ = false;
        return;
    }
    if (longPressTriggered_ || time() - timePressStarted_ <= durationThreshold) return;
    longPressTriggered_ = true;
    onLongPress.raise();
}

void LongPressEventTrigger::release() {
    const bool clicks = isPointerDown_ && !longPressTriggered_;
    isPointerDown_ = false;
    if (clicks) onClick.raise();
}

void LongPressEventTrigger::TriggerClickEvent() {
    if (isPointerDown_ && !longPressTriggered_) onClick.raise();
}

void LongPressEventTrigger::pointerUp(const Pointer&) { release(); }
void LongPressEventTrigger::pointerExit() { release(); }
void LongPressEventTrigger::pointerCancel() { isPointerDown_ = false; }

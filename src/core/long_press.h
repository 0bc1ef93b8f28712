#pragma once
// Turns a press into a click or, while the finger is still down, into one long press: the spin buttons have
// it. A press that slides off early still clicks. It rests while its button is not interactable.
#include "engine/component.h"
#include "engine/event.h"
#include "engine/names.h"
#include "engine/widgets.h"

class LongPressEventTrigger : public Component, public PointerHandler {
public:
    float durationThreshold = 1;
    Event<> onLongPress, onClick;

    void TriggerClickEvent();

    void pointerDown(const Pointer& pointer) override;
    void pointerUp(const Pointer& pointer) override;
    void pointerExit() override;
    void pointerCancel() override;

protected:
    void update(double seconds) override;
    void disabled() override { isPointerDown_ = false; }

private:
    Button* button() const;
    void release();
    bool isPointerDown_ = false, longPressTriggered_ = false;
    double timePressStarted_ = 0;
};

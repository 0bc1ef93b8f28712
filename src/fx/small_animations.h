#pragma once
// Small movements that templates give to their nodes.
#include "engine/event.h"
#include "engine/names.h"
#include "engine/tween.h"

// A cell of the reels: its picture jumps up when a winning line names the cell.
class SlotAnimation : public Component {
public:
    struct TriggerSlotAnimation {  // published on the bus
        int reelIndex = 0, rowIndex = 0;
    };
    int reelIndex = 0, rowIndex = 0;
    void PlayAnimation(int reel, int row);

protected:
    void started() override;

private:
    Weak<Node> animateObject_;  // the first child
};

class RotateObject : public Component {
public:
    float rotationSpeed = 30;  // degrees per second
protected:
    void update(double seconds) override;
};

// Zooms its node in when it starts, or whenever it is switched on.
class CustomAnimation : public Component {
public:
    enum class AnimationType { None, ZoomIn, ZoomOut } animationType = AnimationType::None;
    float playTime = 1, delayTime = 0;
    Ease easeType = Ease::linear;
    bool isPlayOnEnable = false, setScaleOnDisable = false;
    Vec2 disableScale;
    void PlayAnimation();

protected:
    void started() override;
    void enabled() override;
    void disabled() override;
};

#pragma once
// The lobby's bottom bar: the bonus wheel with its countdown or its collect button, and the way to the
// panels.
#include <string>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"
#include "scenes/lobby_touches.h"

class BottomHudHandler : public Component {
public:
    Weak<Button> collectBonusButton, buySuperSpinButton, inviteFriendsButton;
    Weak<Text> bonusWheelTimerLabel, bonusWheelText, inboxBadge;
    Weak<Image> bonusWheelProgressBar, bonusWheelIcon;
    Weak<Node> wheelGlow;
    Weak<Rocking> wheelRocking;

    void showCollectBonusButton() { showWheelReady(true); }
    void hideCollectBonusButton() { showWheelReady(false); }
    void setWheelProgress(float fill);
    void setTimerText(std::string text) { bonusWheelTimerLabel->setText(std::move(text)); }
    void updateInboxBadge(int count);  // hidden at none

protected:
    void started() override;

private:
    void showWheelReady(bool ready);
};

// The collect button runs through four colours, one after the other, whenever it is shown.
class ColourCycle : public Component {
public:
    Weak<Image> image;

protected:
    void enabled() override { start(*this, SmoothColorChange(.7)); }  // hiding the button ends it

private:
    Routine SmoothColorChange(double duration);
};

BottomHudHandler& buildBottomBar(Node& root);

#pragma once
// The lobby's bottom bar: the bonus wheel with its countdown or its collect button, and the way to the
// panels.
#include <string>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

class BottomHudHandler : public Component {
public:
    Weak<Button> collectBonusButton, buySuperSpinButton, inviteFriendsButton;
    Weak<Text> bonusWheelTimerLabel, bonusWheelText;
    Weak<Image> bonusWheelProgressBar, bonusWheelIcon;

    void showCollectBonusButton() { showWheelReady(true); }
    void hideCollectBonusButton() { showWheelReady(false); }
    void setWheelProgress(float fill) { bonusWheelProgressBar->fill = fill; }
    void setTimerText(std::string text) { bonusWheelTimerLabel->setText(std::move(text)); }

protected:
    void started() override;

private:
    void showWheelReady(bool ready);
};

BottomHudHandler& buildBottomBar(Node& root);

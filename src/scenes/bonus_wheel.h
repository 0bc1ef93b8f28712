#pragma once
// The bonus wheel: 24 wedges, a regular spin every four hours, super spins earned or bought. The prize is
// drawn first and credited the moment it is shown; a wheel closed before that gives nothing and takes
// nothing.
#include <array>
#include <vector>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "net/iap_manager.h"

class BonusWheel : public BasePopup {
public:
    static constexpr int wedges = 24, MAX_LIGHTS = 30, TOTAL_LIGHTS = 52;
    std::array<Weak<Text>, wedges> wedgeText;
    Weak<Node> wedgeHolder, normalWheelHolder, superWheelHolder, spinItIcon, pointer;
    std::vector<Weak<Image>> lightImages;
    std::vector<Sprite> lights;  // dark, half, bright
    Weak<Button> actionButtonRegularSpin, actionButtonSuperSpin, actionButtonBuySpin;
    Weak<Image> progressBar;
    Weak<Text> title, youWonText;
    Weak<Node> counter;  // the way to the next super wheel

    void sceneWithSuperSpinUpsell(bool superSpinUpsell);

protected:
    void destroyed() override;

private:
    void showOnly(const Weak<Button>& button);
    void showWedges();
    void onSpinClick();
    void OnSpinStart();
    void showProgress();
    Routine turn();
    void turnTo(float degrees, float speed);
    void showWonWedge();
    void award();
    Routine runLights();
    void showRegularLights(int step);
    void showSuperLights(int step);
    void onBuySpinClick();
    void onSuperSpinBought();

    bool superSpinUpsell_ = false, superSpin_ = false, spinning_ = false, awarded_ = false;
    int chosenWedgeIndex_ = 0;
    double chosenWedgeAmount_ = 0;
};

void registerBonusWheel();

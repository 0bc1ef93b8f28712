#pragma once
// The bonus wheel: 24 wedges, a regular spin every four hours, super spins earned or bought. A spin draws its
// prize first: from then on it is used, and the prize is the player's, however the wheel or the game ends.
#include <array>
#include <vector>

#include "dialogs/base_popup.h"
#include "engine/audio.h"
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
    void useSpin();
    void showProgress();
    Routine turn();
    void turnTo(float degrees, float speed);
    void showWonWedge();
    void showPrize();
    void credit();
    Routine runLights();
    void showRegularLights(int step);
    void showSuperLights(int step);
    void onBuySpinClick();
    void onSuperSpinBought();

    bool superSpinUpsell_ = false, superSpin_ = false, spinning_ = false, credited_ = false;
    int chosenWedgeIndex_ = 0;
    double chosenWedgeAmount_ = 0;
    engine::Voice rattle_;
};

void registerBonusWheel();

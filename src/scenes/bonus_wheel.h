#pragma once
// The bonus wheel: 24 wedges, a regular spin every four hours, super spins earned or bought. A spin draws its
// prize first: from then on it is used, and the prize is the player's, however the wheel or the game ends.
#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "net/iap_manager.h"
#include "ui/prize_wheel.h"

class BonusWheel : public BasePopup {
public:
    Weak<PrizeWheel> wheel;
    Weak<Node> spinItIcon;
    Weak<Button> actionButtonRegularSpin, actionButtonSuperSpin, actionButtonBuySpin;
    Weak<Image> progressBar;
    Weak<Text> title, youWonText;
    Weak<Node> counter;  // the way to the next super wheel

    void sceneWithSuperSpinUpsell(bool superSpinUpsell);
    static float wayToSuperWheel();  // how much of it the player has come

protected:
    void destroyed() override;

private:
    void showOnly(const Weak<Button>& button);
    void showWedges();
    void onSpinClick();
    void OnSpinStart();
    Routine spinIfLeft();
    bool isSuperSpinLeft() const;
    void spin();
    void useSpin();
    void useDueSpin();
    void showProgress();
    Routine turn();
    void showPrize();
    void credit();
    void onBuySpinClick();
    void onSuperSpinBought();

    bool superSpinUpsell_ = false, superSpin_ = false, spinning_ = false, credited_ = false;
    bool isPaidByEvent_ = false;  // one that ran when the wheel opened, and was due
    int chosenWedgeIndex_ = 0;
    double chosenWedgeAmount_ = 0;
};

void registerBonusWheel();

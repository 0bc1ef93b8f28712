// The spin flow's buttons.
#include "core/common.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/periodic_bonus.h"
#include "data/player_identity.h"
#include "data/player_wallet.h"
#include "machines/parts/machine_controls.h"
#include "net/reporting.h"
#include "ui/free_spin_arrow.h"

namespace {

// Over the spin button, right beside the reels or below them: where it can be larger.
class StaysOffReels : public Component {
public:
    explicit StaysOffReels(const MachineControls& screen) : screen_(screen) {}

protected:
    void created() override { fit(); }
    void lateUpdate(double) override { fit(); }

private:
    void fit() {
        constexpr float width = 92, height = 139;  // with its badge
        constexpr float border = 20;               // of the frame, which it may cover
        constexpr float gaps = 28;                 // on both sides; what is left is for who stands there
        const Node &button = *node().parent(), &root = node().root();
        const Box reels = placeOfReels(screen_);
        if (reels == reels_ && root.size() == window_) return;
        reels_ = reels;
        window_ = root.size();
        const Vec2 middle = middleOf(button, root);
        const float edge = window_.x / 2, beside = edge - reels.corner.x - reels.size.x,
                    below = reels.corner.y + border - middle.y - button.size().y / 2;
        const float besideScale = std::min(1.f, beside / width), belowScale = std::min(1.f, below / height);
        const float next = edge - beside + std::min(beside, width + gaps) / 2 - middle.x;
        const float x = besideScale >= belowScale ? std::max(next, (width - button.size().x) / 2) : 0;
        node().setPlace(fixed(node().size(), {x, 0}, {.5f, 1}, {.5f, 0}));
        node().setScale(std::max(besideScale, belowScale));
    }
    const MachineControls& screen_;
    Box reels_;  // as it stands now
    Vec2 window_;
};

// For as long as there are any.
void showTokens(MachineControls& screen) {
    Node& arrow = FreeSpinTokenIndicatorArrow::createInstance(screen.spin.button->node()).node();
    add<StaysOffReels>(arrow, screen);
    screen.tokens = arrow;
}

}  // namespace

void SpinFlow::useButtons(std::vector<Weak<Button>> buttons, std::vector<Weak<Button>> betButtons) {
    buttons_ = std::move(buttons);
    betButtons_ = std::move(betButtons);
    controls().spin.press->onClick.subscribe(*this, [this] { onSpinClick(); });
    controls().spin.press->onLongPress.subscribe(*this, [this] { onAutoSpinClick(); });
    controls().reels->tapped.subscribe(*this, [this] { onReelsTapped(); });
    controls().reels->spinningChanged.subscribe(*this, [this] { updateButtons(); });
    GameHandler::OnMaxBetClick().subscribe(*this, [this] { updateButtons(); });
    PlayerWallet::FreeSpinTokensChanged.subscribe(*this, [this](int, int before) {
        if (!spin_ && before == 0) chooseOpeningBet();  // they are played at their own
        if (before == 0 && account.holdsTokens()) showTokens(controls());
        updateButtons();
    });
    if (account.holdsTokens()) showTokens(controls());
    PeriodicBonusManager::chipsWalletUpdated.subscribe(*this, [this] { controls().topHud->showWallet(2); });
    GameHandler::OnBetChoose().subscribe(
        *this, [this](int jackpot, int index, double bet) { changeBetValues(jackpot, index, bet); });
    bindBackKey([this] {
        if (!closePanel()) OnBackButtonPressed();
    });
}

// ---- What they do

void SpinFlow::onSpinClick() {
    if (!controls().spin.button->isInteractable()) return;
    const bool stops = isAutoSpinning_ || controls().reels->isSpinning();
    enableOrDisableAutoSpin(false);
    stops ? controls().reels->hurry() : SpinReels();
}

void SpinFlow::onAutoSpinClick() {
    if (!controls().spin.button->isInteractable()) return;
    if (isAutoSpinning_ || controls().reels->isSpinning()) return onSpinClick();
    enableOrDisableAutoSpin(true);
    SpinReels();
}

void SpinFlow::SpinReels() { spin_ ? cutShow() : startPaidSpin(); }

// The outcome and the payout stay: they only come earlier. A cascade shows wins before it is paid.
void SpinFlow::onReelsTapped() {
    spin_ && !spin_->isCredited && !show.isOn() ? controls().reels->hurry() : cutShow();
}

// Of every spin, free ones included.
void SpinFlow::reportSpin() const {
    AnalyticsLogger::logEventProperties("OnSpinClick",
                                        {{"facebookPlayerID", AnalyticsLogger::playerId()},
                                         {"slotMachineID", std::to_string(visit.slotMachineIndex)},
                                         {"environment", Common::buildTypeName()}});
}

void SpinFlow::startPaidSpin() {
    playSoundEffect(isAutoSpinning_ ? "Sounds/Autospin_Button" : "Sounds/Spin_Button");
    reportSpin();
    if (refusesSpin()) return endPlay();
    if (canSpin()) return startSpin([this] { return drawSpin(); });
    setActive(*controls().lowChips, true);
    popIn(*controls().lowChips);
    endPlay();
}

void SpinFlow::endPlay() {
    enableOrDisableAutoSpin(false);
    disableEnableHudButtons(false);
}

void SpinFlow::OnBackButtonPressed() {
    if (!areButtonsOn_) return;
    playSoundEffect("Sounds/generic_button");
    leaveMachine(visitKey());
}

bool SpinFlow::closePanel() {
    for (const auto& panel : panels()) {
        if (!panel || !panel->isActive()) continue;
        hideWindow(*panel);
        return true;
    }
    return false;
}

// ---- Which of them are on

void SpinFlow::enableOrDisableAutoSpin(bool on) {
    if (isAutoSpinning_ == on) return;
    isAutoSpinning_ = on;
    updateButtons();
}

void SpinFlow::disableEnableHudButtons(bool shouldDisable) {
    areButtonsOn_ = !shouldDisable;
    show.end();  // one that an error broke off
    updateButtons();
}

void SpinFlow::updateButtons() {
    const MachineControls& screen = controls();
    const bool mayBet = areButtonsOn_ && mayChangeBet(), canStop = screen.reels->isSpinning();
    screen.spin.show(isAutoSpinning_ ? SpinButton::Face::stopAutoSpin
                     : canStop       ? SpinButton::Face::stop
                                     : SpinButton::Face::spin);
    screen.spin.button->setInteractable(areButtonsOn_ || isAutoSpinning_ || canStop || show.isOn());
    screen.maxBet->setInteractable(mayBet && !PlayerIdentity::instance().maxBetDisabled());
    screen.topHud->enableButtons(areButtonsOn_);
    if (screen.back) screen.back->setInteractable(areButtonsOn_);
    for (const auto& button : buttons_)
        if (button) button->setInteractable(areButtonsOn_);
    for (const auto& button : betButtons_) button->setInteractable(mayBet);
}

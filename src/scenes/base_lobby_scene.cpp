/*
 * Runs the lobby: opens panels and machines, shows the time to the next bonus and collects
 * jackpots while no machine is open. Panels and machine launches first ask isOpening, so a further
 * tap does nothing while something is open or on its way. setBonusWheelValues chooses between the
 * collect button and the countdown, a routine that brings the button back once the bonus is due.
 * Machine taps and the wheel wait for an internet check before they go on.
 */
#include "scenes/base_lobby_scene.h"

#include <fmt/format.h>

#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_configuration.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "data/player_inbox.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/load_machine.h"
#include "engine/clock.h"
#include "machines/parts/machine_jackpot.h"
#include "machines/parts/mega_jackpot.h"
#include "net/reporting.h"
#include "scenes/bonus_claims.h"
#include "scenes/bonus_wheel.h"
#include "scenes/bottom_hud.h"
#include "scenes/buy_chips_popup.h"
#include "scenes/collections_panel.h"
#include "scenes/game_manager.h"

namespace {

constexpr double longWaitHours = 4;  // only longer waits are reported

}  // namespace

void BaseLobbyScene::created() { Single::created(); }

void BaseLobbyScene::started() {
    DialogBoxQueue::instance().setParentLayer(*UIPanel);
    setBonusWheelValues();
    // The event tells only of later changes, so what the inbox already holds is counted once here.
    gotInboxItems();
    PlayerInbox::gotInboxItems.subscribe(*this, [this] { gotInboxItems(); });
    if (GameConfiguration::debugFeaturesEnabled()) addMachineField();
    consumeLaunchParameters();
    start(*this, collectLostJackpots());
}

// What was won, and got no answer: whoever has nothing left to bet would never hear of it. After a visit the
// answers to its last spins may still come.
Routine BaseLobbyScene::collectLostJackpots() {
    constexpr double pauseSeconds = 15;
    // The pause sits in the loop's step, which `continue` also passes through, so every round is
    // followed by it. The first round runs at once.
    for (bool wasPlaying = false;; co_await wait(pauseSeconds)) {
        const bool isPlaying = findFirst<MachineScreen>();
        // The exchange stands first so that `wasPlaying` is updated in every round. The first
        // round after a visit still finds it true and is skipped, which gives late answers another
        // 15 seconds.
        if (std::exchange(wasPlaying, isPlaying) || isPlaying) continue;
        collectMachineJackpots();
        collectTierJackpots();
    }
}

void BaseLobbyScene::addMachineField() {
    Node& field = instantiate("Prefabs/DebugLoadMachine", UIPanel.get());
    // Goes the same way as a tap on a machine, with the internet check and the lock.
    get<LoadMachine>(field)->callback = [this](int slotMachineIndex) {
        onSlotMachineClick(slotMachineIndex);
    };
}

void BaseLobbyScene::gotInboxItems() {
    const Json& items = PlayerInbox::instance().inboxItems();
    // Anything but an array counts as an empty inbox.
    bottomHUDHandler->updateInboxBadge(items.is_array() ? static_cast<int>(items.size()) : 0);
}

void BaseLobbyScene::onSlotMachineClick(int slotMachineIndex) {
    GameManager::instance()->checkInternet([self = Weak(*this), slotMachineIndex] {
        // The lobby may be gone when the check answers, hence the weak reference.
        if (self) self->playSlotMachineWithIndex(slotMachineIndex);
    });
}

void BaseLobbyScene::playSlotMachineWithIndex(int slotMachineIndex) {
    const bool isLocked = PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex);
    if (!isLocked) return gotoSlotMachine(slotMachineIndex);
    // A locked machine leads to the chip store only while a purchase event can unlock it;
    // otherwise the tap does nothing.
    if (LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(slotMachineIndex)) {
        GameManager::instance()->ShowBuyChipsPopup();
    }
}

void BaseLobbyScene::gotoSlotMachine(int slotMachineIndex) {
    if (!isOpening()) machineLaunch->open(slotMachineIndex);
}

bool BaseLobbyScene::isOpening() const {
    // `panel_` is weak and empties itself when the panel is destroyed, so closing a panel needs no
    // call back to the lobby.
    return panel_ || machineLaunch->isOpening() || findFirst<BuyChipsPopup>();
}

bool BaseLobbyScene::isWheelReady() const {
    return PlayerClock::instance().isBonusDue() || PlayerCounters::instance().bonusWheelSuperSpins() != 0;
}

void BaseLobbyScene::setBonusWheelValues() {
    bottomHUDHandler->setWheelProgress(BonusWheel::wayToSuperWheel());
    isWheelReady() ? bottomHUDHandler->showCollectBonusButton() : startBonusWheelCountdown();
    bonusWheelChanged.raise();
}

void BaseLobbyScene::startBonusWheelCountdown() {
    bottomHUDHandler->hideCollectBonusButton();
    showTimeLeft(PlayerClock::instance().timeOfNextBonus() - utcNow());
    // This can be reached again while the countdown runs, for instance after a wheel award. A
    // second routine would do the same work twice.
    if (!countdown_.isRunning()) countdown_ = start(*this, updateBonusWheelCountdown());
}

void BaseLobbyScene::showTimeLeft(double seconds) {
    // A bonus that is overdue shows as 00:00:00, and whole days are left out. 3725 seconds give
    // 01:02:05.
    const auto left = static_cast<long>(std::max(seconds, 0.)) % 86400;
    bottomHUDHandler->setTimerText(fmt::format("{:02}:{:02}:{:02}", left / 3600, left / 60 % 60, left % 60));
}

Routine BaseLobbyScene::updateBonusWheelCountdown() {
    while (true) {
        // Waits first, as the starting method has just shown the time.
        co_await wait(1);
        if (PlayerClock::instance().isBonusDue()) break;
        const double left = PlayerClock::instance().timeOfNextBonus() - utcNow();
        showTimeLeft(left);
        if (left < (longWaitHours + 1) * 3600) continue;
        AnalyticsLogger::logEventProperties("BonusTime", {{"TimeValue", timeSpanText(left)},
                                                          {"environment", Common::buildTypeName()},
                                                          {"facebookPlayerID", AnalyticsLogger::playerId()}});
    }
    bottomHUDHandler->showCollectBonusButton();
}

void BaseLobbyScene::OpenBonusWheel(bool isUpsell) {
    if (auto* sounds = SoundController::instance()) sounds->PlaySoundByLable("button");
    GameManager::instance()->checkInternet([self = Weak(*this), isUpsell] {
        // openPanel asks isOpening only now, after the check, so whatever was opened in the
        // meantime keeps the wheel closed. It then returns null, as does a lobby that is gone.
        Node* wheel = self ? self->openPanel(self->BonusWheelCanvas) : nullptr;
        if (wheel) getBelow<BonusWheel>(*wheel)->sceneWithSuperSpinUpsell(isUpsell);
    });
}

void BaseLobbyScene::OpenCollectionsDialog(int slotMachineIndex) {
    Node* panel = openPanel(CollectionsCanvasPF);
    if (panel) getBelow<CollectionsScript>(*panel)->slotMachineIndex = slotMachineIndex;
}

Node* BaseLobbyScene::openPanel(const Template& panel) {
    if (isOpening()) return nullptr;
    // From here on isOpening is true until this node is destroyed.
    panel_ = instantiate(panel);
    return panel_.get();
}

// What a machine tells beside its wins, one thing at a time, each until it is closed.
#include "core/game_controller.h"
#include "data/game_machines.h"
#include "data/game_settings.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/simple_dialogs.h"
#include "engine/display.h"
#include "machines/parts/spin_flow.h"
#include "scenes/base_lobby_scene.h"
#include "ui/periodic_bonus_popup.h"

// Whatever stands before the machine, it takes the taps that are meant for the spin button. A dialog of the
// queue may only be about to open.
bool SpinFlow::isCovered() {
    if (DialogBoxQueue::instance().dialogBoxVisible()) return true;
    const Node& button = controls().spin.button->node();
    const Node* hit = hitTest(toScreen(button)({}));
    const bool isHit = hit != nullptr;
    while (hit && hit != &button) hit = hit->parent();
    return isHit && !hit;
}

Routine SpinFlow::dialogsClosed() {
    while (isCovered()) co_await nextFrame();
}

Routine SpinFlow::tell(std::string what, std::function<void()> show) {
    co_await dialogsClosed();
    guarded(what, show);
    co_await dialogsClosed();
}

// The entrance has more to offer than a spin that has ended.
Routine SpinFlow::tellNews() {
    co_await tell("machine that has opened", [this] { tellOfNewMachine(); });
    if (!GameSettings::instance().periodicBonusFrameworkEnabled()) co_return;
    co_await tell("timed bonuses", isNew_ ? &PeriodicBonusPopup::displayInstanceOnMachineEnter
                                          : &PeriodicBonusPopup::displayInstanceOnSpinComplete);
    isNew_ = false;
}

// Whoever leaves before that is told on the next machine. One that the operators have locked is passed over.
void SpinFlow::tellOfNewMachine() {
    const int opened = std::exchange(PlayerProgress::instance().unlockedSlotMachineIndex, -1);
    const bool isClassic = !GameMachines::instance().isGen2SlotMachine(opened);
    if (opened < 0 || GameController::IsMachineLockedByRemoteConfig(opened, isClassic)) return;
    const auto play = [flow = Weak(*this)](int slotMachineIndex) {
        if (flow) flow->playInstead(slotMachineIndex);
    };
    DialogBoxQueue::instance().showOrQueueDialogBox(
        NewSlotMachineDialogBox::dialogBoxWithDelegate({}, play, opened));
}

void SpinFlow::playInstead(int slotMachineIndex) {
    leaveMachine(visitKey());
    if (auto* lobby = BaseLobbyScene::instance()) lobby->onSlotMachineClick(slotMachineIndex);
}

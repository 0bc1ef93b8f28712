#include "machines/classic/jackpot_machine.h"

#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_machines.h"
#include "data/game_settings.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/forced_outcomes.h"
#include "dialogs/simple_dialogs.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "machines/classic/forced_reels.h"
#include "machines/parts/machine_controls.h"

void JackpotMachineScript::setUp() {
    SpinningMachineScript::setUp();
    Node& frame = screen.frame->node();
    framePlace(screen).y = -23;  // down to the bar: the badge may hang over the pot
    screen.title->node().setPlace(fixed({500, 96}, {-262, -2}, {.5f, 1}));  // beside the pot
    board->build(
        frame, *screen.win,
        GameMachines::instance().progressiveJackpotKeyForSlotMachine(visit.slotMachineIndex).value_or(""));
    start(*this, tellWhenOffline());
}

// ---- The pot

// In the same write as the charge: whatever ends the game now, the jackpot stays won.
void JackpotMachineScript::book() {
    SpinningMachineScript::book();
    if (spin().result.jackpot) oweMachineJackpot(visit.slotMachineIndex);
}

void JackpotMachineScript::reportBet() {
    pot_.report(visit.slotMachineIndex, [machine = Weak(*this)](const JackpotWin& win) {
        if (machine) machine->takeJackpot(win);
        return bool(machine);
    });
}

// Once for each time that the network is gone.
Routine JackpotMachineScript::tellWhenOffline() {
    for (bool isTold = false;; co_await wait(networkCheckSeconds)) {
        const bool isOffline = !networkAttached();
        if (isOffline && !isTold)
            DialogBoxQueue::instance().showOrQueueDialogBox(GenericDialogBox::dialogBoxWithTitle(
                "Oops! This feature requires an internet connection.",
                "For optimal performance, a WIFI connection is recommended.", {}));
        isTold = isOffline;
    }
}

// ---- One spin

Routine JackpotMachineScript::showWins() {
    for (int line = 0; spin().result.jackpot && line < spin().bet.payLines; ++line) {
        if (signsOn(line, classicReels - 1) < classicReels) continue;
        CellSet cells;
        for (int reel = 0; reel < classicReels; ++reel) cells.add(reel, payLine(line)[reel]);
        playSoundEffect("Sounds/jackpot_win");
        drawLine(line, cells);
        co_await wait(jackpotLineSeconds);
        clearWins();
        break;
    }
    co_await SpinningMachineScript::showWins();
}

// ---- For those who test the game

void JackpotMachineScript::onDebugButtonClicked() {
    if (!GameConfiguration::debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    const auto play = [machine = Weak(*this)](const ForcedReels& reels) {
        const Window window = windowOf(reels);
        if (machine) machine->startSpin(&window);
    };
    DialogBoxQueue::instance().pushDialogBox(
        ForceSpinOutcomeDialogBox::dialogBoxWithSlotMachineIndex(visit.slotMachineIndex, play));
}

void registerJackpotMachine() {
    registerTemplate("JackpotMachine", [](Node& root, const Json& parameters) {
        auto& machine = add<JackpotMachineScript>(root);
        buildClassicScreen(root, machine, parameters);
        machine.board =
            add<JackpotBoard>(Node::create("JackpotBoard", machine.screen.effects.get(), filling()));
    });
}

#include "machines/classic/promotion.h"

#include "data/game_machines.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/simple_dialogs.h"
#include "machines/parts/spin_flow.h"

bool tellPromotionEnd(SpinFlow& machine) {
    const int index = machine.visit.slotMachineIndex;
    if (!PlayerProgress::instance().isSlotMachineLocked(index)) return false;
    const int level = GameMachines::instance().requiredPlayerLevelForSlotMachine(index);
    const auto leave = [machine = Weak(machine)] {
        PlayerState::instance().save();
        PlayerState::instance().sync();
        if (machine) machine->OnBackButtonPressed();
    };
    DialogBoxQueue::instance().showOrQueueDialogBox(GenericDialogBox::dialogBoxWithTitle(
        "Machine promotion has expired!",
        "Sorry, the promotion for this Slot Machine has expired, and it is now locked until level " +
            std::to_string(level),
        leave));
    return true;
}

#pragma once
// For those who test the classic machines: each button gives a grid of symbols that the next spin ends with.
#include <vector>

#include "dialogs/built_dialog.h"

using ForcedReels = std::vector<std::vector<int>>;  // five reels, the upper row first

struct ForceSpinOutcomeDialogBox {
    static std::shared_ptr<DialogBox> dialogBoxWithSlotMachineIndex(
        int slotMachineIndex, std::function<void(const ForcedReels&)> callback);
};

struct ForceTumbleOutcomeDialogBox {
    using OnOutcome = std::function<void(const ForcedReels&, bool bogaTumbles)>;
    static std::shared_ptr<DialogBox> dialogBoxWithSlotMachineIndex(int slotMachineIndex, OnOutcome callback);
};

#pragma once
// The machines' collections, one at a time: what the next level gives, and the items that it takes. A full
// set can be redeemed; missing items are bought, or asked of friends, where somebody around the game offers
// that.
#include "dialogs/built_dialog.h"

struct CollectionsDialogBox {
    static std::shared_ptr<DialogBox> dialogBoxWithSlotMachineIndex(int slotMachineIndex,
                                                                    DialogBox::OnClose onClose);
};

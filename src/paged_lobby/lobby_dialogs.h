#pragma once
// The small dialogs of the paged lobby. Each function makes one; the queue shows it.
#include "dialogs/simple_dialogs.h"

// Something takes its time. Its owner closes it.
struct BusyDialogBox {
    static DialogPtr dialogBoxWithBusyMessage(const std::string& busyMessage);
};

// Shows nothing: its callback runs when all dialogs before it have closed.
class DummyDialogBox : public DialogBox {
public:
    static DialogPtr dummyDialogBoxWithDelegate(OnClose onClose);

protected:
    void createDialogBox() override { closeDialogBox(); }
};

// The wallet is too small for the bet.
struct NeedChipsDialogBox {
    static DialogPtr dialogBoxWithDelegate(std::function<void()> onBuyNow);
};

// The way to the chip store, with the machine that a purchase unlocks while there is such an offer.
struct BuyChipsDialogBox {
    static DialogPtr dialogBoxWithDelegate(DialogBox::OnClose onClose);
};

// A purchase has opened the machine.
struct SlotMachineUnlockedDialogBox {
    static DialogPtr dialogBoxWithSlotMachineIndex(int slotMachineIndex);
};

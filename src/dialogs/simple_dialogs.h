#pragma once
// The small dialogs of the machines and the lobby. Each function makes one; the queue shows it.
#include "dialogs/built_dialog.h"

using DialogPtr = std::shared_ptr<DialogBox>;

// Something takes its time. Its owner closes it.
struct BusyDialogBox {
    static DialogPtr dialogBoxWithBusyMessage(const std::string& busyMessage);
};

struct GenericDialogBox {
    static DialogPtr dialogBoxWithTitle(const std::string& title, const std::string& text,
                                        DialogBox::OnClose onOk);
    // Two answers, each a button of the frame named; closing it is none of them.
    struct Answer {
        std::string imageName;
        std::function<void()> onClick;
    };
    static DialogPtr dialogBoxWithTitle(const std::string& title, const std::string& text, const Answer& left,
                                        const Answer& right);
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

struct NewSlotMachineDialogBox {
    static DialogPtr dialogBoxWithDelegate(DialogBox::OnClose onClose, std::function<void(int)> onPlayNow,
                                           int slotMachineIndex);
};

// A purchase has opened the machine.
struct SlotMachineUnlockedDialogBox {
    static DialogPtr dialogBoxWithSlotMachineIndex(int slotMachineIndex);
};

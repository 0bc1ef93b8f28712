#pragma once
// The small dialogs of the machines. Each function makes one; the queue shows it.
#include "dialogs/built_dialog.h"

using DialogPtr = std::shared_ptr<DialogBox>;

// What small dialogs hold: a text so far below the panel's upper edge, and the picture of a machine.
void addWords(Node& panel, const std::string& text, float below, float height, float left = 40);
void addMachine(Node& panel, int slotMachineIndex);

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

struct NewSlotMachineDialogBox {
    static DialogPtr dialogBoxWithDelegate(DialogBox::OnClose onClose, std::function<void(int)> onPlayNow,
                                           int slotMachineIndex);
};

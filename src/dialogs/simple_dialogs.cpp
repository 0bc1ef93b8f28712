#include "dialogs/simple_dialogs.h"

#include "ui/machine_icon.h"
#include "ui/placing.h"

namespace {

constexpr Lettering words{.font = "text", .size = 30, .fits = true, .wraps = true};

}  // namespace

void addWords(Node& panel, const std::string& text, float below, float height, float left) {
    addLabel(panel, "Text", text, {{0, 1}, {1, 1}, {.5f, 1}, {(left - 40) / 2, -below}, {-left - 40, height}},
             words);
}

void addMachine(Node& panel, int slotMachineIndex) {
    Image& icon = addPicture(panel, "SlotMachineIcon", "question", fixed({190, 230}, {0, 34}));
    icon.keepsAspect = true;
    loadMachineIcon(icon, slotMachineIndex);
}

DialogPtr GenericDialogBox::dialogBoxWithTitle(const std::string& title, const std::string& text,
                                               DialogBox::OnClose onOk) {
    const DialogForm form{"GenericDialogBox", "GenericDialog-Background", {740, 380}, title};
    const auto fill = [text](BuiltDialog& dialog) {
        addWords(dialog.panel(), text, 70, 190);
        dialog.addAnswer("OkButton", "CommonScene-OkButton");
    };
    return BuiltDialog::make(form, fill, std::move(onOk));
}

DialogPtr GenericDialogBox::dialogBoxWithTitle(const std::string& title, const std::string& text,
                                               const Answer& left, const Answer& right) {
    const DialogForm form{"GenericDialogBox", "GenericDialog-Background", {740, 380}, title};
    return BuiltDialog::make(form, [text, left, right](BuiltDialog& dialog) {
        addWords(dialog.panel(), text, 70, 190);
        for (const bool isLeft : {true, false}) {
            const Answer& answer = isLeft ? left : right;
            if (answer.imageName.empty()) continue;
            Node& button =
                dialog.addAnswer(isLeft ? "LeftButton" : "RightButton", answer.imageName, answer.onClick)
                    .node();
            button.setAnchoredPosition({isLeft ? -150.f : 150.f, 26});
        }
    });
}

DialogPtr NewSlotMachineDialogBox::dialogBoxWithDelegate(DialogBox::OnClose onClose,
                                                         std::function<void(int)> onPlayNow,
                                                         int slotMachineIndex) {
    const DialogForm form{
        "NewSlotMachineDialogBox", "NewSlotMachineDialog-Background-ipad", {600, 480}, "NEW MACHINE!"};
    const auto fill = [onPlayNow = std::move(onPlayNow), slotMachineIndex](BuiltDialog& dialog) {
        addPicture(dialog.panel(), "Rays", "rays", fixed({520, 400}, {0, 24})).colour.alpha = .35f;
        addMachine(dialog.panel(), slotMachineIndex);
        dialog.addAnswer("PlayNowButton", "CommonScene-PlayNowButton", [onPlayNow, slotMachineIndex] {
            if (onPlayNow) onPlayNow(slotMachineIndex);
        });
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

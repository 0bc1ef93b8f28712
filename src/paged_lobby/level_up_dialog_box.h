#pragma once
// Congratulates on a new player level. Who opens it has given the chips already, or does so in `onClose`.
#include "dialogs/built_dialog.h"

namespace Dialog {

struct LevelUpDialogBox {
    struct Gains {
        double bonusChips = 0, newMaxBet = 0;
        bool maxBetIsPerLine = false;
    };
    static std::shared_ptr<DialogBox> dialogBoxWithLevel(int level, const Gains& gains,
                                                         DialogBox::OnClose onClose);
};

}  // namespace Dialog

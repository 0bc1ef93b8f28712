#pragma once
// The two dialogs of a classic machine's bonus pool. Neither changes the wallet or the pool.
#include <vector>

#include "dialogs/built_dialog.h"
#include "engine/sprite.h"

struct BonusPoolStartedDialogBox {
    static std::shared_ptr<DialogBox> dialogBoxWithBonusPoolSymbols(
        const std::vector<Sprite>& bonusPoolSymbols, double endUtc, DialogBox::OnClose onClose);
};

struct BonusPoolWinDialogBox {
    struct Win {
        double bonusPoolChips = 0;
        int bonusPoolMultiplier = 1;
        double chipsWon = 0;
    };
    static std::shared_ptr<DialogBox> dialogBoxWithChips(const Win& win, int openDelaySeconds,
                                                         DialogBox::OnClose onClose);
};

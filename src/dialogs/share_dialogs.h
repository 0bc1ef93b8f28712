#pragma once
// Dialogs that announce a win. Those that offer to share it ask the server for a token and hand it to the
// page around the game; sharing pays nothing. The player's choice is remembered as "shareDisabled".
#include "dialogs/built_dialog.h"

enum class ClassicSlotWinType;
using WinType = ClassicSlotWinType;

struct ShareDialogBox {
    // False for kinds of wins that are not shared, and when the game data's cap for this session is reached.
    static bool canShowShareDialogBoxWithWinType(WinType winType);
};

struct CommonShareDialogBox {
    static std::shared_ptr<DialogBox> dialogBoxWithWinType(WinType winType, double chipsWon,
                                                           int openDelaySeconds, DialogBox::OnClose onClose);
};

// A machine has reached a new level of its collection.
struct UpgradeShareDialogBox {
    struct Gains {
        double jackpot = 0;
        int freeSpins = 0;
        double bonusChips = 0;
    };
    static std::shared_ptr<DialogBox> dialogBoxWithSlotMachineIndex(int slotMachineIndex,
                                                                    int slotMachineLevel, const Gains& gains,
                                                                    DialogBox::OnClose onClose);
};

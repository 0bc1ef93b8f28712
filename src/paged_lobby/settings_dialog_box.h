#pragma once
// Music, sound, and the max-bet button, each with a switch that acts at once. Closing tells the server.
#include "dialogs/built_dialog.h"

struct SettingsDialogBox {
    static std::shared_ptr<DialogBox> dialogBoxWithDelegate(DialogBox::OnClose onClose);
};

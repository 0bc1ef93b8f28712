#include "dialogs/base_popup.h"

#include "core/screen_parts.h"
#include "core/sound_controller.h"

void BasePopup::started() {
    onBackKey(*this, [this] {
        OnClosePopup();
        return true;
    });
    if (closeButton) closeButton->clicked.subscribe(*this, [this] { OnClosePopup(); });
}

void BasePopup::OnClosePopup() {
    playSoundEffect("Sounds/generic_button");
    closeWindow(node());
}

#include "dialogs/base_popup.h"

#include "core/sound_controller.h"
#include "scenes/game_manager.h"

void BasePopup::started() {
    GameManager::AddObjectOnBackbuttonList(node());
    if (closeButton) closeButton->clicked.subscribe(*this, [this] { OnClosePopup(); });
}

void BasePopup::OnClosePopup() {
    playSoundEffect("Sounds/generic_button");
    destroy(node());
}

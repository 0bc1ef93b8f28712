#include "machines/drivers/high_roller_machine.h"

#include "core/screen_parts.h"
#include "engine/templates.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/gift_bonus_game.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/win_overlays.h"

void registerHighRollerMachines() {
    registerTemplate("HighRollerMachine", [](Node& root, const Json& parameters) {
        makeCanvas(root, CanvasOrder::machine);
        buildRegistryScreen(root, add<HIghRollerMachineScript>(root), parameters);
    });
    registerBetChooser();
    registerMachineLevelUp();
    registerWinOverlays();
    registerGiftBonusGame();
}

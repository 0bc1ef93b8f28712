#include "machines/drivers/classic_fixture.h"

#include "engine/templates.h"
#include "machines/classic/jackpot_machine.h"
#include "machines/classic/tumble_machine.h"

Weak<ClassicMachineScript> openClassicMachine(AutoPlayer& player, const char* screen) {
    registerClassicMachine();
    registerTumbleMachine();
    registerSpinningMachine();
    registerJackpotMachine();
    Weak<ClassicMachineScript> machine =
        getBelow<ClassicMachineScript>(instantiate(machineTemplate(screen, classicReels, classicRows)));
    machine->visit = {.slotMachineIndex = classicMachine};
    machine->visit.art[ArtRole::symbol].resize(17);
    player.frames(2);
    return machine;
}

#include "machines/drivers/classic_fixture.h"

#include "engine/templates.h"

Weak<ClassicMachineScript> openClassicMachine(AutoPlayer& player) {
    registerClassicMachine();
    Weak<ClassicMachineScript> machine = getBelow<ClassicMachineScript>(
        instantiate(machineTemplate("ClassicMachine", classicReels, classicRows)));
    machine->visit = {.slotMachineIndex = classicMachine};
    machine->visit.art[ArtRole::symbol].resize(17);
    player.frames(2);
    return machine;
}

#include "machines/drivers/classic_fixture.h"

#include "engine/templates.h"
#include "machines/classic/jackpot_machine.h"
#include "machines/classic/tumble_machine.h"

double treasureChips(const ClassicTicket& spin) {
    double sum = 0;
    for (const Treasure& treasure : spin.treasures) sum += treasure.chips;
    return sum;
}

void giveCollection(Json& document, int needed, int inChest) {
    Json& row = document["slotMachines"]["m.SlotMachine" + std::to_string(classicMachine)];
    row["noCollection"] = false;
    row["requiredResourceChoices"] = {{1, "Resource.A"}};
    row["requiredResourceChoicesTotalWeight"] = 1;
    row["levels"] = {{{"requiredResources", {{"Resource.A", needed}}},
                      {"resources", {{"Resource.CasinoChips", 1}}},
                      {"startingBonusPool", 1}}};
    document["treasureBoxChoices"] = {{1, {{"CollectionTreasure", inChest}, {"Resource.CasinoChips", 2}}}};
}

Weak<ClassicMachineScript> openClassicMachine(AutoPlayer& player, const char* screen) {
    registerClassicMachine();
    registerTumbleMachine();
    registerSpinningMachine();
    registerJackpotMachine();
    Weak<ClassicMachineScript> machine =
        getBelow<ClassicMachineScript>(instantiate(machineTemplate(screen, classicReels, classicRows)));
    machine->visit = {.slotMachineIndex = classicMachine};
    for (int symbol = 0; symbol < 17; ++symbol)
        machine->visit.art[ArtRole::symbol].push_back(plainPicture("symbol " + std::to_string(symbol)));
    player.frames(2);
    return machine;
}

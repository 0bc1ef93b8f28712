#pragma once
// The classic machine of the sample data, opened as the lobby opens it.
#include "machines/drivers/classic_machine.h"
#include "machines/drivers/machine_fixture.h"

inline constexpr int classicMachine = 0;

// Three equal symbols on each reel make lines from the left; these rows never do.
inline Window classicWindow(std::vector<std::pair<int, std::array<int, 3>>> columns = {}) {
    Window window{{}, classicReels, classicRows};
    for (int reel = 0; reel < classicReels; ++reel)
        for (int row = 0; row < classicRows; ++row) window.cells[reel][row] = static_cast<SymbolId>(reel);
    for (const auto& [reel, column] : columns)
        for (int row = 0; row < classicRows; ++row)
            window.cells[reel][row] = static_cast<SymbolId>(column[row]);
    return window;
}

double treasureChips(const ClassicTicket& spin);

// Its next level takes so many items of one kind, and each chest holds some.
void giveCollection(Json& document, int needed, int inChest);

Weak<ClassicMachineScript> openClassicMachine(AutoPlayer& player, const char* screen = "ClassicMachine");

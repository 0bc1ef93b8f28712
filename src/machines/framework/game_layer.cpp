#include "machines/framework/game_layer.h"

#include "core/screen_parts.h"
#include "engine/templates.h"

// The scatters of a won series, then each win by itself.
std::vector<CellSet> BaseGameLayer::highlightSteps() const {
    const SpinResult& result = spin().result;
    std::vector<CellSet> steps;
    if (spin().freeSpinsAwarded() > 0) steps.push_back(result.scatters);
    for (const WinLine& win : result.winLines) steps.push_back(win.cells);
    return withoutRepeats(steps);
}

void registerThemedMachines() {
    registerTemplate("ThemedMachine", [](Node& root, const Json& parameters) {
        makeCanvas(root, CanvasOrder::machine);
        buildRegistryScreen(root, add<BaseGameLayer>(root), parameters);
    });
}

#include "machines/classic/spinning_machine.h"

#include "engine/templates.h"
#include "machines/spin/strips.h"

void SpinningMachineScript::setUp() {
    StarMachineScript::setUp();
    screen.reels->reelLanded.subscribe(*this, [this](int reel) { onReelLanded(reel); });
}

// ---- What may still be won

int SpinningMachineScript::signsOn(int payLineIndex, int lastReel) const {
    int signs = 0;
    for (int reel = 0; reel <= lastReel; ++reel)
        signs += spin().result.window.at(reel, payLine(payLineIndex)[reel]) == lineSign();
    return signs;
}

// The reel brings a line its second sign, or a further one.
bool SpinningMachineScript::hasSecondSign(int reel) const {
    for (int line = 0; line < spin().bet.payLines; ++line)
        if (const int signs = signsOn(line, reel); signs >= 2 && signs > signsOn(line, reel - 1)) return true;
    return false;
}

std::vector<double> SpinningMachineScript::landings() const {
    std::vector<double> seconds = StarMachineScript::landings();
    const CellSet& scatters = spin().result.scatters;
    int scatterReels = scatters.countOn(0) > 0, first = 1;
    for (; first < classicReels; ++first) {
        scatterReels += scatters.countOn(first) > 0;
        if (scatterReels == 2 || hasSecondSign(first)) break;
    }
    for (int reel = first + 1; reel < classicReels; ++reel)
        seconds[static_cast<std::size_t>(reel)] += suspenseSeconds;
    return seconds;
}

// Symbols that still have a chance jump: scatters from the second one on, and the signs of a line.
void SpinningMachineScript::onReelLanded(int reel) {
    if (!charge()) return;
    const CellSet& scatters = spin().result.scatters;
    int found = 0;
    for (int i = 0; i <= reel; ++i) found += scatters.countOn(i) > 0;
    const bool hasChance = found > 2 || (found == 2 && reel + 1 < classicReels);
    if (scatters.countOn(reel) > 0 && hasChance)
        for (int i = found == 2 ? 0 : reel; i <= reel; ++i) screen.reels->jump(i, scatters);
    if (reel > 0 && hasSecondSign(reel))
        screen.reels->jump(reel, findCells(spin().result.window, lineSign()));
}

void registerSpinningMachine() {
    registerTemplate("SpinningMachine", [](Node& root, const Json& parameters) {
        buildClassicScreen(root, add<SpinningMachineScript>(root), parameters);
    });
}

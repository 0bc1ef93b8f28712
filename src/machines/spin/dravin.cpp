#include "machines/spin/dravin.h"

#include "machines/spin/cascade.h"
#include "machines/spin/play.h"
#include "machines/spin/sheet_reader.h"

namespace {

void payStep(const DravinSheet& sheet, CascadeStep& step, Play& spin) {
    auto& wins = spin.result.winLines;
    const std::size_t before = wins.size();
    step.payout =
        evaluateLines(step.window, sheet.lines, 1, bestRun(sheet.pays, runRules(spin.family)), wins);
    step.removed = {};
    step.wins = static_cast<int>(wins.size() - before);
    for (std::size_t win = before; win < wins.size(); ++win) step.removed.add(wins[win].cells);
    spin.result.payout += step.payout;
    spin.result.steps.push_back(step);
}

void refillFromStrips(CascadeStep& step, const Strips& strips) {
    refill(step.window, step.removed, [&](int reel) {
        int& top = step.stops[reel];
        top = (top == 0 ? static_cast<int>(strips[reel].size()) : top) - 1;
        return strips[reel][top];
    });
}

}  // namespace

DravinSheet readDravin(const SheetReader& from) {
    DravinSheet sheet;
    from.readLines(sheet);
    sheet.normal = from.strips("reels_normal");
    sheet.free = from.strips("reels_free");
    if (findMember(from.sheet(), "free_spins")) from.readAwards("free_spins", sheet.freeSpins);
    return sheet;
}

void play(const DravinSheet& sheet, Play& spin) {
    const Strips& strips = spin.state.free ? sheet.free : sheet.normal;
    SpinResult& result = spin.result;
    spin.cut(strips);
    CascadeStep step{result.window, result.stops};
    for (std::size_t reel = 0; reel < strips.size(); ++reel)
        step.stops[reel] %= static_cast<int>(strips[reel].size());
    payStep(sheet, step, spin);
    while (!step.removed.empty() && result.steps.size() < longestCascade) {
        refillFromStrips(step, strips);
        payStep(sheet, step, spin);
    }
    result.steps.back().removed = {};
    result.scatters = findCells(step.window, scatterSymbol(spin.family));
    result.scattersCount = result.scatters.count() >= 3;
    if (result.scattersCount) result.freeSpins = sheet.freeSpins[result.scatters.count()];
}

#include "machines/spin/doziviz.h"

#include "machines/spin/play.h"
#include "machines/spin/sheet_reader.h"

namespace {

const SymbolId expandingWild = symbolFromName(SlotFamily::Doziviz, "WP1");

void expandReels(Window& window, SymbolId wild) {
    const CellSet wilds = findCells(window, wild);
    for (int reel = 0; reel < window.reels; ++reel)
        if (wilds.countOn(reel) > 0) window.cells[reel].fill(wild);
}

// Cells count, not reels. Two pay, three also award.
void payScatters(const DozivizSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    spin.findScatters();
    const int count = result.scatters.count();
    result.scattersCount = count >= 2;
    if (!result.scattersCount) return;
    constexpr int highestPaid = 5;
    result.scatterPay = sheet.pays.payUpTo(scatterSymbol(spin.family), std::min(count, highestPaid)) *
                        static_cast<double>(sheet.lines.size());
    result.payout += result.scatterPay;
    if (count < 3) return;
    result.choosesFreeSpins = !spin.state.free;
    if (spin.state.free)
        result.freeSpins = result.reelSet == ReelSet::Zeus ? sheet.freeSpinsZeus : sheet.freeSpinsHades;
}

int drawMultiplier(const DozivizSheet& sheet, Play& spin) {
    if (spin.forced && spin.forced->multiplier) return *spin.forced->multiplier;
    return sheet.multipliers[spin.random.randomInt(0, static_cast<int>(sheet.multipliers.size()))];
}

// Fractions are cut off, and no multiplier takes anything away.
int wholeMultiplier(double value) { return value >= 1 ? static_cast<int>(std::min(value, 1e6)) : 1; }

}  // namespace

int chosenFreeSpins(const DozivizSheet& sheet, ReelSet choice) {
    return choice == ReelSet::Zeus ? 5 : sheet.chosenHades;
}

DozivizSheet readDoziviz(const SheetReader& from) {
    DozivizSheet sheet;
    from.readLines(sheet);
    sheet.hades = from.strips("reels_hades");
    sheet.zeus = from.strips("reels_zeus");
    const Json awards = readObject(from.sheet(), "free_spins");
    const SheetReader freeSpins(SlotFamily::Doziviz, awards);
    sheet.chosenHades = readInt(awards, "choice", from.family() == SlotFamily::Frozen ? 10 : 15);
    sheet.freeSpinsHades = freeSpins.number("hades");
    sheet.freeSpinsZeus = freeSpins.number("zeus");
    for (const Json& multiplier : readList(from.sheet(), "multipliers", Json::array()))
        sheet.multipliers.push_back(wholeMultiplier(toDouble(multiplier, "multipliers")));
    if (sheet.multipliers.empty()) sheet.multipliers = {1};
    return sheet;
}

void play(const DozivizSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    result.reelSet = spin.state.free && spin.state.reelSet == ReelSet::Zeus ? ReelSet::Zeus : ReelSet::Hades;
    const bool zeus = result.reelSet == ReelSet::Zeus;
    spin.cut(zeus ? sheet.zeus : sheet.hades, StopRange::All);
    RunRules rules{zeus ? expandingWild : wildSymbol(spin.family), scatterSymbol(spin.family)};
    rules.doubledByWild = true;
    if (zeus) expandReels(result.window, rules.wild);
    spin.payLines(sheet.lines, 1, bestRun(sheet.pays, rules));
    payScatters(sheet, spin);
    if (spin.state.free && !zeus) result.multiplier = drawMultiplier(sheet, spin);
    result.payout *= result.multiplier;
    result.scatterPay *= result.multiplier;
}

void readForcedLine(const DozivizSheet&, const Json& line, SpinState& state, ForcedSpin& forced) {
    state.reelSet = *forced.reelSet;
    forced.multiplier = wholeMultiplier(readDouble(line, "multiplier", 1));
}

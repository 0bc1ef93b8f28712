#include "machines/spin/egypt.h"

#include <algorithm>

#include "machines/spin/play.h"
#include "machines/spin/sheet_reader.h"

namespace {

constexpr int centreReel = 2;

struct Run {
    SymbolId symbol;
    int length;
    int leadingWilds = 0;  // before the first other symbol; 0 when there is none
};

Run findRun(Hand hand, SymbolId wild) {
    const auto size = static_cast<int>(hand.size());
    Run run{hand[0], 1};
    for (; run.length < size; ++run.length) {
        const SymbolId cell = hand[run.length];
        if (cell == wild || cell == run.symbol) continue;
        if (run.symbol != wild) break;
        run.symbol = cell;
        run.leadingWilds = run.length;
    }
    return run;
}

void expandCentre(Window& window, SymbolId wild) {
    auto& centre = window.cells[centreReel];
    if (std::find(centre.begin(), centre.begin() + window.rows, wild) == centre.begin() + window.rows) return;
    centre.fill(wild);
    window.cells[centreReel + 1] = window.cells[centreReel - 1];
}

// A listed count gives free spins even when it pays 0.
void payBonus(const EgyptSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    const SymbolId bonus = scatterSymbol(spin.family);
    const int count = std::min(result.scatters.count(), sheet.pays.highestCount(bonus));
    result.scattersCount = sheet.pays.lists(bonus, count);
    if (!result.scattersCount) return;
    result.freeSpins = EgyptSheet::freeSpins;
    result.scatterPay = sheet.pays.pay(bonus, count);
    result.payout += result.scatterPay;
}

}  // namespace

LineWin matchWithWildPay(const PayTable& pays, Hand hand, SymbolId wild, SymbolId scatter,
                         const EgyptRules& rules) {
    const Run run = findRun(hand, wild);
    if (run.symbol == scatter) return {0, scatter, 0};
    const Hand seen = rules.wildsBeyondRun ? hand : hand.first(run.length);
    const bool wildSeen = std::ranges::find(seen, wild) != seen.end();
    const double pay = pays.pay(run.symbol, run.length);
    const double wildPay = wildSeen ? pays.pay(wild, std::max(run.leadingWilds, 1)) : 0;
    const int factor = wildSeen && rules.wildDoubles ? 2 : 1;
    if (wildPay > pay) return {wildPay * factor, wild, run.leadingWilds};
    return {pay * factor, run.symbol, run.length};
}

EgyptSheet readEgypt(const SheetReader& from) {
    EgyptSheet game;
    from.readLines(game);
    if (from.family() == SlotFamily::DezeVivor) {
        game.normal = from.strips("reels_normal");
        game.free = from.strips("reels_free");
        game.rules = {.wildDoubles = false, .wildsBeyondRun = true, .expandsInFree = true};
    } else {
        game.normal = game.free = from.strips("reels");
    }
    return game;
}

void play(const EgyptSheet& sheet, Play& spin) {
    const SymbolId wild = wildSymbol(spin.family), scatter = scatterSymbol(spin.family);
    const bool free = spin.state.free && !(spin.forced && spin.forced->playsPaidReels);
    spin.cut(free ? sheet.free : sheet.normal, StopRange::All);
    spin.findScatters();  // as they landed: an expanding wild may cover them
    if (free && sheet.rules.expandsInFree) expandCentre(spin.result.window, wild);
    spin.payLines(sheet.lines, 1,
                  [&](Hand hand) { return matchWithWildPay(sheet.pays, hand, wild, scatter, sheet.rules); });
    payBonus(sheet, spin);
}

#include "machines/spin/spin.h"

#include <algorithm>

#include "machines/spin/play.h"
#include "machines/spin/ways.h"

namespace {

std::uint32_t bit(SymbolId symbol) { return 1U << symbol; }

const BarRules barRules = [] {
    const auto id = [](std::string_view name) { return symbolFromName(SlotFamily::Diamonds, name); };
    return BarRules{bit(id("B")) | bit(id("BB")) | bit(id("BBB")), id("ANY")};
}();

void play(const BarSheet& sheet, Play& spin) {
    spin.cut(sheet.reels);
    spin.payLines(sheet.lines, 1, [&](Hand hand) { return matchAnyBar(sheet.pays, hand, barRules); });
}

const TwinRules twinRules = [] {
    constexpr auto family = SlotFamily::VodiDore;
    TwinRules rules{wildSymbol(family), scatterSymbol(family)};
    for (SymbolId symbol = 0; !symbolName(family, symbol).empty(); ++symbol) {
        const std::string_view name = symbolName(family, symbol);
        const bool twin = name.front() == '2';
        rules.single[symbol] = twin ? symbolFromName(family, name.substr(1)) : symbol;
        if (twin) rules.twins |= bit(symbol);
        if (name.front() == 'P') rules.pictures |= bit(symbol);
    }
    return rules;
}();

constexpr int doubledFreeSpins = 2;

void play(const VodiDoreSheet& sheet, Play& spin) {
    spin.cut(spin.state.free ? sheet.free : sheet.normal);
    spin.payLines(sheet.lines, spin.state.free ? doubledFreeSpins : 1,
                  [&](Hand hand) { return matchWeighted(sheet.pays, hand, twinRules); });
    spin.awardFreeSpins(sheet.freeSpins);
}

SymbolId drawMystery(const VivodoSheet& sheet, Play& spin) {
    if (spin.forced && spin.forced->mystery != noSymbol) return spin.forced->mystery;
    const WeightedSymbols& mystery = spin.state.free ? sheet.mysteryFree : sheet.mystery;
    return mystery.symbols[pickWeighted(spin.random, mystery.weights)];
}

const SymbolId mysteryCell = mysterySymbol(SlotFamily::Vivodo);

void showMystery(Window& window, const MysterySymbols& mystery) {
    for (int reel = 0; reel < window.reels; ++reel)
        if (mystery[reel] != noSymbol) std::ranges::replace(window.cells[reel], mysteryCell, mystery[reel]);
}

template <class Sheet>
void playMysteryReels(const Sheet& sheet, Play& spin, const MysterySymbols& mystery) {
    spin.cut(sheet.reels);
    showMystery(spin.result.window, mystery);
    spin.payLines(sheet.lines, spin.state.free ? doubledFreeSpins : 1,
                  bestRun(sheet.pays, runRules(spin.family)));
    spin.awardFreeSpins(sheet.freeSpins);
}

void play(const VivodoSheet& sheet, Play& spin) {
    spin.result.mystery = drawMystery(sheet, spin);
    playMysteryReels(sheet, spin, allReels(spin.result.mystery));
}

void play(const VedizavuzSheet& sheet, Play& spin) {
    const bool given = spin.forced && spin.forced->reelMystery;
    playMysteryReels(sheet, spin, given ? *spin.forced->reelMystery : sheet.mystery);
}

void walkWilds(Play& spin) {
    const CellSet held = spin.state.free ? walkLeft(spin.state.wilds) : CellSet{};
    SpinResult& result = spin.result;
    result.wilds = stickWilds(result.window, held, wildSymbol(spin.family));
    const bool onFirstReelOnly = result.wilds.count() == result.wilds.countOn(0);
    result.freeSpins = onFirstReelOnly ? 0 : 1;
}

// A pick has a button for each reel that shows a bonus cell, so three reels must: three cells on two reels
// open nothing.
void offerPick(const ZuraRuzaSheet& sheet, Play& spin) {
    spin.findScatters();
    spin.result.scattersCount = spin.result.scatters.reelCount() >= 3;
    if (spin.result.scattersCount) spin.result.pickItems = sheet.itemsFor(spin.result.scatters.count());
}

void play(const ZuraRuzaSheet& sheet, Play& spin) {
    const SpinState& state = spin.state;
    const ReelSet set = spin.forced && spin.forced->reelSet ? *spin.forced->reelSet : state.reelSet;
    const bool sticky = set == ReelSet::Bonus && state.free;
    spin.result.reelSet = set;
    spin.cut(set == ReelSet::Wild ? sheet.wild : sticky ? sheet.bonusFree : sheet.bonus);
    if (set == ReelSet::Wild)
        walkWilds(spin);
    else if (sticky)
        spin.result.wilds = stickWilds(spin.result.window, state.wilds, wildSymbol(spin.family));
    else
        offerPick(sheet, spin);
    spin.payLines(std::span(sheet.lines).first(zuraRuzaLines), 1, bestRun(sheet.pays, runRules(spin.family)));
    if (sticky && state.freeSpinMultiplier > 1) spin.result.payout *= state.freeSpinMultiplier;
}

void play(const RaravSheet& sheet, Play& spin) {
    const SymbolId wild = wildSymbol(spin.family), scatter = scatterSymbol(spin.family);
    SpinResult& result = spin.result;
    spin.cut(spin.state.free ? sheet.free : sheet.base);
    if (spin.state.free) result.wilds = stickWilds(result.window, spin.state.wilds, wild);
    spin.payLines(sheet.lines, 1, bestRun(sheet.pays, runRules(spin.family)));
    spin.awardFreeSpins(sheet.freeSpins);
    if (!result.scattersCount) return;
    result.scatterPay = sheet.pays.payUpTo(scatter, result.scatters.count()) * double(sheet.lines.size());
    result.payout += result.scatterPay;
}

template <class Entry>
const Entry& drawEntry(const std::vector<Entry>& entries, Random& random) {
    return entries[random.randomInt(0, static_cast<int>(entries.size()))];
}

std::optional<CloneFeature> drawFeature(const RezezSheet& sheet, Play& spin) {
    if (spin.forced) return spin.forced->feature;
    const bool free = spin.state.free;
    const double chance = free ? sheet.featureChanceFree : sheet.featureChance;
    if (spin.random.randomFloat(0, 1) >= chance) return std::nullopt;
    const auto& reels = drawEntry(free ? sheet.featureReelsFree : sheet.featureReels, spin.random);
    return CloneFeature{reels,
                        sheet.featureColumns.find(drawEntry(sheet.featureSymbols, spin.random))->second};
}

void cloneReels(Window& window, const CloneFeature& feature) {
    for (int reel = 0; reel < window.reels; ++reel)
        if (feature.reels[reel]) window.cells[reel] = feature.column;
}

// The four parts of a tall picture pay as the picture: "PIC1_3" as "PIC1".
const std::array<SymbolId, PayTable::maxSymbols> wholePictures = [] {
    std::array<SymbolId, PayTable::maxSymbols> whole{};
    for (SymbolId symbol = 0; !symbolName(SlotFamily::Rezez, symbol).empty(); ++symbol) {
        const std::string_view name = symbolName(SlotFamily::Rezez, symbol);
        whole[symbol] = symbolFromName(SlotFamily::Rezez, name.substr(0, name.find('_')));
    }
    return whole;
}();

Window withWholePictures(Window window) {
    for (int reel = 0; reel < window.reels; ++reel)
        for (int row = 0; row < window.rows; ++row)
            window.cells[reel][row] = wholePictures[window.cells[reel][row]];
    return window;
}

void play(const RezezSheet& sheet, Play& spin) {
    const bool free = spin.state.free;
    SpinResult& result = spin.result;
    spin.cut(free ? sheet.free : sheet.normal);
    result.feature = drawFeature(sheet, spin);
    if (result.feature) cloneReels(result.window, *result.feature);
    RunRules rules = runRules(spin.family);
    rules.longerWinsTie = spin.state.longerWinsTie;
    result.payout = evaluateLines(withWholePictures(result.window), sheet.lines, 1,
                                  bestRun(sheet.pays, rules), result.winLines);
    spin.awardFreeSpins(free ? sheet.freeSpinsRetrigger : sheet.freeSpins);
}

void payScatters(const GeishaSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    spin.findScatters();
    const int count = std::min(result.scatters.count(), GeishaSheet::maxScatters);
    const SymbolId scatter = scatterSymbol(spin.family);
    result.freeSpins = (spin.state.free ? sheet.freeSpinsRetrigger : sheet.freeSpins)[count];
    result.scatterPay = sheet.pays.pay(scatter, count);
    result.payout += result.scatterPay;
    result.scattersCount = result.scatterPay > 0 || result.freeSpins > 0;
    if (result.scatterPay > 0)
        result.winLines.push_back({result.scatterPay, scatter, count, -1, result.scatters});
}

// A forced stop beyond a strip's end shows the strip's start here; elsewhere it wraps.
std::array<int, maxReels> startingOver(std::array<int, maxReels> stops, const Strips& strips) {
    for (std::size_t reel = 0; reel < strips.size(); ++reel)
        if (stops[reel] >= static_cast<int>(strips[reel].size())) stops[reel] = 0;
    return stops;
}

void play(const GeishaSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    const WaysRules rules{wildSymbol(spin.family), scatterSymbol(spin.family),
                          spin.state.free ? 1 : sheet.wildReelsToDouble};
    const Strips& strips = spin.state.free ? sheet.free : sheet.normal;
    spin.drawStops(strips, StopRange::All);
    cutWindow(strips, startingOver(result.stops, strips), windowSize(spin.family).rows, result.window);
    const WaysResult ways = evaluateWays(result.window, sheet.pays, rules, result.winLines);
    result.payout = ways.payout;
    result.wildsMultiplied = ways.multiplied;
    payScatters(sheet, spin);
    // Until here everything counts in bet bases; the machine pays chips.
    result.payout *= spin.state.betBases;
    result.scatterPay *= spin.state.betBases;
    for (WinLine& win : result.winLines) win.pay *= spin.state.betBases;
}

// Empty again, but for the memory of its lists.
void clear(SpinResult& result) {
    auto winLines = std::move(result.winLines);
    auto pickItems = std::move(result.pickItems);
    auto steps = std::move(result.steps);
    winLines.clear();
    pickItems.clear();
    steps.clear();
    result = {};
    result.steps = std::move(steps);
    result.winLines = std::move(winLines);
    result.pickItems = std::move(pickItems);
}

}  // namespace

void spinInto(SpinResult& result, const SpinSheet& sheet, const SpinState& state, Random& random,
              const ForcedSpin* forced) {
    clear(result);
    Play spin{sheet.family, state, random, forced, result};
    std::visit([&](const auto& game) { play(game, spin); }, sheet.game);
}

SpinResult spin(const SpinSheet& sheet, const SpinState& state, Random& random, const ForcedSpin* forced) {
    SpinResult result;
    spinInto(result, sheet, state, random, forced);
    return result;
}

ReelSet chooseNextReels(const SpinSheet& sheet, Random& random) {
    const auto* game = std::get_if<ZuraRuzaSheet>(&sheet.game);
    return game && random.randomInt(0, 100) < game->wildPercent ? ReelSet::Wild : ReelSet::Bonus;
}

const PickPrize& drawPickPrize(const SpinSheet& sheet, const std::vector<std::string>& items,
                               Random& random) {
    return std::get<ZuraRuzaSheet>(sheet.game).prizes.find(drawEntry(items, random))->second;
}

int freeSpinMultiplier(const SpinSheet& sheet, int picked) {
    switch (sheet.family) {
        case SlotFamily::VodiDore:
        case SlotFamily::Vivodo:
        case SlotFamily::Vedizavuz:
            return doubledFreeSpins;
        case SlotFamily::ZuraRuza:
            return std::max(1, picked);
        default:
            return 1;
    }
}

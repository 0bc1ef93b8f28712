/*
 * Plays a line machine on which each spin settles two things before its reels are cut: the symbol
 * that all mystery cells show, and which reels use their other strip. `play` takes the strips and
 * weights for paid or free spins, then settles the changes, cuts the window, pays the lines and
 * pays the scatters, each step building on what the last left in `spin.result`. The rest reads the
 * sheet, where weights are checked so that the draws can rely on them, and the forced spins in
 * their two text forms.
 */
#include "machines/spin/thirdparty.h"

#include "machines/spin/play.h"
#include "machines/spin/sheet_reader.h"

namespace {

const SymbolId mysteryCell = mysterySymbol(SlotFamily::ThirdParty);

// The run from the left, its wilds counted wherever they stand in it: it pays as its symbol or as so many
// wilds.
LineWin matchRun(const PayTable& pays, Hand hand, const RunRules& rules) {
    // The first cell that is no wild names the run; a hand of wilds alone is a run of wilds.
    const auto picture = std::ranges::find_if(hand, [&](SymbolId cell) { return cell != rules.wild; });
    const SymbolId symbol = picture == hand.end() ? rules.wild : *picture;
    int count = 0, wilds = 0;
    for (const SymbolId cell : hand) {
        // A scatter ends the run even where it is the first picture, so wilds standing before it
        // can still pay as wilds.
        if (cell == rules.scatter || (cell != symbol && cell != rules.wild)) break;
        ++count;
        wilds += cell == rules.wild;
    }
    // For W W A W B, with W the wild, the run is A with count 4 and 3 wilds: four A compete with
    // three W. The higher pay wins, and a tie goes to the picture. A run named by a scatter pays 0
    // here, since scatters are paid apart from the lines.
    const double pay = symbol == rules.scatter ? 0 : pays.pay(symbol, count),
                 asWilds = pays.pay(rules.wild, wilds);
    return asWilds > pay ? LineWin{asWilds, rules.wild, wilds} : LineWin{pay, symbol, count};
}

// Wilds that pay by themselves shine by themselves.
CellSet firstWilds(const Window& window, const PayLine& line, const WinLine& win) {
    CellSet wilds;
    // No bound on `reel` is needed as long as `win` comes from this line and window: `matchRun`
    // counted that many wilds on it, so the loop finds them before the line ends.
    for (int reel = 0; wilds.count() < win.count; ++reel)
        if (window.at(reel, line[reel]) == win.symbol) wilds.add(reel, line[reel]);
    return wilds;
}

void drawChanges(const ThirdPartySheet::SpinKind& kind, Play& spin) {
    SpinResult& result = spin.result;
    // A forced mystery symbol decides for both values: the changed reels then come from the forced
    // spin too. Without one, both are drawn, whatever `changedReels` says.
    if (spin.forced && spin.forced->mystery != noSymbol) {
        result.mystery = spin.forced->mystery;
        result.changedReels = spin.forced->changedReels;
        return;
    }
    // Both draws use the same generator, so swapping them would change the outcome of a repeated
    // random sequence.
    result.mystery = kind.mysteries[pickWeighted(spin.random, kind.mysteryWeights)];
    result.changedReels = kind.changes[pickWeighted(spin.random, kind.changeWeights)];
}

// Needs `changedReels` and `mystery` from `drawChanges`: the first picks the strip of each reel,
// the second fills the mystery cells.
void cutReels(const ThirdPartySheet::SpinKind& kind, Play& spin) {
    SpinResult& result = spin.result;
    const WindowSize size = windowSize(spin.family);
    result.window.reels = size.reels;
    result.window.rows = size.rows;
    for (int reel = 0; reel < size.reels; ++reel) {
        const Strip& strip = kind.stripOf(reel, result.changedReels);
        // The range is that of the strip in use, as the other strip of a reel may differ in
        // length.
        result.stops[reel] = spin.stopOf(reel, [&] {
            return drawStop(spin.random, static_cast<int>(strip.size()), StopRange::WithoutLast);
        });
        cutColumn(strip, result.stops[reel], size.rows, result.window.cells[reel]);
    }
    // Has to happen before anything is paid, so that lines and scatters see the symbols that are
    // shown.
    replaceSymbol(result.window, mysteryCell, result.mystery);
}

void payScatters(const ThirdPartySheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    spin.findScatters();
    // More scatters than the table covers count as its last entry, which keeps the index in range.
    const int count = std::min(result.scatters.count(), ThirdPartySheet::maxScatters);
    // Taken from the table for every count, even below 3; the limit of 3 holds for showing and
    // paying the scatters.
    result.freeSpins = sheet.freeSpins[count];
    result.scattersCount = count >= 3;
    if (!result.scattersCount) return;
    // The payout is in line bets while scatters pay on the bet of all lines: a pay of 2 on 20
    // lines adds 40.
    result.scatterPay =
        sheet.pays.payUpTo(scatterSymbol(spin.family), count) * static_cast<double>(sheet.lines.size());
    result.payout += result.scatterPay;
}

// Scatters list their pays from none on; the other symbols name their counts.
void nameCounts(Json& pays) {
    // Pays that already name their counts are left alone. A list [0, 0, 0, 5] becomes {"1": 0,
    // "2": 0, "3": 5}; the entry for no scatter is dropped.
    if (!pays.is_array()) return;
    Json named = Json::object();
    for (std::size_t count = 1; count < pays.size(); ++count) named[std::to_string(count)] = pays[count];
    pays = named;
}

double weight(const Json& value, std::string_view key) {
    const double weight = toDouble(value, key);
    // Written as a negation so that NaN, which fails every comparison, is refused too.
    if (!(weight >= 0 && weight <= 1e9)) refuse("\"{}\" has the weight {}", key, weight);
    return weight;
}

// `pickWeighted` needs a sum above 0. An empty list is refused here as well, so a draw always has
// an entry to return.
void checkTotal(const std::vector<double>& weights, std::string_view key) {
    if (std::ranges::none_of(weights, [](double weight) { return weight > 0; }))
        refuse("\"{}\" has the total weight 0", key);
}

// Symbols and weights grow in step: `drawChanges` uses the index drawn from one list in the other.
void readMysteries(const SheetReader& pars, std::string_view key, ThirdPartySheet::SpinKind& kind) {
    const Json members = readObject(pars.sheet(), key);
    for (const auto& [name, value] : members.items()) {
        kind.mysteries.push_back(pars.symbol(name, key));
        kind.mysteryWeights.push_back(weight(value, key));
    }
    checkTotal(kind.mysteryWeights, key);
}

// A flag is set by any number above 0, and the list must have exactly one for each reel.
ReelMask readFlags(const Json& parent, std::string_view key) {
    const Json flags = readList(parent, key);
    ReelMask reels{};
    if (flags.size() != reels.size()) refuse("\"{}\" has no flag for each reel", key);
    for (std::size_t reel = 0; reel < reels.size(); ++reel) reels[reel] = toInt(flags[reel], key) > 0;
    return reels;
}

SymbolId readMystery(const Json& parent, std::string_view key) {
    const SymbolId symbol = symbolFromName(SlotFamily::ThirdParty, readText(parent, key));
    if (symbol == noSymbol) throw DocumentError(fmt::format("\"{}\" names no symbol to show", key));
    return symbol;
}

// The member names are not used; each member only contributes its flags and its weight, at the
// same index of both lists.
void readChanges(const SheetReader& pars, std::string_view key, ThirdPartySheet::SpinKind& kind) {
    const Json members = readObject(pars.sheet(), key);
    for (const auto& [name, change] : members.items()) {
        kind.changes.push_back(readFlags(change, "replace"));
        kind.changeWeights.push_back(weight(change.at("weight"), key));
    }
    checkTotal(kind.changeWeights, key);
}

void readFreeSpins(const Json& list, ThirdPartySheet& sheet) {
    // Must come first, because `list.size() - 1` below would wrap around for an empty list.
    if (list.empty()) refuse("\"free_spins\" is empty");
    // A short list is stretched by its last entry: with [0, 0, 0, 10], three scatters or more give
    // 10 free spins.
    for (std::size_t count = 0; count < sheet.freeSpins.size(); ++count)
        sheet.freeSpins[count] = SheetReader::atLeastZero(
            toInt(list[std::min(count, list.size() - 1)], "free_spins"), "free_spins");
}

}  // namespace

// Strips and lines stand twice in a sheet; those that the screen shows are the ones that pay.
ThirdPartySheet readThirdParty(const SheetReader& from) {
    // A copy, so the changes below leave the caller's sheet as it was.
    Json pars = readObject(from.sheet(), "pars");
    if (const Json* lines = findMember(from.sheet(), "lines")) pars["lines"] = *lines;
    if (pars.contains("paytable") && pars["paytable"].contains("B1")) nameCounts(pars["paytable"]["B1"]);
    // Built after the changes to `pars`, so that it reads the lines and scatter pays put in above.
    // `from` stays in use for the strips, which are taken from the outer sheet.
    const SheetReader tables(SlotFamily::ThirdParty, pars);
    ThirdPartySheet sheet;
    tables.readLines(sheet);
    readFreeSpins(readList(pars, "free_spins"), sheet);
    // "reels" goes first where the sheet has it; "reels_normal" is read only in its absence.
    sheet.paid.reels = from.strips(findMember(from.sheet(), "reels") ? "reels" : "reels_normal");
    sheet.paid.changed = from.strips("reels_alt");
    sheet.free.reels = from.strips("reels_free");
    sheet.free.changed = from.strips("reels_free_alt");
    readMysteries(tables, "replacementWeight", sheet.paid);
    readMysteries(tables, "replacementWeightFreeSpins", sheet.free);
    readChanges(tables, "reelReplacementConfig", sheet.paid);
    readChanges(tables, "reelReplacementConfigFreeSpins", sheet.free);
    return sheet;
}

void play(const ThirdPartySheet& sheet, Play& spin) {
    const ThirdPartySheet::SpinKind& kind = spin.state.free ? sheet.free : sheet.paid;
    drawChanges(kind, spin);
    cutReels(kind, spin);
    const RunRules rules = runRules(spin.family);
    spin.payLines(sheet.lines, 1, [&](Hand hand) { return matchRun(sheet.pays, hand, rules); });
    // Wilds that pay as wilds need not stand side by side: in W A W the two wilds are on reels 0
    // and 2, and the A between them must not be highlighted.
    for (WinLine& win : spin.result.winLines)
        if (win.symbol == rules.wild) win.cells = firstWilds(spin.result.window, sheet.lines[win.index], win);
    payScatters(sheet, spin);
}

// Stops may be missing here, but the symbol and the reels are read each time, because
// `drawChanges` takes the two together.
ForcedSpin readThirdPartyTest(const Json& test) {
    ForcedSpin forced;
    forced.mystery = readMystery(test, "symbolToUse");
    forced.changedReels = readFlags(test, "reelsToReplace");
    if (const Json* stops = findMember(test, "stops"))
        forced.stops = readStops(SlotFamily::ThirdParty, *stops);
    return forced;
}

// The same two values as in `readThirdPartyTest`, with the reels given as text instead of a list
// of flags. The stops are already in `forced` when this is called.
void readForcedLine(const ThirdPartySheet&, const Json& line, SpinState&, ForcedSpin& forced) {
    forced.mystery = readMystery(line, "mystery");
    forced.changedReels = SheetReader::reelMask(readText(line, "altReels", ""));
}

/*
 * Turns one JSON line into a forced spin and its result back into JSON. For a `SpinSheet`, the
 * members open to every family fill a `SpinState` and a `ForcedSpin` first, then an overload of
 * `readForcedLine` chosen by the sheet's type adds what that family needs, and `spin` plays both.
 * Classic and tumbling sheets have no stops to read: their lines give the window itself. All three
 * paths end in `answer`, so the replies share one shape, and input that the checks here refuse
 * ends in a `DocumentError`.
 */
#include "machines/spin/spin_lines.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

// Ways come in the order of the first reel's rows; symbol order reads better and compares better. Pay lines
// are in order, those of a cascade window by window.
std::vector<WinLine> inOrder(std::vector<WinLine> wins) {
    // The last win stands for the whole list: a negative index there means wins without lines. The
    // sort goes by symbol number, not by name.
    if (!wins.empty() && wins.back().index < 0) std::ranges::sort(wins, {}, &WinLine::symbol);
    return wins;
}

// The caller brings the naming function because classic symbols and those of the slot families are
// named by different functions.
template <class NameSymbol>
Json answer(const SpinResult& result, const NameSymbol& nameSymbol) {
    Json wins = Json::array();
    for (const WinLine& line : inOrder(result.winLines)) {
        Json win{{"pay", jsonNumber(line.pay)}, {"symbol", nameSymbol(line.symbol)}, {"count", line.count}};
        if (line.index >= 0) win["index"] = line.index;
        wins.push_back(std::move(win));
    }
    Json answer{
        {"payout", jsonNumber(result.payout)}, {"freeSpins", result.freeSpins}, {"wins", std::move(wins)}};
    // The first push creates the member, so a result without cascade steps has no "tumbles" at
    // all.
    for (const CascadeStep& step : result.steps) answer["tumbles"].push_back(jsonNumber(step.payout));
    return answer;
}

// true or false on some machines, 1 or 0 on others.
bool isHeld(const Json& cell) {
    // Any number other than 0 counts as held.
    return cell.is_number() ? toInt(cell, "heldWilds") != 0 : toBool(cell, "heldWilds");
}

// Gives the held cells of a grid laid out as [reel][row]. Apart from the empty list, the grid must
// match the window exactly, so every index used below exists.
CellSet readHeldWilds(const Json& grid, WindowSize window) {
    const auto fits = [](const Json& list, int size) {
        return list.is_array() && static_cast<int>(list.size()) == size;
    };
    // An empty list is the short form for no held wilds and must be let through before the check
    // for one column per reel.
    if (fits(grid, 0)) return {};
    if (!fits(grid, window.reels)) throw DocumentError("\"heldWilds\" is no list of a column for each reel");
    CellSet held;
    for (int reel = 0; reel < window.reels; ++reel) {
        if (!fits(grid[reel], window.rows))
            throw DocumentError("\"heldWilds\" has a column of another height");
        for (int row = 0; row < window.rows; ++row)
            if (isHeld(grid[reel][row])) held.add(reel, row);
    }
    return held;
}

// Nothing of a forced spin is left to chance: its mystery symbol is given, or the weights allow only one.
SymbolId readMystery(const VivodoSheet& sheet, const Json& line, bool free) {
    if (const Json* name = findMember(line, "mystery")) {
        const SymbolId symbol = symbolFromName(SlotFamily::Vivodo, toText(*name, "mystery"));
        // An unknown name comes back as `noSymbol`; "SS" is turned away by its name.
        if (symbol == noSymbol || *name == "SS") throw DocumentError("\"mystery\" names no symbol to show");
        return symbol;
    }
    // Free and paid spins weigh the mystery symbols differently, so the caller must know `free` by
    // now. Weights 0, 5, 0 leave the second symbol as the only one; 0, 5, 1 throw at the third
    // entry. Without any weight other than 0 the result is `noSymbol`.
    const WeightedSymbols& choice = free ? sheet.mysteryFree : sheet.mystery;
    SymbolId only = noSymbol;
    for (std::size_t i = 0; i < choice.symbols.size(); ++i) {
        if (choice.weights[i] == 0) continue;
        if (only != noSymbol) throw DocumentError("\"mystery\" is missing, and the sheet leaves a choice");
        only = choice.symbols[i];
    }
    return only;
}

// Accepts a column of any length, since refills have no fixed height; `readWindow` checks the
// height itself. `key` serves the error messages.
std::vector<SymbolId> readColumn(const Json& column, std::string_view key) {
    if (!column.is_array()) throw DocumentError(fmt::format("\"{}\" has a column that is no list", key));
    std::vector<SymbolId> symbols;
    for (const Json& cell : column) {
        const std::string name = toText(cell, key);
        symbols.push_back(classicSymbolFromName(name));
        if (symbols.back() == noSymbol) throw DocumentError("unknown symbol \"" + name + '"');
    }
    return symbols;
}

// The number of columns is checked before the loop, which indexes the list without looking at its
// size.
std::array<std::vector<SymbolId>, classicReels> readColumns(const Json& line, std::string_view key) {
    const Json columns = readList(line, key);
    if (columns.size() != classicReels)
        throw DocumentError(fmt::format("\"{}\" is no column for each reel", key));
    std::array<std::vector<SymbolId>, classicReels> symbols;
    for (int reel = 0; reel < classicReels; ++reel) symbols[reel] = readColumn(columns[reel], key);
    return symbols;
}

Window readWindow(const Json& line) {
    Window window{{}, classicReels, classicRows};
    const auto columns = readColumns(line, "window");
    for (int reel = 0; reel < classicReels; ++reel) {
        // `std::ranges::copy` knows nothing of the room at its target, so a column that is too
        // long has to be refused before it is copied into the fixed array.
        if (columns[reel].size() != classicRows)
            throw DocumentError("\"window\" has a column of another height");
        std::ranges::copy(columns[reel], window.cells[reel].begin());
    }
    return window;
}

// Each family accepts two sets, and a line without "reelSet" gets the first of them. "zeus" passes
// for `Doziviz` but is refused for `ZuraRuza`, which takes "bonus" or "wild".
ReelSet readReelSet(SlotFamily family, const Json& line) {
    const bool gods = family == SlotFamily::Doziviz || family == SlotFamily::Frozen;
    const ReelSet usual = gods ? ReelSet::Hades : ReelSet::Bonus,
                  other = gods ? ReelSet::Zeus : ReelSet::Wild;
    const auto set = reelSetFromName(readText(line, "reelSet", reelSetName(usual)));
    // An unknown name gives an empty optional, which differs from both sets and throws here, so
    // the dereference below always finds a value.
    if (set != usual && set != other)
        throw DocumentError(
            fmt::format("\"reelSet\" is neither \"{}\" nor \"{}\"", reelSetName(usual), reelSetName(other)));
    return *set;
}

// What a line may hold for one family only. A family with a file of its own declares this there.
void readForcedLine(const VivodoSheet& sheet, const Json& line, SpinState& state, ForcedSpin& forced) {
    forced.mystery = readMystery(sheet, line, state.free);
}

// The sheet is no fallback here, unlike for `VivodoSheet`: a line without "mystery" is an error.
void readForcedLine(const VedizavuzSheet&, const Json& line, SpinState&, ForcedSpin& forced) {
    const Json* names = findMember(line, "mystery");
    if (!names) throw DocumentError("\"mystery\" is missing");
    forced.reelMystery = readMysterySymbols(SlotFamily::Vedizavuz, *names, "mystery");
}

// "feature" may be left out; `forced.feature` then keeps its initial value.
void readForcedLine(const RezezSheet& sheet, const Json& line, SpinState&, ForcedSpin& forced) {
    if (const Json* feature = findMember(line, "feature")) forced.feature = readCloneFeature(sheet, *feature);
}

}  // namespace

Json answerSpinLine(const SpinSheet& sheet, const Json& line) {
    SpinState state;
    state.free = readBool(line, "free", false);
    // In a paid spin held wilds mean nothing, so the member is not even parsed there.
    if (const Json* held = findMember(line, "heldWilds"); held && state.free)
        state.wilds = readHeldWilds(*held, windowSize(sheet.family));
    ForcedSpin forced{readStops(sheet.family, readList(line, "stops"))};
    forced.reelSet = readReelSet(sheet.family, line);
    std::visit(
        [&](const auto& game) {
            // Decided at compile time: for a sheet type without a matching overload the call
            // vanishes. `state.free` has to be set before this point, because the overload for
            // `VivodoSheet` picks its weights by it.
            if constexpr (requires { readForcedLine(game, line, state, forced); })
                readForcedLine(game, line, state, forced);
        },
        sheet.game);

    // `spin` demands a generator even when everything is forced. Each line gets a new one, so no
    // line can depend on those before it.
    Random unused(0);
    const SpinResult result = spin(sheet, state, unused, &forced);
    Json reply =
        answer(result, [&](SymbolId symbol) { return std::string(symbolName(sheet.family, symbol)); });
    // The test is on the sheet type, not the family, so any family played from a `DozivizSheet`
    // gets this member.
    if (std::holds_alternative<DozivizSheet>(sheet.game)) reply["choice"] = result.choosesFreeSpins;
    if (sheet.family == SlotFamily::Wheel) reply["jackpot"] = result.jackpot;
    return reply;
}

// The window is evaluated as given, with no strips or stops involved.
Json answerSpinLine(const ClassicSheet& sheet, const Json& line) {
    ClassicSpinInput input{sheet.pars, sheet.lines};
    input.freeSpins = sheet.freeSpins;
    input.mechanic = sheet.mechanic;
    const ClassicResult result = evaluateClassic(input, readWindow(line));
    Json reply = answer(result, [](SymbolId symbol) { return classicSymbolName(symbol); });
    if (sheet.mechanic == ClassicMechanic::ProgressiveJackpot) reply["jackpot"] = result.jackpot;
    return reply;
}

// Refill columns go in at whatever length the line gives them; only the window has its height
// checked.
Json answerSpinLine(const TumbleSheet& sheet, const Json& line) {
    return answer(playTumble(sheet, readWindow(line), readColumns(line, "refill")),
                  [](SymbolId symbol) { return classicSymbolName(symbol); });
}

#include "machines/spin/sheet.h"

#include <algorithm>

#include "machines/spin/sheet_reader.h"

namespace {

void read(const SheetReader& from, BarSheet& game) { game.reels = from.strips("reels"); }

void read(const SheetReader& from, VodiDoreSheet& game) {
    game.normal = from.strips("reels_normal");
    game.free = from.strips("reels_free");
    game.freeSpins = from.number("free_spins");
}

void read(const SheetReader& from, VivodoSheet& game) {
    game.reels = from.strips("reels");
    game.freeSpins = from.number("free_spins");
    game.mystery = from.weights("ss_weights_base");
    game.mysteryFree = from.weights("ss_weights_free");
}

void read(const SheetReader& from, VedizavuzSheet& game) {
    game.reels = from.strips("reels");
    game.freeSpins = from.number("free_spins");
    game.mystery = from.mystery();
}

void read(const SheetReader& from, ZuraRuzaSheet& game) {
    if (game.lines.size() < zuraRuzaLines) refuse("\"lines\" has fewer than {} lines", zuraRuzaLines);
    game.wild = from.strips("reels_wild");
    game.bonus = from.strips("reels_bonus");
    game.bonusFree = from.strips("reels_bonus_free");
    game.wildPercent = from.wildPercent();
    from.readPicks(game);
}

void read(const SheetReader& from, RaravSheet& game) {
    game.base = from.strips("reels_base");
    game.free = from.strips("reels_free");
    game.freeSpins = from.number("free_spins");
}

void read(const SheetReader& from, RezezSheet& game) {
    game.normal = from.strips("reels_normal");
    game.free = from.strips("reels_free");
    game.freeSpins = from.number("free_spins");
    game.freeSpinsRetrigger = from.number("free_spins_retrigger");
    game.featureChance = from.chance("feature_trigger_normal");
    game.featureChanceFree = from.chance("feature_trigger_free");
    game.featureReels = from.masks("feature_reels_weighted_normal");
    game.featureReelsFree = from.masks("feature_reels_weighted_free");
    from.readCloneColumns(game);
}

template <class Game>
Game readLineGame(const SheetReader& from) {
    Game game;
    from.readLines(game);
    read(from, game);
    return game;
}

GeishaSheet readWaysGame(const SheetReader& from) {
    return {from.pays(),
            from.strips("reels_normal"),
            from.strips("reels_free"),
            from.awards("free_spins"),
            from.awards("free_spins_retrigger"),
            2,
            readBool(from.sheet(), "presents", false)};
}

// It has no free spins, and one reel with wilds is enough to double.
GeishaSheet readDeal(const SheetReader& from) {
    const Strips reels = from.strips("reels");
    return {from.pays(), reels, reels, {}, {}, 1};
}

decltype(SpinSheet::game) readGame(SlotFamily family, const SheetReader& from) {
    switch (family) {
        case SlotFamily::Diamonds:
        case SlotFamily::Darada:
            return readLineGame<BarSheet>(from);
        case SlotFamily::VodiDore:
            return readLineGame<VodiDoreSheet>(from);
        case SlotFamily::Vivodo:
            return readLineGame<VivodoSheet>(from);
        case SlotFamily::ZuraRuza:
            return readLineGame<ZuraRuzaSheet>(from);
        case SlotFamily::Rarav:
        case SlotFamily::Beer:
            return readLineGame<RaravSheet>(from);
        case SlotFamily::Rezez:
            return readLineGame<RezezSheet>(from);
        case SlotFamily::Geisha:
        case SlotFamily::Buffalo:
            return readWaysGame(from);
        case SlotFamily::Deal:
            return readDeal(from);
        case SlotFamily::Dravin:
            return readDravin(from);
        case SlotFamily::Wheel:
            return readWheel(from);
        case SlotFamily::Doziviz:
        case SlotFamily::Frozen:
            return readDoziviz(from);
        case SlotFamily::ThirdParty:
            return readThirdParty(from);
        case SlotFamily::Egypt:
        case SlotFamily::VovarizezuVavad:
        case SlotFamily::DezeVivor:
            return readEgypt(from);
        case SlotFamily::Vedizavuz:
            return readLineGame<VedizavuzSheet>(from);
    }
    refuse("unknown family");
}

constexpr std::string_view newPlayerBonus = "nue_bonus";

void readTests(const Json& tests, SpinSheet& sheet) {
    for (const auto& [name, test] : tests.items()) try {
            sheet.tests.emplace_back(name, readForcedSpin(sheet, test));
        } catch (const DocumentError& error) {
            // Players meet this one; the others only fill a debug menu.
            if (name == newPlayerBonus) refuse("test \"{}\": {}", name, error.what());
        }
}

}  // namespace

const std::vector<std::string>& ZuraRuzaSheet::itemsFor(int bonusCells) const {
    static const std::vector<std::string> none;
    const auto above = items.upper_bound(bonusCells);
    return above == items.begin() ? none : std::prev(above)->second;
}

const ForcedSpin* SpinSheet::findTest(std::string_view name) const {
    const auto found =
        std::find_if(tests.begin(), tests.end(), [&](auto& test) { return test.first == name; });
    return found == tests.end() ? nullptr : &found->second;
}

std::span<const PayLine> SpinSheet::payLines() const {
    return std::visit(
        [](const auto& sheet) -> std::span<const PayLine> {
            if constexpr (requires { sheet.lines; }) return sheet.lines;
            return {};
        },
        game);
}

namespace {

template <class Game>
std::vector<const Strips*> stripSets(const Game& game) {
    if constexpr (requires { game.reels; })
        return {&game.reels};
    else if constexpr (requires { game.normal; })
        return {&game.normal, &game.free};
    else if constexpr (requires { game.base; })
        return {&game.base, &game.free};
    else if constexpr (requires { game.hades; })
        return {&game.hades, &game.zeus};
    else if constexpr (requires { game.wild; })
        return {&game.wild, &game.bonus, &game.bonusFree};
    else
        return {&game.paid.reels, &game.paid.changed, &game.free.reels, &game.free.changed};
}

}  // namespace

const Strips& reelStripSet(const SpinSheet& sheet, int set) {
    const auto sets = std::visit([](const auto& game) { return stripSets(game); }, sheet.game);
    return *sets[std::clamp(set, 0, static_cast<int>(sets.size()) - 1)];
}

SpinSheet readSpinSheet(SlotFamily family, const Json& gen2pars) {
    const SheetReader reader(family, gen2pars);
    SpinSheet sheet{family, readGame(family, reader), {}};
    readTests(readObject(gen2pars, "tests", Json::object()), sheet);
    return sheet;
}

std::array<int, maxReels> readStops(SlotFamily family, const Json& stops) {
    const int reels = windowSize(family).reels;
    if (!stops.is_array() || static_cast<int>(stops.size()) != reels)
        throw DocumentError(fmt::format("\"stops\" is no list of a position for each of {} reels", reels));
    std::array<int, maxReels> positions{};
    for (int reel = 0; reel < reels; ++reel) {
        positions[reel] = toInt(stops[reel], "stops");
        if (positions[reel] < 0) throw DocumentError(fmt::format("stop {} is below 0", positions[reel]));
    }
    return positions;
}

MysterySymbols allReels(SymbolId symbol) {
    MysterySymbols symbols;
    symbols.fill(symbol);
    return symbols;
}

MysterySymbols readMysterySymbols(SlotFamily family, const Json& names, std::string_view key) {
    const auto symbol = [&](const Json& value) {
        const std::string name = toText(value, key);
        const SymbolId found = symbolFromName(family, name);
        if (found == noSymbol)
            throw DocumentError(fmt::format("\"{}\" has an unknown symbol \"{}\"", key, name));
        return found;
    };
    if (!names.is_array()) return allReels(symbol(names));
    const auto reels = static_cast<std::size_t>(windowSize(family).reels);
    if (names.size() < reels) throw DocumentError(fmt::format("\"{}\" has no symbol for each reel", key));
    MysterySymbols symbols = allReels(noSymbol);
    for (std::size_t reel = 0; reel < reels; ++reel) symbols[reel] = symbol(names[reel]);
    return symbols;
}

CloneFeature readCloneFeature(const RezezSheet& sheet, const Json& feature) {
    const std::string symbols = readText(feature, "symbols");
    const auto column = sheet.featureColumns.find(symbols);
    if (column == sheet.featureColumns.end())
        throw DocumentError("\"feature_symbol_sets\" lacks \"" + symbols + '"');
    return {SheetReader::reelMask(readText(feature, "reels")), column->second};
}

ForcedSpin readForcedSpin(const SpinSheet& sheet, const Json& test) {
    if (test.is_object() && sheet.family == SlotFamily::ThirdParty) return readThirdPartyTest(test);
    const bool needsObject = sheet.family == SlotFamily::ZuraRuza || sheet.family == SlotFamily::Rezez;
    if (test.is_array() && !needsObject)
        return {.stops = readStops(sheet.family, test),
                .playsPaidReels = sheet.family == SlotFamily::DezeVivor};
    if (!test.is_object() || !(needsObject || sheet.family == SlotFamily::Vivodo))
        throw DocumentError("a forced outcome of another family's form");

    ForcedSpin forced;
    if (const Json* stops = findMember(test, "stops")) forced.stops = readStops(sheet.family, *stops);
    if (sheet.family == SlotFamily::ZuraRuza) {
        forced.reelSet = reelSetFromName(readText(test, "reel_set"));
        if (!forced.reelSet) throw DocumentError("\"reel_set\" is neither \"wild\" nor \"bonus\"");
    }
    if (const Json* mystery = findMember(test, "ss")) {
        forced.mystery = symbolFromName(sheet.family, toText(*mystery, "ss"));
        if (forced.mystery == noSymbol) throw DocumentError("\"ss\" names an unknown symbol");
    }
    if (const auto* rezez = std::get_if<RezezSheet>(&sheet.game)) {
        if (!forced.stops) throw DocumentError("\"stops\" is missing");
        if (const Json* feature = findMember(test, "feature"))
            forced.feature = readCloneFeature(*rezez, *feature);
    }
    return forced;
}

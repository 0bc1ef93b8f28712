#include "machines/spin/sheet.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

#include "base/number_text.h"

namespace {

template <class... Arguments>
[[noreturn]] void refuse(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    throw DocumentError("pay table: " + fmt::format(text, std::forward<Arguments>(arguments)...));
}

// One sheet and its family: every reading names the key that is wrong.
class SheetReader {
public:
    SheetReader(SlotFamily family, const Json& sheet)
        : family_(family), sheet_(sheet), window_(windowSize(family)) {}

    int number(std::string_view key) const { return atLeastZero(readInt(sheet_, key), key); }

    double chance(std::string_view key) const {
        const double value = readDouble(sheet_, key);
        if (!(value >= 0 && value <= 1)) refuse("\"{}\" is no chance between 0 and 1: {}", key, value);
        return value;
    }

    SymbolId symbol(const Json& value, std::string_view key) const {
        const std::string name = toText(value, key);
        const SymbolId found = symbolFromName(family_, name);
        if (found == noSymbol) refuse("\"{}\" has an unknown symbol \"{}\"", key, name);
        return found;
    }

    Strips strips(std::string_view key) const {
        const Json reels = readList(sheet_, key);
        if (static_cast<int>(reels.size()) != window_.reels)
            refuse("\"{}\" has {} strips for {} reels", key, reels.size(), window_.reels);
        Strips strips;
        for (const Json& reel : reels) strips.push_back(strip(reel, key));
        return strips;
    }

    void readLines(LineSheet& game) const {
        game.pays = pays();
        for (const Json& line : readList(sheet_, "lines")) game.lines.push_back(payLine(line));
        if (game.lines.empty()) refuse("\"lines\" is empty");
    }

    PayTable pays() const {
        PayTable table;
        const Json payTable = readObject(sheet_, "paytable");
        for (const auto& [name, counts] : payTable.items()) {
            const SymbolId paying = symbol(name, "paytable");
            if (!counts.is_object()) refuse("\"paytable\".\"{}\" is no object", name);
            for (const auto& [count, pay] : counts.items())
                table.set(paying, countKey(count, PayTable::maxCount, name),
                          atLeastZero(toInt(pay, "paytable." + name), name));
        }
        return table;
    }

    WeightedSymbols weights(std::string_view key) const {
        WeightedSymbols weighted;
        const Json members = readObject(sheet_, key);
        for (const auto& [name, weight] : members.items()) {
            if (name == "SS") refuse("\"{}\" names the mystery symbol itself", key);
            weighted.symbols.push_back(symbol(name, key));
            weighted.weights.push_back(atLeastZero(toInt(weight, key), key));
        }
        const auto& weights = weighted.weights;
        const std::int64_t total = std::accumulate(weights.begin(), weights.end(), std::int64_t{0});
        if (total <= 0 || total > maxNumber) refuse("\"{}\" has the total weight {}", key, total);
        return weighted;
    }

    // Scatter count to free spins.
    std::array<int, GeishaSheet::maxScatters + 1> awards(std::string_view key) const {
        std::array<int, GeishaSheet::maxScatters + 1> awards{};
        const Json members = readObject(sheet_, key);
        for (const auto& [count, spins] : members.items())
            awards[countKey(count, GeishaSheet::maxScatters, key)] = atLeastZero(toInt(spins, key), key);
        return awards;
    }

    std::vector<RezezSheet::ReelMask> masks(std::string_view key) const {
        std::vector<RezezSheet::ReelMask> masks;
        for (const Json& mask : readList(sheet_, key)) masks.push_back(reelMask(toText(mask, key)));
        if (masks.empty()) refuse("\"{}\" is empty", key);
        return masks;
    }

    static RezezSheet::ReelMask reelMask(std::string_view text) {
        RezezSheet::ReelMask mask{};
        if (text.size() > mask.size() || text.find_first_not_of("01") != text.npos)
            refuse("\"{}\" is no mask of reels", text);
        for (std::size_t reel = 0; reel < text.size(); ++reel) mask[reel] = text[reel] == '1';
        return mask;
    }

    void readCloneColumns(RezezSheet& game) const {
        const Json columns = readObject(sheet_, "feature_symbol_sets");
        for (const auto& [name, column] : columns.items()) {
            if (!column.is_array() || column.size() != maxRows)
                refuse("\"feature_symbol_sets\".\"{}\" is no column of {} symbols", name, maxRows);
            for (int row = 0; row < maxRows; ++row)
                game.featureColumns[name][row] = symbol(column[row], "feature_symbol_sets");
        }
        for (const Json& name : readList(sheet_, "feature_symbols_weighted")) {
            game.featureSymbols.push_back(toText(name, "feature_symbols_weighted"));
            if (!game.featureColumns.contains(game.featureSymbols.back()))
                refuse("\"feature_symbol_sets\" lacks \"{}\"", game.featureSymbols.back());
        }
        if (game.featureSymbols.empty()) refuse("\"feature_symbols_weighted\" is empty");
    }

    int wildPercent() const { return readInt(readObject(sheet_, "reel_weights"), "wild"); }

    void readPicks(ZuraRuzaSheet& game) const {
        const Json prizes = readObject(sheet_, "bonus_game_values");
        for (const auto& [name, prize] : prizes.items()) game.prizes[name] = pickPrize(name, prize);
        const Json offers = readObject(sheet_, "bonus_game_items");
        for (const auto& [count, items] : offers.items()) {
            auto& offered = game.items[countKey(count, PayTable::maxCount, "bonus_game_items")];
            for (const Json& item : items) offered.push_back(toText(item, "bonus_game_items"));
            for (const std::string& item : offered)
                if (!game.prizes.contains(item)) refuse("\"bonus_game_values\" lacks \"{}\"", item);
        }
    }

private:
    static constexpr int maxNumber = 1'000'000'000;

    static int atLeastZero(int value, std::string_view key) {
        if (value < 0 || value > maxNumber) refuse("\"{}\" holds {}", key, value);
        return value;
    }

    static int countKey(std::string_view text, int highest, std::string_view key) {
        const auto count = parseWhole(text);
        if (!count || *count < 1 || *count > highest)
            refuse("\"{}\" has no use for the count \"{}\"", key, text);
        return static_cast<int>(*count);
    }

    Strip strip(const Json& reel, std::string_view key) const {
        if (!reel.is_array() || reel.empty()) refuse("\"{}\" has an empty strip", key);
        Strip strip;
        for (const Json& name : reel) {
            strip.push_back(symbol(name, key));
            if (!canStandOnStrip(strip.back()))
                refuse("\"{}\": \"{}\" cannot stand on a strip", key, toText(name, key));
        }
        return strip;
    }

    // "ANY" and the whole pictures only pay; a ZuraRuza "Wild" has no image of its own but does land.
    bool canStandOnStrip(SymbolId symbol) const {
        return symbol == wildSymbol(family_) ||
               getSymbolIndexFromName(family_, symbolName(family_, symbol)) >= 0;
    }

    PayLine payLine(const Json& rows) const {
        if (!rows.is_array() || static_cast<int>(rows.size()) != window_.reels)
            refuse("\"lines\": {} is no row for each of {} reels", compactJson(rows), window_.reels);
        PayLine line{};
        for (int reel = 0; reel < window_.reels; ++reel) {
            const int row = toInt(rows[reel], "lines");
            if (row < 0 || row >= window_.rows) refuse("\"lines\": row {} is outside the window", row);
            line[reel] = static_cast<std::uint8_t>(row);
        }
        return line;
    }

    static PickPrize pickPrize(const std::string& name, const Json& value) {
        if (!value.is_object()) refuse("\"bonus_game_values\".\"{}\" is no object", name);
        PickPrize prize{readText(value, "type", "") == "freespins"};
        prize.multiplier = readDouble(value, "multiplier", 0);
        if (prize.isFreeSpins) prize.freeSpins = atLeastZero(readInt(value, "count"), name);
        if (!(prize.multiplier >= 0)) refuse("\"bonus_game_values\".\"{}\" has a negative multiplier", name);
        return prize;
    }

    SlotFamily family_;
    const Json& sheet_;
    WindowSize window_;
};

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
    return {from.pays(), from.strips("reels_normal"), from.strips("reels_free"), from.awards("free_spins"),
            from.awards("free_spins_retrigger")};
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
            return readLineGame<RaravSheet>(from);
        case SlotFamily::Rezez:
            return readLineGame<RezezSheet>(from);
        case SlotFamily::Geisha:
            return readWaysGame(from);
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

int SpinSheet::lineCount() const {
    return std::visit(
        [](const auto& sheet) {
            if constexpr (requires { sheet.lines; }) return static_cast<int>(sheet.lines.size());
            return 0;
        },
        game);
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

CloneFeature readCloneFeature(const RezezSheet& sheet, const Json& feature) {
    const std::string symbols = readText(feature, "symbols");
    const auto column = sheet.featureColumns.find(symbols);
    if (column == sheet.featureColumns.end())
        throw DocumentError("\"feature_symbol_sets\" lacks \"" + symbols + '"');
    return {SheetReader::reelMask(readText(feature, "reels")), column->second};
}

ForcedSpin readForcedSpin(const SpinSheet& sheet, const Json& test) {
    const bool needsObject = sheet.family == SlotFamily::ZuraRuza || sheet.family == SlotFamily::Rezez;
    if (test.is_array() && !needsObject) return {readStops(sheet.family, test)};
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

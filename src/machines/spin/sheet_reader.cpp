#include "machines/spin/sheet_reader.h"

#include <numeric>

#include "base/number_text.h"

double SheetReader::chance(std::string_view key) const {
    const double value = readDouble(sheet_, key);
    if (!(value >= 0 && value <= 1)) refuse("\"{}\" is no chance between 0 and 1: {}", key, value);
    return value;
}

SymbolId SheetReader::symbol(const Json& value, std::string_view key) const {
    const std::string name = toText(value, key);
    const SymbolId found = symbolFromName(family_, name);
    if (found == noSymbol) refuse("\"{}\" has an unknown symbol \"{}\"", key, name);
    return found;
}

MysterySymbols SheetReader::mystery() const {
    const Json* names = findMember(sheet_, "ss");
    return names ? readMysterySymbols(family_, *names, "ss") : allReels(noSymbol);
}

Strips SheetReader::strips(std::string_view key) const {
    const Json reels = readList(sheet_, key);
    if (static_cast<int>(reels.size()) != window_.reels)
        refuse("\"{}\" has {} strips for {} reels", key, reels.size(), window_.reels);
    Strips strips;
    for (const Json& reel : reels) strips.push_back(strip(reel, key));
    return strips;
}

void SheetReader::readLines(LineSheet& game) const {
    game.pays = pays();
    for (const Json& line : readList(sheet_, "lines")) game.lines.push_back(payLine(line));
    if (game.lines.empty()) refuse("\"lines\" is empty");
}

PayTable SheetReader::pays() const {
    PayTable table;
    const Json payTable = readObject(sheet_, "paytable");
    for (const auto& [name, counts] : payTable.items()) {
        const SymbolId paying = symbol(name, "paytable");
        if (!counts.is_object()) refuse("\"paytable\".\"{}\" is no object", name);
        for (const auto& [count, pay] : counts.items()) {
            const double value = toDouble(pay, "paytable." + name);
            if (!(value >= 0 && value <= maxNumber)) refuse("\"{}\" holds {}", name, value);
            if (name != blankSymbol) table.set(paying, countKey(count, PayTable::maxCount, name), value);
        }
    }
    return table;
}

WeightedSymbols SheetReader::weights(std::string_view key) const {
    WeightedSymbols weighted;
    const Json members = readObject(sheet_, key);
    for (const auto& [name, weight] : members.items()) {
        if (name == "SS") refuse("\"{}\" names the mystery symbol itself", key);
        weighted.symbols.push_back(symbol(name, key));
        weighted.weights.push_back(atLeastZero(toInt(weight, key), key));
    }
    checkTotal(weighted.weights, key);
    return weighted;
}

std::vector<int> SheetReader::readWeights(const Json& list, std::size_t count, std::string_view key) {
    if (!list.is_array() || list.size() != count) refuse("\"{}\" is no list of {} weights", key, count);
    std::vector<int> weights;
    for (const Json& weight : list) weights.push_back(atLeastZero(toInt(weight, key), key));
    checkTotal(weights, key);
    return weights;
}

void SheetReader::checkTotal(std::span<const int> weights, std::string_view key) {
    const std::int64_t total = std::accumulate(weights.begin(), weights.end(), std::int64_t{0});
    if (total <= 0 || total > maxNumber) refuse("\"{}\" has the total weight {}", key, total);
}

void SheetReader::readAwards(std::string_view key, std::span<int> awards) const {
    const Json members = readObject(sheet_, key);
    const int highest = static_cast<int>(awards.size()) - 1;
    for (const auto& [count, spins] : members.items())
        awards[countKey(count, highest, key)] = atLeastZero(toInt(spins, key), key);
}

std::array<int, GeishaSheet::maxScatters + 1> SheetReader::awards(std::string_view key) const {
    std::array<int, GeishaSheet::maxScatters + 1> awards{};
    readAwards(key, awards);
    return awards;
}

std::vector<ReelMask> SheetReader::masks(std::string_view key) const {
    std::vector<ReelMask> masks;
    for (const Json& mask : readList(sheet_, key)) masks.push_back(reelMask(toText(mask, key)));
    if (masks.empty()) refuse("\"{}\" is empty", key);
    return masks;
}

ReelMask SheetReader::reelMask(std::string_view text) {
    ReelMask mask{};
    if (text.size() > mask.size() || text.find_first_not_of("01") != text.npos)
        refuse("\"{}\" is no mask of reels", text);
    for (std::size_t reel = 0; reel < text.size(); ++reel) mask[reel] = text[reel] == '1';
    return mask;
}

void SheetReader::readCloneColumns(RezezSheet& game) const {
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

void SheetReader::readPicks(ZuraRuzaSheet& game) const {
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

int SheetReader::atLeastZero(int value, std::string_view key) {
    if (value < 0 || value > maxNumber) refuse("\"{}\" holds {}", key, value);
    return value;
}

int SheetReader::countKey(std::string_view text, int highest, std::string_view key) {
    const auto count = parseWhole(text);
    if (!count || *count < 1 || *count > highest) refuse("\"{}\" has no use for the count \"{}\"", key, text);
    return static_cast<int>(*count);
}

Strip SheetReader::strip(const Json& reel, std::string_view key) const {
    if (!reel.is_array() || reel.empty()) refuse("\"{}\" has an empty strip", key);
    Strip strip;
    for (const Json& name : reel) {
        strip.push_back(symbolFromStripName(family_, toText(name, key)));
        if (strip.back() == noSymbol) refuse("\"{}\" has an unknown symbol \"{}\"", key, toText(name, key));
        if (!canStandOnStrip(strip.back()))
            refuse("\"{}\": \"{}\" cannot stand on a strip", key, toText(name, key));
    }
    return strip;
}

bool SheetReader::canStandOnStrip(SymbolId symbol) const {
    const std::string_view name = symbolName(family_, symbol);
    return symbol == wildSymbol(family_) || name == blankSymbol || getSymbolIndexFromName(family_, name) >= 0;
}

PayLine SheetReader::payLine(const Json& rows) const {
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

PickPrize SheetReader::pickPrize(const std::string& name, const Json& value) {
    if (!value.is_object()) refuse("\"bonus_game_values\".\"{}\" is no object", name);
    PickPrize prize{readText(value, "type", "") == "freespins"};
    prize.multiplier = readDouble(value, "multiplier", 0);
    if (prize.isFreeSpins) prize.freeSpins = atLeastZero(readInt(value, "count"), name);
    if (!(prize.multiplier >= 0)) refuse("\"bonus_game_values\".\"{}\" has a negative multiplier", name);
    return prize;
}

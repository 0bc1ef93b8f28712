#include "pay_table_pages.h"

#include <fmt/format.h>

#include <algorithm>

#include "symbols.h"

namespace {

std::string shown(double value) { return fmt::format("{:.1f}", value); }

Json sheetOf(const Machine& machine) {
    const Json* data = findMember(machine.row, "gen2data");
    const Json* sheet = data ? findMember(*data, "gen2pars") : nullptr;
    const Json* tables = sheet ? findMember(*sheet, "pars") : nullptr;  // ThirdParty keeps them apart
    return tables ? *tables : sheet ? *sheet : Json::object();
}

Layer caption(const std::string& text, double x, double y, double size, double room) {
    return {"caption", {{"text", text}, {"size", shown(size)}, {"room", shown(room)}}, x, y};
}

// ---- What a page tells
struct Topics {
    bool majors = false, minors = false, lines = false;
    std::vector<std::string> rules;  // keys of content/art/rules.json
};

bool holds(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

Topics topicsOf(const std::string& key) {
    static const std::map<std::string, std::string, std::less<>> numbered{
        {"_01", "rules"}, {"_02", "free"}, {"_03", "pay"}, {"_04", "line"}};
    const auto number =
        numbered.find(std::string_view(key).substr(key.size() - std::min<std::size_t>(key.size(), 3)));
    const std::string_view page =
        number != numbered.end() ? std::string_view(number->second)
                                 : std::string_view(key).substr(std::min(key.find("_info_"), key.size()));
    if (holds(page, "line")) return {.lines = true};
    if (holds(page, "major")) return {.majors = true};
    if (holds(page, "minor")) return {.minors = true};
    if (holds(page, "pay")) return {.majors = true, .minors = true};
    if (holds(page, "walking")) return {.rules = {"walking"}};
    if (holds(page, "sticky")) return {.rules = {"sticky"}};
    if (holds(page, "free") || holds(page, "feature") || key.ends_with("_bonus_rules"))
        return {.rules = {"free"}};
    return {.rules = {"basics"}};
}

// What no page has by its name goes to the first page of rules, and lines to the pays.
Topics allTopicsOf(const Machine& machine, const std::string& key) {
    Topics topics = topicsOf(key);
    std::vector<std::string> told;
    std::string firstRules;
    bool lines = false;
    for (const ArtPiece& piece : machine.pictures) {
        if (piece.role != ArtRole::payTablePage) continue;
        const Topics other = topicsOf(piece.key);
        told.insert(told.end(), other.rules.begin(), other.rules.end());
        if (firstRules.empty() && !other.rules.empty()) firstRules = piece.key;
        lines |= other.lines;
    }
    if (key == firstRules)
        for (const char* topic : {"basics", "free", "walking", "sticky"})
            if (std::find(told.begin(), told.end(), topic) == told.end()) topics.rules.push_back(topic);
    const bool hasLines = findMember(sheetOf(machine), "lines") != nullptr;
    if (topics.majors && topics.minors) topics.lines = hasLines && !lines;
    return topics;
}

// ---- Pays
// In a picture of its own, with room for its glow.
Layer alone(Layer symbol) {
    symbol.width = 200 * symbol.scale;
    symbol.height = 170 * symbol.scale;
    return symbol;
}

// What a cell adds to a line of the symbol. VodiDore counts twins, and wilds among pictures, as two.
int worthOnLine(SlotFamily family, std::string_view cell, std::string_view symbol) {
    if (cell == symbol) return 1;
    if (family != SlotFamily::VodiDore) return 0;
    if (cell == "W") return symbol.starts_with('P') ? 2 : 1;
    return cell.substr(1) == symbol ? 2 : 0;
}

int mostOnReel(SlotFamily family, const Strip& strip, std::string_view symbol) {
    int most = 0;
    for (const SymbolId cell : strip)
        most = std::max(most, worthOnLine(family, symbolName(family, cell), symbol));
    return most;
}

struct Entry {
    std::string symbol;
    std::vector<std::pair<std::string, std::string>> pays;  // count and pay, best first
    double best = 0;
};

bool isCard(const std::string& symbol) {
    return symbol.size() == 1 || symbol == "10" || symbol.starts_with("Minor") || symbol.starts_with("L");
}

Entry entryOf(const std::string& symbol, const Json& pays, int mostOnLine) {
    Entry entry{symbol, {}};
    for (const auto& [count, pay] : pays.items()) {
        if (toDouble(pay, count) <= 0 || toInt(Json(count), symbol) > mostOnLine) continue;
        entry.pays.insert(entry.pays.begin(), {count, toText(pay, count)});
        entry.best = std::max(entry.best, toDouble(pay, count));
    }
    return entry;
}

std::vector<Entry> paysOf(const Machine& machine, const Topics& topics) {
    std::vector<Entry> entries;
    const Json table = readObject(sheetOf(machine), "paytable", Json::object());
    if (table.empty()) return entries;
    const SpinSheet sheet = readSpinSheet(machine.family, machine.row.at("gen2data").at("gen2pars"));
    const bool bars = windowSize(machine.family).reels == 3;
    for (const auto& [symbol, pays] : table.items()) {
        const bool minor = !bars && isCard(symbol) && symbol != "W";
        if (!(minor ? topics.minors : topics.majors)) continue;
        Entry entry = entryOf(symbol, pays, mostOnLine(sheet, symbol));
        if (!entry.pays.empty()) entries.push_back(std::move(entry));
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
        return a.best != b.best ? a.best > b.best : a.symbol < b.symbol;
    });
    return entries;
}

struct Area {
    double x, y, width, height;
};

void addEntry(std::vector<Layer>& layers, const Machine& machine, const Json& recipes, const Entry& entry,
              const Area& area) {
    Layer symbol = symbolLayer(machine, entry.symbol, recipes, 190, 156);
    symbol.scale = std::min(area.width * .45 / 190, area.height * .94 / 156);
    symbol.x = area.x + area.width * .46 - 98 * symbol.scale;
    symbol.y = area.y + area.height / 2;
    // Long lists stand in two columns, so that they can be read.
    const std::size_t columns = entry.pays.size() > 5 ? 2 : 1,
                      rows = (entry.pays.size() + columns - 1) / columns;
    const double room = area.width * .54 / columns;
    const double step =
        std::min({38.0, area.height / (rows + .2), columns > 1 ? room / 3.6 : area.width / 6});
    for (std::size_t i = 0; i < entry.pays.size(); ++i) {
        const double column = i / rows, line = i % rows;
        const double left = area.x + area.width * .46 + 6 + step * .5 + column * room;
        layers.push_back({"payline",
                          {{"count", entry.pays[i].first},
                           {"pay", entry.pays[i].second},
                           {"size", shown(step * .84)},
                           {"room", shown(room - 6 - step * 1.6)}},
                          left,
                          symbol.y + step * (line - (rows - 1) / 2.0)});
    }
    layers.push_back(alone(std::move(symbol)));
}

// As many columns as make the entries largest.
int columnsFor(std::size_t count, const Area& area) {
    int best = 1;
    double bestSize = 0;
    for (int columns = 1; columns <= 5; ++columns) {
        const double rows = (count + columns - 1) / columns;
        const double size = std::min(area.width / columns / 2.1, area.height / rows / 1.0);
        if (size > bestSize + .5) best = columns, bestSize = size;
    }
    return best;
}

void addPays(std::vector<Layer>& layers, const Machine& machine, const Topics& topics, const Json& recipes,
             const Area& area) {
    const std::vector<Entry> entries = paysOf(machine, topics);
    if (entries.empty()) return;
    const int columns = columnsFor(entries.size(), area), rows = (entries.size() + columns - 1) / columns;
    const double width = area.width / columns, height = std::min(area.height / rows, 190.0);
    const double top = area.y + (area.height - height * rows) / 2;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const int row = i / columns, inRow = std::min<int>(columns, entries.size() - row * columns);
        const double left = area.x + (area.width - inRow * width) / 2;
        addEntry(layers, machine, recipes, entries[i],
                 {left + width * (i % columns), top + height * row, width, height});
    }
}

// ---- Lines
constexpr double lineCell = 22;  // as the piece "linegrid" draws them
constexpr double smallestLetters = 16;

void addLine(std::vector<Layer>& layers, const WindowSize& window, const Json& line, std::size_t number,
             double x, double y, double scale) {
    static constexpr std::string_view colours[] = {"#ffe45a", "#7af06a", "#5ac8ff",
                                                   "#ff7a9a", "#d08aff", "#ffa04a"};
    layers.push_back({"linegrid",
                      {{"reels", fmt::format("{}", window.reels)},
                       {"rows", fmt::format("{}", window.rows)},
                       {"number", fmt::format("{}", number + 1)},
                       {"size", shown(std::max(18.0, smallestLetters / scale))}},
                      x,
                      y,
                      scale});
    const std::string colour(colours[number % std::size(colours)]);
    for (std::size_t reel = 0; reel < line.size(); ++reel)
        layers.push_back({"linecell",
                          {{"colour", colour}},
                          x + reel * lineCell * scale,
                          y + toInt(line[reel], "lines") * lineCell * scale,
                          scale});
}

// Where several pages tell of lines, each shows its part of them.
std::pair<std::size_t, std::size_t> linesOn(const Machine& machine, const std::string& key,
                                            std::size_t count) {
    std::size_t pages = 0, page = 0;
    for (const ArtPiece& piece : machine.pictures) {
        if (piece.role != ArtRole::payTablePage || !topicsOf(piece.key).lines) continue;
        if (piece.key == key) page = pages;
        ++pages;
    }
    if (pages < 2) return {0, count};
    return {count * page / pages, count * (page + 1) / pages};
}

void addLines(std::vector<Layer>& layers, const Machine& machine, const std::string& key, const Area& area) {
    const Json lines = readList(sheetOf(machine), "lines", Json::array());
    const auto [first, end] = linesOn(machine, key, lines.size());
    const std::size_t count = end - first;
    if (count == 0) return;
    const WindowSize window = windowSize(machine.family);
    const double gridWidth = window.reels * lineCell + 46, gridHeight = window.rows * lineCell + 22;
    int columns = 1;
    double scale = 0;
    for (int tried = 1; tried <= 10; ++tried) {
        const double rows = (count + tried - 1) / tried;
        const double size = std::min({area.width / tried / gridWidth, area.height / rows / gridHeight, 2.2});
        if (size > scale + .01) columns = tried, scale = size;
    }
    const int rows = (count + columns - 1) / columns;
    const double stepX = area.width / columns,
                 stepY = std::min(area.height / rows, gridHeight * scale * 1.15);
    for (std::size_t i = 0; i < count; ++i)
        addLine(layers, window, lines[first + i], first + i,
                area.x + stepX * (i % columns + .5) - (window.reels * lineCell / 2 - 12) * scale,
                area.y + (area.height - stepY * rows) / 2 + stepY * (i / columns + .5) -
                    window.rows * lineCell / 2 * scale,
                scale);
}

// ---- Rules
std::string numbersOf(const Json& value) {
    if (!value.is_structured()) return toText(value, "free_spins");
    std::vector<std::string> numbers;
    for (const auto& [count, spins] : value.items())
        if (toDouble(spins, count) > 0) numbers.push_back(toText(spins, count));
    std::string text;
    for (std::size_t left = numbers.size(); const std::string& number : numbers)
        text += number + (--left > 1 ? ", " : left == 1 ? " or " : "");
    return text;
}

std::string filledIn(const std::string& text, const Json& sheet) {
    return fillIn(text, [&](std::string_view name) {
        const Json* value = findMember(sheet, name);
        return value ? numbersOf(*value) : "some";
    });
}

void addRules(std::vector<Layer>& layers, const Machine& machine, const Topics& topics, const Json& recipes,
              const Json& rules, const Area& area) {
    std::vector<Json> rows;
    for (const std::string& topic : topics.rules)
        for (const Json& rule : readList(rules, topic, Json::array())) rows.push_back(rule);
    const Json sheet = sheetOf(machine);
    const double height = std::min(150.0, area.height / std::max<std::size_t>(rows.size(), 1));
    double y = area.y + (area.height - height * rows.size()) / 2 + height / 2;
    for (const Json& rule : rows) {
        Layer symbol = symbolLayer(machine, readText(rule, "symbol"), recipes, 190, 156);
        symbol.x = area.x + 130;
        symbol.y = y;
        symbol.scale = height * .92 / 156;
        layers.push_back(alone(std::move(symbol)));
        const Json& text = rule.at("text");
        const double size = std::min(36.0, height * .27);
        for (std::size_t line = 0; line < text.size(); ++line)
            layers.push_back(caption(filledIn(text[line], sheet), area.x + 240 + (area.width - 260) / 2,
                                     y + size * 1.25 * (line - (text.size() - 1) / 2.0), size,
                                     area.width - 270));
        y += height;
    }
}

// Where a line costs one chip, or where ways pay the table as it stands.
std::string betNote(const Machine& machine) {
    const Json lines = readList(sheetOf(machine), "lines", Json::array());
    const Json data = readObject(machine.row, "gen2data", Json::object());
    const int bet = lines.empty() ? readInt(data, "betBase", 0) : static_cast<int>(lines.size());
    return fmt::format("The numbers are for a bet of {} chips and grow with it.", bet);
}

std::string headOf(const Topics& topics, const Machine& machine) {
    if (topics.lines && !topics.majors) return "PAY LINES";
    if (topics.rules.empty()) return "PAY TABLE";
    if (topics.rules[0] == "free") return "FREE SPINS";
    if (topics.rules[0] == "walking") return "WALKING WILDS";
    if (topics.rules[0] == "sticky") return "STICKY WILDS";
    return machine.values.at("upper") + " " + machine.values.at("lower");
}

// A family that plays like another names that one.
const Json& rulesOf(const Json& allRules, std::string_view family) {
    const Json& rules = allRules.at(std::string(family));
    return rules.is_string() ? rulesOf(allRules, rules.get<std::string>()) : rules;
}

}  // namespace

int mostOnLine(const SpinSheet& sheet, std::string_view symbol) {
    const SlotFamily family = sheet.family;
    const bool isWild = symbol == symbolName(family, wildSymbol(family)) || symbol == "WP1";
    if (!isWild && family != SlotFamily::VodiDore) return PayTable::maxCount;
    int longest = 0;
    for (int set = 0; set < 4; ++set) {
        int length = 0;
        for (const Strip& strip : reelStripSet(sheet, set)) {
            const int more = mostOnReel(family, strip, symbol);
            if (more == 0 && family != SlotFamily::ThirdParty)
                break;  // whose wilds count wherever they stand
            length += more;
        }
        longest = std::max(longest, length);
    }
    return longest;
}

std::vector<Layer> payTablePage(const Machine& machine, const std::string& key, const Json& recipes,
                                const Json& allRules, double width, double height) {
    const Topics topics = allTopicsOf(machine, key);
    const Json& rules = rulesOf(allRules, familyName(machine.family));
    std::vector<Layer> layers{{"page", {{"head", headOf(topics, machine)}}}};
    const Area area{36, 96, width - 72, height - 122};
    if (!topics.rules.empty()) addRules(layers, machine, topics, recipes, rules, area);
    if (topics.majors || topics.minors) {
        const double part = topics.lines ? .6 : 1;
        constexpr double notes = 56;
        layers.push_back(caption(readText(rules, "note"), width / 2, height - 60, 24, width - 100));
        layers.push_back(caption(betNote(machine), width / 2, height - 32, 24, width - 100));
        addPays(layers, machine, topics, recipes, {area.x, area.y, area.width * part, area.height - notes});
        if (topics.lines)
            addLines(layers, machine, key,
                     {area.x + area.width * part, area.y, area.width * (1 - part), area.height - notes});
    } else if (topics.lines)
        addLines(layers, machine, key, area);
    return layers;
}

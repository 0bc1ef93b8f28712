#include "pay_table_pages.h"

#include <fmt/format.h>

#include "symbols.h"

namespace {

Json sheetOf(const Machine& machine) {
    const Json* data = findMember(machine.row, "gen2data");
    const Json* sheet = data ? findMember(*data, "gen2pars") : nullptr;
    return sheet ? *sheet : Json::object();
}

Layer caption(const std::string& text, double x, double y, double size, double room = 0) {
    return {"caption",
            {{"text", text}, {"size", fmt::format("{}", size)}, {"room", fmt::format("{}", room)}},
            x,
            y};
}

struct Entry {
    std::string symbol;
    std::vector<std::pair<std::string, std::string>> pays;  // count and pay, best first
};

std::vector<Entry> paysOf(const Machine& machine) {
    std::vector<Entry> entries;
    const Json table = readObject(sheetOf(machine), "paytable", Json::object());
    for (const MachineSymbol& symbol : symbolsOf(machine)) {
        const Json* pays = findMember(table, symbol.name);
        if (!pays) continue;
        Entry entry{symbol.name, {}};
        for (const auto& [count, pay] : pays->items())
            if (toDouble(pay, count) > 0) entry.pays.insert(entry.pays.begin(), {count, toText(pay, count)});
        if (!entry.pays.empty()) entries.push_back(std::move(entry));
    }
    return entries;
}

void addPays(std::vector<Layer>& layers, const Machine& machine, const Json& recipes, double width,
             double height) {
    const std::vector<Entry> entries = paysOf(machine);
    const int columns = entries.size() > 8 ? 4 : 3;
    const double cellWidth = (width - 60) / columns;
    const double rows = (entries.size() + columns - 1) / columns,
                 cellHeight = std::min(165.0, (height - 130) / rows);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const double x = 30 + cellWidth * (i % columns), y = 100 + cellHeight * (i / columns + .5);
        Layer symbol = symbolLayer(machine, entries[i].symbol, recipes, 190, 156);
        symbol.x = x + cellWidth * .3;
        symbol.y = y;
        symbol.scale = std::min(cellWidth * .5 / 190, cellHeight * .92 / 156);
        layers.push_back(symbol);
        const double step = std::min(34.0, cellHeight / (entries[i].pays.size() + .4));
        for (std::size_t line = 0; line < entries[i].pays.size(); ++line)
            layers.push_back({"payline",
                              {{"count", entries[i].pays[line].first},
                               {"pay", entries[i].pays[line].second},
                               {"size", fmt::format("{:.1f}", step * .8)}},
                              x + cellWidth * .62,
                              y + step * (line - (entries[i].pays.size() - 1) / 2.0)});
    }
}

void addLines(std::vector<Layer>& layers, const Machine& machine, double width, double height) {
    const Json lines = readList(sheetOf(machine), "lines", Json::array());
    if (lines.empty()) return;
    static constexpr std::string_view colours[] = {"#ffe45a", "#7af06a", "#5ac8ff",
                                                   "#ff7a9a", "#d08aff", "#ffa04a"};
    const WindowSize window = windowSize(machine.family);
    const int columns = lines.size() > 20  ? 8
                        : lines.size() > 9 ? 6
                                           : 3,
              rows = (lines.size() + columns - 1) / columns;
    const double roomX = (width - 70) / columns, roomY = (height - 130) / rows;
    const double scale =
        std::min({(roomX - 50) / (window.reels * 22), (roomY - 16) / (window.rows * 22), 2.4});
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const std::string colour(colours[i % std::size(colours)]);
        const double x = 50 + roomX * (i % columns) + (roomX - 40 - window.reels * 22 * scale) / 2 + 10;
        const double y = 105 + roomY * (i / columns) + (roomY - window.rows * 22 * scale) / 2;
        layers.push_back({"linegrid",
                          {{"reels", fmt::format("{}", window.reels)},
                           {"rows", fmt::format("{}", window.rows)},
                           {"number", fmt::format("{}", i + 1)}},
                          x,
                          y,
                          scale});
        for (std::size_t reel = 0; reel < lines[i].size(); ++reel)
            layers.push_back({"linecell",
                              {{"colour", colour}},
                              x + reel * 22 * scale,
                              y + toInt(lines[i][reel], "lines") * 22 * scale,
                              scale});
    }
}

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

}  // namespace

std::vector<Layer> payTablePage(const Machine& machine, const std::string& key, int, const Json& recipes,
                                double width, double height) {
    const std::string info = key.substr(std::min(key.find("_info_"), key.size()));
    if (holds(info, "line")) {
        std::vector<Layer> layers{{"page", {{"head", "PAY LINES"}}}};
        addLines(layers, machine, width, height);
        return layers;
    }
    std::vector<Layer> layers{
        {"page", {{"head", machine.values.at("upper") + " " + machine.values.at("lower")}}}};
    if (holds(info, "pay") || holds(info, "major") || holds(info, "minor"))
        addPays(layers, machine, recipes, width, height);
    else
        layers.push_back(caption("Rules", width / 2, height / 2, 30));
    return layers;
}

#include "symbols.h"

#include <fmt/format.h>

namespace {

using SymbolTable = std::map<std::string, std::string, std::less<>>;

// "picture 0" is the machine's best picture; "rank A" a card; "tall 0 2" the third quarter of a picture that
// is four cells high.
const SymbolTable& tableOf(const Machine& machine) {
    static const SymbolTable bars{{"D", "picture 0"}, {"R", "picture 1"}, {"W", "picture 2"},
                                  {"BL", "blank"},    {"BBB", "bars 3"},  {"BB", "bars 2"},
                                  {"B", "bars 1"},    {"ANY", "anybars"}};
    static const SymbolTable others{{"P1", "picture 0"},
                                    {"P2", "picture 1"},
                                    {"P3", "picture 2"},
                                    {"P4", "picture 3"},
                                    {"P5", "picture 4"},
                                    {"2P1", "twin 0"},
                                    {"2P2", "twin 1"},
                                    {"2P3", "twin 2"},
                                    {"2P4", "twin 3"},
                                    {"PIC1", "picture 0"},
                                    {"PIC2", "picture 1"},
                                    {"PIC3", "picture 2"},
                                    {"PIC4", "picture 3"},
                                    {"PIC5", "picture 4"},
                                    {"Major1", "picture 0"},
                                    {"Major2", "picture 1"},
                                    {"Major3", "picture 2"},
                                    {"Major4", "picture 3"},
                                    {"Major5", "picture 4"},
                                    {"Minor1", "rank A"},
                                    {"Minor2", "rank K"},
                                    {"Minor3", "rank Q"},
                                    {"Minor4", "rank J"},
                                    {"Minor5", "rank 10"},
                                    {"A", "rank A"},
                                    {"K", "rank K"},
                                    {"Q", "rank Q"},
                                    {"J", "rank J"},
                                    {"T", "rank 10"},
                                    {"10", "rank 10"},
                                    {"N", "rank 9"},
                                    {"W", "special wild WILD"},
                                    {"WILD", "special wild WILD"},
                                    {"WalkingWild", "special wild WILD"},
                                    {"StickyWild", "special sticky WILD"},
                                    {"WP1", "special sticky WILD"},
                                    {"Wild", "special wild WILD"},
                                    {"AA", "picture 0"},
                                    {"BB", "picture 1"},
                                    {"CC", "picture 2"},
                                    {"DD", "picture 3"},
                                    {"EE", "rank A"},
                                    {"FF", "rank K"},
                                    {"GG", "rank Q"},
                                    {"JP", "special scatter JACKPOT"},
                                    {"SPIN", "special bonus SPIN"},
                                    {"Cherry", "picture 0"},
                                    {"Sym1", "picture 1"},
                                    {"Sym2", "picture 2"},
                                    {"3Bar", "bars 3"},
                                    {"2Bar", "bars 2"},
                                    {"1Bar", "bars 1"},
                                    {"AnyBar", "anybars"},
                                    {"Blank", "blank"},
                                    {"SCATTER", "special scatter SCATTER"},
                                    {"BONUS", "special bonus BONUS"},
                                    {"Bonus", "special bonus BONUS"},
                                    {"x", "blank"},
                                    {"SS", "special mystery MYSTERY"},
                                    {"W1", "special wild WILD"},
                                    {"H1", "picture 0"},
                                    {"H2", "picture 1"},
                                    {"H3", "picture 2"},
                                    {"M1", "picture 3"},
                                    {"M2", "picture 4"},
                                    {"M3", "picture 5"},
                                    {"L1", "rank A"},
                                    {"L2", "rank K"},
                                    {"L3", "rank Q"},
                                    {"L4", "rank J"},
                                    {"L5", "rank 10"},
                                    {"B1", "special bonus BONUS"},
                                    {"S1", "special mystery MYSTERY"},
                                    {"PIC1_1", "tall 0 0"},
                                    {"PIC1_2", "tall 0 1"},
                                    {"PIC1_3", "tall 0 2"},
                                    {"PIC1_4", "tall 0 3"},
                                    {"PIC2_1", "tall 1 0"},
                                    {"PIC2_2", "tall 1 1"},
                                    {"PIC2_3", "tall 1 2"},
                                    {"PIC2_4", "tall 1 3"},
                                    {"PIC3_1", "tall 2 0"},
                                    {"PIC3_2", "tall 2 1"},
                                    {"PIC3_3", "tall 2 2"},
                                    {"PIC3_4", "tall 2 3"}};
    static const SymbolTable classic{{"major-0-001", "picture 0"},
                                     {"major-1-001", "picture 1"},
                                     {"major-2-001", "picture 2"},
                                     {"major-3-001", "picture 3"},
                                     {"minor-1-001", "rank A"},
                                     {"minor-2-001", "rank K"},
                                     {"minor-3-001", "rank Q"},
                                     {"minor-4-001", "rank J"},
                                     {"minor-5-001", "rank 10"},
                                     {"wild-0-001", "special wild WILD"},
                                     {"scatter-0-001", "special scatter SCATTER"},
                                     {"boga-0-001", "special bonus BONUS"},
                                     {"bonus-0-001", "letter B"},
                                     {"bonus-1-001", "letter O"},
                                     {"bonus-2-001", "letter N"},
                                     {"bonus-3-001", "letter U"},
                                     {"bonus-4-001", "letter S"}};
    if (machine.isClassic) return classic;
    return machine.family == SlotFamily::Diamonds || machine.family == SlotFamily::Darada ? bars : others;
}

std::vector<std::string> wordsOf(const std::string& text) {
    std::vector<std::string> words;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = std::min(text.find(' ', at), text.size());
        words.push_back(text.substr(at, end - at));
        at = end + 1;
    }
    return words;
}

std::string emblemOf(const Machine& machine, const std::string& use) {
    if (std::isdigit(static_cast<unsigned char>(use[0]))) {
        const Json& pictures = machine.look["pictures"];
        const std::size_t place = std::stoul(use);
        if (place >= pictures.size())
            throw TemplateError(fmt::format("machine {} has no picture {}", machine.index, use));
        return pictures[place];
    }
    return machine.values.at(use);
}

void setPlate(Values& values, const Json& plates, const std::string& place) {
    const Json& plate = plates.at(std::stoul(place) % plates.size());
    values["a"] = plate[0];
    values["b"] = plate[1];
    values["look"] = place;
}

}  // namespace

Layer symbolLayer(const Machine& machine, const std::string& symbol, const Json& recipes, double width,
                  double height) {
    const SymbolTable& table = tableOf(machine);
    auto found = table.find(symbol);
    if (found == table.end()) throw TemplateError(fmt::format("no drawing for symbol \"{}\"", symbol));
    const std::vector<std::string> words = wordsOf(found->second);
    Layer layer{words[0], {{"w", fmt::format("{}", width)}, {"h", fmt::format("{}", height)}}};
    Values& values = layer.values;
    if (words[0] == "picture" || words[0] == "twin" || words[0] == "tall") {
        values["emblem"] = emblemOf(machine, words[1]);
        setPlate(values, machine.plates, words[1]);
    }
    if (words[0] == "tall") {  // drawn whole, or its shades would end at each cell; the cell shows its part
        layer.width = width;
        layer.height = 4 * height;
        layer.y = (1.5 - std::stoi(words[2])) * height;
    }
    if (words[0] == "special") {
        values["emblem"] = emblemOf(machine, words[1]);
        values["look"] = words[1];
        values["label"] = words[2];
    }
    if (words[0] == "bars") {
        values["count"] = words[1];
        values["fill"] = recipes["bars"][std::stoul(words[1]) - 1];
    }
    if (words[0] == "rank" || words[0] == "letter") values["text"] = words[1];
    if (words[0] == "rank")
        for (int i = 0; i < 3; ++i) values[fmt::format("c{}", i)] = recipes["ranks"][words[1]][i];
    return layer;
}

std::vector<Layer> symbolParts(const Layer& symbol) {
    if (!symbol.values.contains("emblem") || symbol.piece == "tall") return {};
    std::vector<Layer> parts;
    for (const std::string shown : {"ground", "figure", "label"}) {
        Layer part = symbol;
        for (const char* other : {"ground", "figure", "label"})
            if (other != shown) part.values[other] = "";
        parts.push_back(part);
    }
    if (symbol.piece == "picture") parts.pop_back();
    return parts;
}

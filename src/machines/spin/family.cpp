#include "machines/spin/family.h"

#include <array>
#include <span>

namespace {

using Names = std::span<const std::string_view>;

// In id order. What follows `images` has no image of its own.
struct FamilySymbols {
    std::string_view name;
    Names names;
    int images;
    std::string_view wild, scatter;
    WindowSize window;
    std::string_view wildOnStrips = {};  // where strips name it differently
};

constexpr std::string_view barNames[] = {"D", "R", "W", "BL", "BBB", "BB", "B", "ANY"};
constexpr std::string_view vodiDoreNames[] = {"P1", "2P1", "P2", "2P2", "P3", "2P3", "P4", "2P4",
                                              "A",  "K",   "Q",  "J",   "T",  "N",   "W",  "SCATTER"};
constexpr std::string_view zuraRuzaNames[] = {"Major1",      "Major2",     "Major3", "Major4", "Major5",
                                              "Minor1",      "Minor2",     "Minor3", "Minor4", "Minor5",
                                              "WalkingWild", "StickyWild", "Bonus",  "Wild"};
constexpr std::string_view vivodoNames[] = {"W", "P1", "P2", "P3", "P4",    "A",
                                            "K", "Q",  "J",  "T",  "BONUS", "SS"};
constexpr std::string_view raravNames[] = {"WILD", "PIC1", "PIC2", "PIC3", "PIC4", "A",
                                           "K",    "Q",    "J",    "T",    "N",    "SCATTER"};
constexpr std::string_view rezezNames[] = {"PIC1_1", "PIC1_2", "PIC1_3", "PIC1_4", "PIC2_1", "PIC2_2",
                                           "PIC2_3", "PIC2_4", "PIC3_1", "PIC3_2", "PIC3_3", "PIC3_4",
                                           "PIC4",   "PIC5",   "A",      "K",      "Q",      "J",
                                           "10",     "BONUS",  "W",      "PIC1",   "PIC2",   "PIC3"};
constexpr std::string_view waysNames[] = {"W", "PIC1", "PIC2", "PIC3", "PIC4",    "PIC5",     "A",
                                          "K", "Q",    "J",    "T",    "SCATTER", blankSymbol};

constexpr std::string_view dravinNames[] = {"Wild", "AA", "BB", "CC", "DD", "EE", "FF", "GG", "Bonus"};
constexpr std::string_view wheelNames[] = {"SPIN", "JP",   "Wild",   "Sym1",  "Sym2",  "3Bar",
                                           "2Bar", "1Bar", "Cherry", "Blank", "AnyBar"};
constexpr std::string_view dozivizNames[] = {"W", "P1", "P2", "P3", "P4",    "A",  "K",
                                             "Q", "J",  "T",  "N",  "BONUS", "WP1"};
constexpr std::string_view frozenNames[] = {"W", "P1", "P2", "P3", "P4",    "P5", "A",
                                            "K", "Q",  "J",  "T",  "BONUS", "WP1"};
constexpr std::string_view thirdPartyNames[] = {"W1", "H1", "H2", "H3", "M1", "M2", "M3",
                                                "L1", "L2", "L3", "L4", "L5", "B1", "S1"};

constexpr std::string_view egyptNames[] = {"P1", "P2", "P3", "P4", "A",     "K",
                                           "Q",  "J",  "T",  "N",  "BONUS", "W"};

// No symbol substitutes on three-by-three machines, "W" included; Wheel has rules of its own.
constexpr std::array<FamilySymbols, slotFamilyCount> families{{
    {"diamonds", barNames, 7, "", "", {3, 3}},
    {"darada", barNames, 7, "", "", {3, 3}},
    {"vodidore", vodiDoreNames, 16, "W", "SCATTER", {5, 3}},
    {"zuraruza", zuraRuzaNames, 13, "Wild", "Bonus", {5, 3}},
    {"vivodo", vivodoNames, 12, "W", "BONUS", {5, 3}},
    {"rarav", raravNames, 12, "WILD", "SCATTER", {5, 4}},
    {"rezez", rezezNames, 21, "W", "BONUS", {5, 4}},
    {"geisha", waysNames, 12, "W", "SCATTER", {5, 4}},
    {"beer", raravNames, 12, "WILD", "SCATTER", {5, 4}},
    {"buffalo", waysNames, 13, "W", "SCATTER", {5, 4}},
    {"deal", waysNames, 13, "W", "SCATTER", {5, 4}},
    {"dravin", dravinNames, 9, "Wild", "Bonus", {5, 3}},
    {"wheel", wheelNames, 10, "Wild", "SPIN", {3, 3}},
    {"doziviz", dozivizNames, 13, "W", "BONUS", {5, 3}},
    {"frozen", frozenNames, 13, "W", "BONUS", {5, 3}},
    {"thirdparty", thirdPartyNames, 14, "W1", "B1", {5, 4}},
    {"egypt", egyptNames, 12, "W", "BONUS", {5, 3}},
    {"vovarizezuvavad", egyptNames, 12, "W", "BONUS", {5, 3}},
    {"dezevivor", egyptNames, 12, "W", "BONUS", {5, 3}, "WILDS"},
    {"vedizavuz", vivodoNames, 12, "W", "BONUS", {5, 3}},
}};

constexpr const FamilySymbols& symbolsOf(SlotFamily family) { return families[static_cast<int>(family)]; }

constexpr int find(Names names, std::string_view name) {
    for (std::size_t id = 0; id < names.size(); ++id)
        if (names[id] == name) return static_cast<int>(id);
    return noSymbol;
}

}  // namespace

std::string_view familyName(SlotFamily family) { return symbolsOf(family).name; }

std::optional<SlotFamily> familyFromName(std::string_view name) {
    for (int i = 0; i < slotFamilyCount; ++i)
        if (families[i].name == name) return static_cast<SlotFamily>(i);
    return std::nullopt;
}

int getSymbolIndexFromName(SlotFamily family, std::string_view name) {
    const FamilySymbols& symbols = symbolsOf(family);
    return find(symbols.names.first(symbols.images), name);
}

int symbolCount(SlotFamily family) { return static_cast<int>(symbolsOf(family).images); }

int firstWholeSymbol(SlotFamily family) {
    int symbol = 0;
    while (symbolName(family, symbol).find('_') != std::string_view::npos) ++symbol;
    return symbol;
}

std::string_view symbolName(SlotFamily family, int symbol) {
    const Names names = symbolsOf(family).names;
    return symbol >= 0 && symbol < static_cast<int>(names.size()) ? names[symbol] : std::string_view{};
}

SymbolId symbolFromName(SlotFamily family, std::string_view name) {
    return static_cast<SymbolId>(find(symbolsOf(family).names, name));
}

SymbolId symbolFromStripName(SlotFamily family, std::string_view name) {
    const FamilySymbols& symbols = symbolsOf(family);
    if (symbols.wildOnStrips.empty()) return symbolFromName(family, name);
    if (name == symbols.wildOnStrips) return wildSymbol(family);
    return name == symbols.wild ? noSymbol : symbolFromName(family, name);
}

SymbolId wildSymbol(SlotFamily family) { return symbolFromName(family, symbolsOf(family).wild); }

SymbolId scatterSymbol(SlotFamily family) { return symbolFromName(family, symbolsOf(family).scatter); }

SymbolId mysterySymbol(SlotFamily family) {
    return symbolFromName(family, family == SlotFamily::ThirdParty ? "S1" : "SS");
}

WindowSize windowSize(SlotFamily family) { return symbolsOf(family).window; }

#pragma once
// The theme families of the live machines and their symbols. A symbol is a small number: its place in the
// machine's symbol definitions and image list. Names exist only in pay-table sheets.
#include <cstdint>
#include <optional>
#include <string_view>

enum class SlotFamily : std::uint8_t {
    Diamonds,
    Darada,
    VodiDore,
    ZuraRuza,
    Vivodo,
    Rarav,
    Rezez,
    Geisha,
    Beer,
    Buffalo,
    Deal,
    Dravin,
    Wheel,
    Doziviz,
    Frozen,  // plays as Doziviz with other symbols
    ThirdParty,
    Egypt,
    VovarizezuVavad,
    DezeVivor,
    Vedizavuz,
};
inline constexpr int slotFamilyCount = 20;

// "diamonds", "vodidore" and so on, as tools and tables write them.
std::string_view familyName(SlotFamily family);
std::optional<SlotFamily> familyFromName(std::string_view name);

using SymbolId = std::int8_t;
inline constexpr SymbolId noSymbol = -1;

// The id that picks the symbol's image; -1 for every name that is no symbol of the family. Exact, letter case
// included. A ZuraRuza "Wild" has no image of its own: the machine shows it as "WalkingWild", "StickyWild" or
// "Bonus".
int getSymbolIndexFromName(SlotFamily family, std::string_view name);

// Stands on the strips of ways machines where nothing shall win; it never pays.
inline constexpr std::string_view blankSymbol = "x";

// Symbols that have an image: the ids from 0 on.
int symbolCount(SlotFamily family);
int firstWholeSymbol(SlotFamily family);  // the ids before it are parts of taller pictures

// Also names what stands in results without an image of its own: "ANY" (mixed bars), a ZuraRuza "Wild", the
// whole pictures "PIC1" to "PIC3" of Rezez, the blank of Geisha. Empty for any other id.
std::string_view symbolName(SlotFamily family, int symbol);

// The reverse of `symbolName`: these further ids included.
SymbolId symbolFromName(SlotFamily family, std::string_view name);

// The same for a name on a strip: DezeVivor strips call the wild "WILDS".
SymbolId symbolFromStripName(SlotFamily family, std::string_view name);

// Ids with a meaning of their own; noSymbol where the family has none. `scatterSymbol` is the one whose cells
// are counted wherever they stand ("SCATTER", "Bonus", "BONUS").
SymbolId wildSymbol(SlotFamily family);
SymbolId scatterSymbol(SlotFamily family);
SymbolId mysterySymbol(SlotFamily family);  // a cell that each spin shows as another symbol

struct WindowSize {
    int reels, rows;
};
WindowSize windowSize(SlotFamily family);

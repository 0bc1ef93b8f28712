#pragma once
// What the readers of all families are made of. Only they include this.
#include <fmt/format.h>

#include "machines/spin/sheet.h"

template <class... Arguments>
[[noreturn]] void refuse(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    throw DocumentError("pay table: " + fmt::format(text, std::forward<Arguments>(arguments)...));
}

// One sheet and its family: every reading names the key that is wrong.
class SheetReader {
public:
    SheetReader(SlotFamily family, const Json& sheet)
        : family_(family), sheet_(sheet), window_(windowSize(family)) {}

    SlotFamily family() const { return family_; }
    const Json& sheet() const { return sheet_; }
    int number(std::string_view key) const { return atLeastZero(readInt(sheet_, key), key); }

    double chance(std::string_view key) const;
    SymbolId symbol(const Json& value, std::string_view key) const;
    MysterySymbols mystery() const;  // "ss": one name, or one for each reel; noSymbol when left out
    Strips strips(std::string_view key) const;
    void readLines(LineSheet& game) const;
    PayTable pays() const;
    WeightedSymbols weights(std::string_view key) const;
    // One for each of `count` entries, some above 0.
    static std::vector<int> readWeights(const Json& list, std::size_t count, std::string_view key);

    // Scatter count to free spins; a count that the sheet omits awards none.
    void readAwards(std::string_view key, std::span<int> awards) const;
    std::array<int, GeishaSheet::maxScatters + 1> awards(std::string_view key) const;
    std::vector<ReelMask> masks(std::string_view key) const;
    static ReelMask reelMask(std::string_view text);
    void readCloneColumns(RezezSheet& game) const;
    int wildPercent() const { return readInt(readObject(sheet_, "reel_weights"), "wild"); }

    void readPicks(ZuraRuzaSheet& game) const;

    static int atLeastZero(int value, std::string_view key);

private:
    static constexpr int maxNumber = 1'000'000'000;
    static void checkTotal(std::span<const int> weights, std::string_view key);
    static int countKey(std::string_view text, int highest, std::string_view key);
    Strip strip(const Json& reel, std::string_view key) const;

    // "ANY" and the whole pictures only pay; a ZuraRuza "Wild" has no image of its own but does land.
    bool canStandOnStrip(SymbolId symbol) const;
    PayLine payLine(const Json& rows) const;
    static PickPrize pickPrize(const std::string& name, const Json& value);

    SlotFamily family_;
    const Json& sheet_;
    WindowSize window_;
};

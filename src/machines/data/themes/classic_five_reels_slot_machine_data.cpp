#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

#include <algorithm>

namespace {

using Ids = PClassic_SymbolIDs_New;

constexpr std::array<int, 3> colours[] = {
    {255, 255, 0},   {128, 255, 163}, {195, 52, 212},  {245, 24, 0},    {160, 204, 0},
    {247, 105, 100}, {211, 255, 0},   {44, 138, 0},    {201, 255, 170}, {88, 255, 114},
    {70, 204, 0},    {247, 153, 255}, {201, 255, 170}, {245, 24, 0},    {160, 204, 0},
};

constexpr std::array<int, 5> offsets[] = {
    {-5, -5, -5, -5, -5}, {-5, -5, -5, -5, -5}, {-5, -5, -5, -5, -5}, {-3, -3, -4, -3, -3},
    {-3, -1, 1, -1, -3},  {-3, -3, -3, -3, -3}, {-1, -3, -3, -3, -1}, {-1, -1, -1, -1, -1},
    {-1, -1, -1, -1, -1}, {1, 1, 1, 1, 1},      {3, 1, 1, 1, 3},      {1, -2, -2, -2, 1},
    {1, 3, 3, 3, 1},      {3, 2, 4, 2, 3},      {3, 5, 4, 5, 3},      {-4, -4, -1, -4, -4},
    {-2, -2, -3, -2, -2}, {-4, -4, -1, -4, -4}, {-4, -4, -2, -4, -4}, {-2, -2, -2, -2, -2},
    {-2, -2, -2, -2, -2}, {0, 0, 2, 0, 0},      {2, 0, 2, 0, 2},      {0, 2, 4, 2, 0},
    {0, 2, 0, 2, 0},      {2, 4, 4, 4, 2},      {2, 3, 3, 3, 2},      {4, 4, -2, 3, 4},
    {4, 5, -3, 5, 4},     {5, 3, 0, 0, 4},
};

constexpr ClassicCheat cheats[] = {
    {"forceTreasureWinButton", "Treasure\nWin"},
    {"forceBogaWinButton", "Bonus\nWin"},
    {"force5BogaSymbolsButton", "5 Bonus\nSymbols"},
    {"forceBogaAnd5xWinButton", "Bonus Win &\n5x Win"},
    {"forceScatterWinButton", "Scatter\nWin"},
    {"forceScatterAnd5xWinButton", "Scatter Win &\n5x Win"},
    {"forceBigWinButton", "Big Win"},
    {"force4xWinButton", "4x Win"},
    {"force5xWinButton", "5x Win"},
    {"forceJackpotWinButton", "Jackpot\nWin"},
    {"forceBonusPoolButton", "Bonus\nPool"},
    {"forcePJWinButton", "PJ\nWin", true},
    {"forceWildWinButton", "Wilds Test"},
};

}  // namespace

const std::array<int, 3>& ClassicFiveReelsSlotMachineData::payLineColour(int payLine) {
    return colours[payLine % std::size(colours)];
}
const std::array<int, 5>& ClassicFiveReelsSlotMachineData::payLineYOffsets(int payLine) {
    return offsets[payLine % std::size(offsets)];
}
std::span<const ClassicCheat> ClassicFiveReelsSlotMachineData::getAllCheats() { return cheats; }

std::string ClassicFiveReelsSlotMachineData::nameForSymbol(std::string_view symbol, int number) const {
    std::string name = prefix_ + "-" + std::string(symbol);
    return number < 0 ? name : name + "-" + std::to_string(number);
}

std::string ClassicFiveReelsSlotMachineData::getSymbolName(int symbol) const {
    if (symbol >= Ids::MINOR1 && symbol <= Ids::MINOR5)
        return nameForSymbol("minor", symbol - Ids::MINOR1 + 1);
    if (symbol >= Ids::MAJOR0 && symbol <= Ids::MAJOR3) return nameForSymbol("major", symbol - Ids::MAJOR0);
    switch (symbol) {
        case Ids::WILD:
            return nameForSymbol("wild", 0);
        case Ids::SCATTER:
            return nameForSymbol("scatter", 0);
        case Ids::BOGA:
            return nameForSymbol("boga", 0);
        case Ids::BONUS:
            return nameForSymbol("bonus", -1);
        case Ids::JACKPOT:
            return nameForSymbol("jackpot", 0);
        case Ids::TREASURE:
            return "GameScene-TreasureChestClosed";
        default:
            return {};
    }
}

std::vector<std::string> ClassicFiveReelsSlotMachineData::getAllSymbolNames() const {
    std::vector<std::string> names;
    const auto add = [&](std::string name) {
        if (std::find(ignored_.begin(), ignored_.end(), name) == ignored_.end())
            names.push_back(std::move(name));
    };
    for (int symbol = 0; symbol < Ids::SYMBOLS; ++symbol) {
        const std::string name = getSymbolName(symbol);
        if (symbol == Ids::JACKPOT) continue;  // has no picture of its own
        if (symbol == Ids::BONUS) {
            for (int reel = 0; reel < reels; ++reel) add(name + "-" + std::to_string(reel) + "-001");
        } else {
            add(symbol == Ids::TREASURE ? name : name + "-001");
        }
    }
    return names;
}

#include "machines/drivers/classic_cheats.h"

#include <algorithm>

#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "machines/drivers/classic_machine.h"
#include "machines/parts/test_menu.h"

namespace {

struct Cheat {
    std::string_view key;
    std::array<std::array<int, classicRows>, classicReels> reels;  // from the top
};

constexpr Cheat cheats[] = {
    {"forceTreasureWinButton", {{{0, 0, 0}, {1, 1, 1}, {2, 14, 2}, {3, 3, 3}, {4, 4, 4}}}},
    {"forceBogaWinButton", {{{0, 11, 0}, {1, 1, 11}, {2, 2, 2}, {11, 3, 3}, {4, 4, 4}}}},
    {"force5BogaSymbolsButton", {{{0, 11, 0}, {1, 11, 1}, {2, 11, 2}, {3, 11, 3}, {4, 11, 4}}}},
    {"forceBogaAnd5xWinButton", {{{5, 11, 0}, {5, 11, 1}, {5, 11, 2}, {5, 11, 3}, {5, 11, 4}}}},
    {"forceScatterWinButton", {{{0, 10, 0}, {1, 10, 1}, {2, 10, 2}, {3, 10, 3}, {4, 4, 4}}}},
    {"forceScatterAnd5xWinButton", {{{5, 10, 0}, {5, 10, 1}, {5, 10, 2}, {5, 10, 3}, {5, 4, 4}}}},
    {"forceBigWinButton", {{{7, 7, 7}, {7, 7, 7}, {7, 7, 7}, {6, 6, 6}, {6, 6, 6}}}},
    {"force4xWinButton", {{{0, 5, 0}, {1, 5, 1}, {2, 5, 2}, {3, 5, 3}, {4, 4, 4}}}},
    {"force5xWinButton", {{{0, 5, 0}, {1, 5, 1}, {2, 5, 2}, {3, 5, 3}, {4, 5, 4}}}},
    {"forceJackpotWinButton", {{{3, 9, 3}, {3, 9, 3}, {3, 9, 3}, {3, 9, 3}, {3, 9, 3}}}},
    {"forceBonusPoolButton", {{{0, 0, 0}, {1, 1, 1}, {2, 2, 2}, {3, 3, 3}, {4, 4, 4}}}},
    {"forcePJWinButton", {{{13, 0, 0}, {13, 1, 1}, {13, 2, 2}, {13, 3, 3}, {13, 4, 4}}}},
    {"forceWildWinButton", {{{0, 9, 4}, {1, 9, 3}, {2, 9, 2}, {3, 3, 1}, {4, 4, 0}}}},
};

}  // namespace

std::optional<Window> cheatWindow(std::string_view key, const std::array<bool, classicReels>& collected) {
    const auto* cheat = std::ranges::find(cheats, key, &Cheat::key);
    if (cheat == std::end(cheats)) return {};
    Window window{{}, classicReels, classicRows};
    for (int reel = 0; reel < classicReels; ++reel)
        for (int row = 0; row < classicRows; ++row)
            window.cells[reel][row] = static_cast<SymbolId>(cheat->reels[reel][row]);
    const auto missing = std::ranges::find(collected, false) - collected.begin();
    if (key == "forceBonusPoolButton" && missing < classicReels)
        window.cells[missing][1] = PClassic_SymbolIDs_New::BONUS;
    return window;
}

Node& addCheatMenu(Node& root, ClassicMachineScript& machine) {
    std::vector<NamedTest> tests;
    for (const ClassicCheat& cheat : ClassicFiveReelsSlotMachineData::getAllCheats())
        tests.push_back({std::string(cheat.key), std::string(cheat.caption), cheat.locked});
    Node& menu =
        addTestMenu(root, tests, [&machine](const std::string& key) { machine.onDebugCheatClicked(key); });
    setActive(menu, false);
    return menu;
}

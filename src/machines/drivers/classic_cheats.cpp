#include "machines/drivers/classic_cheats.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "machines/drivers/classic_machine.h"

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
    Node& menu = Node::create("PanelDebugMenu", &root, filling());
    Node& panel = addWindow(menu, {.title = "OUTCOMES", .size = {900, 600}, .close = [&menu] {
                                       playSoundEffect("Sounds/generic_button");
                                       setActive(menu, false);
                                   }});
    constexpr int columns = 4;
    int place = 0;
    for (const ClassicCheat& cheat : ClassicFiveReelsSlotMachineData::getAllCheats()) {
        const auto column = static_cast<float>(place % columns), row = static_cast<float>(place / columns);
        Button& button = addButton(panel, std::string(cheat.key), "violet", std::string(cheat.caption),
                                   fixed({190, 96}, {(column - 1.5f) * 206, 170 - row * 112}), 24);
        captionOf(button)->wraps = true;
        button.setInteractable(!cheat.locked);
        button.clicked.subscribe(machine, [&machine, key = cheat.key] { machine.onDebugCheatClicked(key); });
        ++place;
    }
    setActive(menu, false);
    return menu;
}

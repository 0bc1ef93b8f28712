#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry vodidore[] = {
    {"titleYPosition", 0},
    {"infoPages", Pages{{"rules", "free_spins", "paytable_major", "paytable_minor", "paylines"}}},
    {"buttonLeftXPosition", -40},
    {"buttonRightXPosition", 20},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"betYPosition", 45},
    {"betFontColor", "[246, 163, 1]"},
    {"winYPosition", 45},
    {"winFontColor", "[246, 163, 1]"},
    {"buttonMaxBet",
     Buttons{"_button_maxbet_normal.png", "_button_maxbet_pressed.png", "_button_maxbet_disabled.png"}},
    {"raiseBetXPosition", 166},
    {"winFont", "font_vodidore_popup"},
    {"reelFrameYPosition", -10},
    {"activeTwinSymbolHighlight", "_pay_highlight_double_active.png"},
    {"freeSpinsStartDialogFont", "font_vodidore_popup"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogFont", "font_vodidore_popup"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogFont", "font_vodidore_popup"},
    {"freeSpinsEndYPosition", -350},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsCountXPosition", 15},
    {"freeSpinsCountYPosition", 15},
    {"freeSpinsFont", "font_vodidore_counter_spin"},
    {"anticipationSound", "spin_tension.mp3"},
    {"normalSpinsBackground", Absent{}},
    {"freeSpinsBackground", Absent{}},
};

constexpr AssetEntry skin[] = {
    {"titleYPosition", -15},
    {"infoPages", Pages{{"rules", "free_spins", "paytable_major", "paytable_minor", "paylines"}}},
    {"buttonLeftXPosition", -40},
    {"buttonRightXPosition", 40},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"reelFrameYPosition", 0},
    {"spinSounds", 4},
    {"activeTwinSymbolHighlight"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndYPosition", -350},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsCountXPosition", 0},
    {"freeSpinsCountYPosition", 15},
    {"anticipationSound"},
};
constexpr AssetEntry cute[] = {{"freeSpinsCountYPosition", 0}};
constexpr AssetEntry babies[] = {
    {"titleYPosition", -10},
    {"freeSpinsStartYPosition", -150},
    {"freeSpinsEndYPosition", -300},
    {"freeSpinsCountXPosition", -20},
    {"freeSpinsCountYPosition", 30},
    {"anticipationSound", "_font_counter.mp3"},  // the name that its content has
};
constexpr AssetEntry shark[] = {
    {"titleYPosition", -10},
    {"freeSpinsStartYPosition", -150},
    {"freeSpinsEndYPosition", -300},
    {"freeSpinsCountXPosition", -20},
};
constexpr AssetEntry twin[] = {
    {"titleYPosition", -10},           {"reelFrameYPosition", 20},      {"freeSpinsStartYPosition", -150},
    {"freeSpinsAddedYPosition", -150}, {"freeSpinsEndYPosition", -300}, {"freeSpinsFrameYPosition", 30},
    {"freeSpinsCountXPosition", -20},
};

// Sea has a bar of its own and shares its digits with others.
constexpr AssetEntry sea[] = {
    {"titleYPosition", 15},
    {"reelFrameYPosition", -10},
    {"betYPosition", 45},
    {"betFontColor", "[246, 163, 1]"},
    {"winYPosition", 45},
    {"winFontColor", "[246, 163, 1]"},
    {"raiseBetXPosition", 166},
    {"freeSpinsBackground", "_bonus_bg.png"},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "font_popup"},
    {"freeSpinsAddedDialogBackground", "_popup_extra_start.png"},
    {"freeSpinsAddedDialogFont", "font_popup"},
    {"freeSpinsEndDialogFont", "font_popup"},
    {"freeSpinsFont", "font_counter"},
    {"freeSpinsFrameYPosition", Absent{}},
    {"freeSpinsCountXPosition", Absent{}},
    {"freeSpinsCountYPosition", Absent{}},
};

constexpr auto family = SlotFamily::VodiDore;
constexpr Theme themes[] = {
    {.name = "VodiDore",
     .family = family,
     .art = "vodidore",
     .assets = {ownBar, usualLook, vodidore},
     .bar = BottomBar::own,
     .place = {12}},
    {.name = "Sea",
     .family = family,
     .art = "sea",
     .assets = {ownBar, usualLook, skin, sea},
     .bar = BottomBar::own,
     .place = {12}},
    {.name = "Cute", .family = family, .art = "cute", .assets = {usualLook, skin, cute}, .place = {12}},
    {.name = "Mystical",
     .family = family,
     .art = "mystical",
     .assets = {usualLook, skin},
     .place = {12, -300}},
    {.name = "Agent", .family = family, .art = "agent", .assets = {usualLook, skin}, .place = {14, -350}},
    {.name = "Babies",
     .family = family,
     .art = "babies",
     .assets = {usualLook, skin, babies},
     .place = {14, -350}},
    {.name = "Shark",
     .family = family,
     .art = "shark",
     .assets = {usualLook, skin, shark},
     .place = {14, -350}},
    {.name = "TwinMechanic",
     .family = family,
     .assets = {usualLook, skin, twin},
     .bar = BottomBar::asked,
     .place = {14, -350},
     .plain = "Shark",
     .rowMovesReels = true},
};

}  // namespace

std::span<const Theme> vodiDoreThemes() { return themes; }

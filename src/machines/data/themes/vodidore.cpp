#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry vodidore[] = {
    {"title"},
    {"titleYPosition", 0},
    {"infoPages", Pages{{"rules", "free_spins", "paytable_major", "paytable_minor", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -40},
    {"buttonRight"},
    {"buttonRightXPosition", 20},
    {"buttonClose"},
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
    {"reelFrame"},
    {"reelFrameYPosition", -10},
    {"spinSounds", 5},
    {"activeSymbolHighlight"},
    {"activeTwinSymbolHighlight", "_pay_highlight_double_active.png"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont", "font_vodidore_popup"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsAddedDialogFont", "font_vodidore_popup"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont", "font_vodidore_popup"},
    {"freeSpinsEndYPosition", -350},
    {"freeSpinsFrame"},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsCountXPosition", 15},
    {"freeSpinsCountYPosition", 15},
    {"freeSpinsFont", "font_vodidore_counter_spin"},
    {"anticipationSound", "spin_tension.mp3"},
};

constexpr AssetEntry skin[] = {
    {"title"},
    {"titleYPosition", -15},
    {"infoPages", Pages{{"rules", "free_spins", "paytable_major", "paytable_minor", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -40},
    {"buttonRight"},
    {"buttonRightXPosition", 40},
    {"buttonClose"},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"winFont"},
    {"reelFrame"},
    {"reelFrameYPosition", 0},
    {"spinSounds", 4},
    {"activeSymbolHighlight"},
    {"activeTwinSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont"},
    {"freeSpinsEndYPosition", -350},
    {"freeSpinsFrame"},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsCountXPosition", 0},
    {"freeSpinsCountYPosition", 15},
    {"freeSpinsFont"},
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
constexpr auto common = BottomBar::common;
constexpr Theme themes[] = {
    {"VodiDore", "VodiDoreSlotMachineData", family, "vodidore", {ownBar, vodidore}, BottomBar::own, {12}},
    {"Sea", "SeaSlotMachineData", family, "sea", {ownBar, skin, sea}, BottomBar::own, {12}},
    {"Cute", "CuteSlotMachineData", family, "cute", {skin, cute}, common, {12}},
    {"Mystical", "MysticalSlotMachineData", family, "mystical", {skin}, common, {12, -300}},
    {"Agent", "AgentSlotMachineData", family, "agent", {skin}, common, {14, -350}},
    {"Babies", "BabiesSlotMachineData", family, "babies", {skin, babies}, common, {14, -350}},
    {"Shark", "SharkSlotMachineData", family, "shark", {skin, shark}, common, {14, -350}},
    {"TwinMechanic",
     "TwinMechanicSlotMachineData",
     family,
     "",
     {skin, twin},
     BottomBar::asked,
     {14, -350},
     "Shark",
     true},
};

}  // namespace

std::span<const Theme> vodiDoreThemes() { return themes; }

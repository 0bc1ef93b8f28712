#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry skin[] = {
    {"title"},
    {"titleYPosition", -10},
    {"freeSpinsFrame"},
    {"freeSpinsFont"},
    {"winFont"},
    {"infoPages", Pages{{"rules", "paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -70},
    {"buttonRight"},
    {"buttonRightXPosition", 70},
    {"buttonClose"},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"reelFrame"},
    {"spinSounds", 5},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont"},
    {"freeSpinsStartYPosition", -160},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -80},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont"},
    {"freeSpinsEndYPosition", -240},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
    {"cloneEffectName"},
    {"cloneEffectPosition", 8},  // the centre
};
constexpr AssetEntry rezez[] = {
    {"titleYPosition", -5},
    {"freeSpinsFrame", "_machine_spin_counter.png"},
    {"winFont", "_font_large"},
    {"buttonLeftXPosition", -50},
    {"buttonRightXPosition", 50},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "_font_large"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogFont", "_font_large"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogFont", "_font_large"},
    {"freeSpinsEndYPosition", -350},
    {"cloneEffectPosition", 0},
};
constexpr AssetEntry steam[] = {
    {"titleYPosition", -45},
    {"freeSpinsFrame", "_machine_spin_counter.png"},
    {"winFont", "_font_large"},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "_font_large"},
    {"freeSpinsAddedDialogFont", "_font_large"},
    {"freeSpinsEndDialogFont", "_font_large"},
    {"freeSpinsEndYPosition", -200},
};
constexpr AssetEntry sweet[] = {
    {"titleYPosition", -45},
    {"winFont", "_font_popup"},
};
constexpr AssetEntry zombie[] = {
    {"freeSpinsEndYPosition", -260},
    {"freeSpinsCountBgYPosition", -10},
    {"freeSpinsCountXPosition", -5},
    {"freeSpinsCountYPosition", 25},
};
constexpr AssetEntry clone[] = {{"freeSpinsCountYPosition", 15}};

constexpr auto family = SlotFamily::Rezez;
constexpr auto common = BottomBar::common;
constexpr Theme themes[] = {
    {"Rezez", "RezezSlotMachineData", family, "rezez", {skin, rezez}, common, {12}},
    {"Steam", "SteamSlotMachineData", family, "steam", {skin, steam}, common, {12}},
    {"Sweet", "SweetSlotMachineData", family, "sweet", {skin, sweet}, common, {12}},
    {"Ninja", "NinjaSlotMachineData", family, "ninja", {skin}, common, {5}},
    {"Zombie", "ZombieSlotMachineData", family, "zombie", {skin, zombie}, common, {8, -345}},
    {"Surf", "SurfSlotMachineData", family, "surf", {skin, zombie}, common, {8, -345}},
    {"CloneMechanic",
     "CloneMechanicSlotMachineData",
     family,
     "",
     {skin, zombie, clone},
     BottomBar::asked,
     {12},
     "Rezez",
     true},
};

}  // namespace

std::span<const Theme> rezezThemes() { return themes; }

#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry rarav[] = {
    {"title"},
    {"titleYPosition", 2},
    {"infoPages", Pages{{"rules", "feature", "paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", 0},
    {"buttonRight"},
    {"buttonRightXPosition", 0},
    {"buttonClose"},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", 0},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsBackgroundMusic"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont", "font_popup"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsAddedDialogFont", "font_popup"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont", "font_popup"},
    {"freeSpinsEndYPosition", -500},
    {"freeSpinsFrame"},
    {"freeSpinsFont", "font_counter"},
    {"reelFrame"},
    {"amountWonScale", 0.8},
    {"winFont"},
};

// The skins place and colour the common bar themselves.
constexpr AssetEntry skin[] = {
    {"title"},
    {"titleYPosition", -15},
    {"infoPages", Pages{{"rules", "feature", "paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", 0},
    {"buttonRight"},
    {"buttonRightXPosition", 0},
    {"buttonClose"},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", 0},
    {"betXPosition", 0},
    {"betYPosition", 40},
    {"betFontColor"},
    {"betFontSize"},
    {"winXPosition", 0},
    {"winYPosition", 40},
    {"winFontColor"},
    {"winFontSize"},
    {"lowerBetXPosition", -166},
    {"lowerBetYPosition", -40},
    {"raiseBetXPosition", 170},
    {"raiseBetYPosition", -40},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsBackgroundMusic"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont"},
    {"freeSpinsStartYPosition", -150},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont"},
    {"freeSpinsEndYPosition", -310},
    {"freeSpinsFrame"},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsXPosition", -20},
    {"freeSpinsYPosition", 10},
    {"freeSpinsFont"},
    {"reelFrame"},
    {"amountWonScale", 0.8},
    {"winFont"},
};
constexpr AssetEntry counterInPlace[] = {
    {"titleYPosition", 2},
    {"freeSpinsStartYPosition", -110},
    {"winFont", "_font_popup"},
    {"freeSpinsFrameYPosition", Absent{}},
    {"freeSpinsXPosition", Absent{}},
    {"freeSpinsYPosition", Absent{}},
};
constexpr AssetEntry razaz[] = {
    {"freeSpinsStartDialogFont", "_font_large"},
    {"freeSpinsAddedDialogFont", "_font_large"},
    {"freeSpinsEndDialogFont", "_font_large"},
    {"freeSpinsEndYPosition", -180},
    {"winFont", "_font_large"},
};
constexpr AssetEntry stock[] = {
    {"titleYPosition", 2},
    {"winFont", "_font_popup"},
};

constexpr auto family = SlotFamily::Rarav;
constexpr auto common = BottomBar::common;
constexpr Theme themes[] = {
    {"Rarav", "VororSlotMachineData", family, "voror", {ownBar, rarav}, BottomBar::own, {0}},
    {"Pirate", "PirateSlotMachineData", family, "pirate", {skin, counterInPlace}, common, {0}},
    {"Planetarium", "PlanetariumSlotMachineData", family, "planetarium", {skin, counterInPlace}, common, {9}},
    {"Razaz", "RazazSlotMachineData", family, "razaz", {skin, counterInPlace, razaz}, common, {9}},
    {"Stock", "StockSlotMachineData", family, "stock", {skin, stock}, common, {9}},
    {"Chess", "ChessSlotMachineData", family, "chess", {skin}, common, {9}},
    {"Haunted", "HauntedSlotMachineData", family, "haunted", {skin}, common, {9}},
    {"Depth", "DepthSlotMachineData", family, "depth", {skin}, common, {9}},
    {"StickyWildsMechanic",
     "StickyWildsMechanicSlotMachineData",
     family,
     "",
     {skin},
     BottomBar::asked,
     {9},
     "Haunted",
     true},
};

}  // namespace

std::span<const Theme> raravThemes() { return themes; }

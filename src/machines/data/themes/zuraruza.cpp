#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry zuraruza[] = {
    {"title", "_game_title.png"},
    {"titleYPosition", -190},
    {"buttonInfo",
     Buttons{"_button_info_active.png", "_button_info_pressed.png", "_button_info_disabled.png"}},
    {"infoPages", Pages{{"game_rules", "walking_wild", "free_spin_sticky", "payouts", "payline"}}},
    {"buttonLeft", sameForAll("_info_button_left.png")},
    {"buttonLeftXPosition", -50},
    {"buttonRight", sameForAll("_info_button_right.png")},
    {"buttonRightXPosition", 50},
    {"buttonClose",
     Buttons{"_button_close_idle.png", "_button_close_push.png", "_button_close_disabled.png"}},
    {"buttonCloseXPosition", 70},
    {"buttonCloseYPosition", 70},
    {"betFrame", "_ui_bet_frame.png"},
    {"betYPosition", -20},
    {"winFrame", "_ui_win_frame.png"},
    {"winYPosition", -20},
    {"buttonMaxBet",
     Buttons{"_button_max_active.png", "_button_max_pressed.png", "_button_max_disabled.png"}},
    {"buttonSpin",
     Buttons{"_button_spin_active.png", "_button_spin_pressed.png", "_button_spin_disabled.png"}},
    {"buttonStop",
     Buttons{"_button_autostop_active.png", "_button_autostop_pressed.png", "_button_autostop_disabled.png"}},
    {"buttonLowerBet", Buttons{"_button_bet_decrease_active.png", "_button_bet_decrease_pressed.png",
                               "_button_bet_decrease_disabled.png"}},
    {"lowerBetYPosition", -20},
    {"buttonRaiseBet", Buttons{"_button_bet_increase_active.png", "_button_bet_increase_pressed.png",
                               "_button_bet_increase_disabled.png"}},
    {"raiseBetYPosition", -20},
    {"reelFrame", "_reelframe.png"},
    {"reelFrameYPosition", 142},
    {"spinSounds", 5},
    {"spinSoundsAreNumbered", true},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsStartDialogBackground", "_popup_free_spin.png"},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont", "font_medium"},
    {"freeSpinsEndYPosition", -280},
    {"winFont"},
    {"bonusSymbolSound", "bonus_symbol.mp3"},
    {"anticipationSound", "extended_reel_spin.mp3"},
    {"walkingWildSound", "walking_wilds.mp3"},
    {"stickyWildSound", "walking_wilds.mp3"},
};

constexpr AssetEntry skin[] = {
    {"title"},
    {"titleYPosition", -140},
    {"infoPages", Pages{{"free_spins", "walking_wilds", "sticky_wilds", "paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -50},
    {"buttonRight"},
    {"buttonRightXPosition", 50},
    {"buttonClose"},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", -20},
    {"reelFrame"},
    {"reelFrameYPosition", -7},
    {"spinSounds", 5},
    {"spinSoundsAreNumbered", false},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont"},
    {"freeSpinsStartYPosition", -120},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont"},
    {"freeSpinsEndYPosition", -300},
    {"freeSpinsFrame"},
    {"freeSpinsFont"},
    {"winFont"},
    {"bonusSymbolSound"},
    {"anticipationSound"},
    {"walkingWildSound"},
    {"stickyWildSound"},
    {"bonusFreeSpinsOverlay"},
    {"bonusFreeSpinsWonOverlay"},
    {"bonusCoinsOverlay"},
    {"bonusCoinsWonOverlay"},
};
constexpr AssetEntry space[] = {
    {"titleYPosition", -50},
    {"reelFrameYPosition", 0},
    {"freeSpinsStartYPosition", -300},
    {"anticipationSound", "bonus_anticipation.mp3"},
    {"walkingWildSound", "walking_wilds.mp3"},
    {"stickyWildSound", "symbol_wilds.mp3"},
};
constexpr AssetEntry india[] = {{"freeSpinsStartYPosition", -180}};
constexpr AssetEntry cow[] = {{"titleYPosition", -220}};
constexpr AssetEntry desert[] = {{"titleYPosition", -100}};
constexpr AssetEntry santa[] = {{"titleYPosition", -90}};
constexpr AssetEntry pickBonus[] = {
    {"titleYPosition", 0},
    {"freeSpinsAddedDialogBackground"},
};

// Variru has a bar of its own and shares its digits with others.
constexpr AssetEntry variru[] = {
    {"titleYPosition", -190},
    {"reelFrameYPosition", 0},
    {"spinSounds", 4},
    {"lowerBetYPosition", -20},
    {"raiseBetYPosition", -20},
    {"freeSpinsFont", "font_counter"},
    {"freeSpinsBackground", "_bonus_bg.png"},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "font_popup"},
    {"freeSpinsStartYPosition", -100},
    {"freeSpinsEndDialogFont", "font_popup"},
    {"freeSpinsEndYPosition", -350},
};

constexpr auto family = SlotFamily::ZuraRuza;
constexpr auto common = BottomBar::common;
constexpr Theme themes[] = {
    {"ZuraRuza", "ZuraRuzaSlotMachineData", family, "or", {ownBar, zuraruza}, BottomBar::own, {0, -145}},
    {"Variru", "DerazoSlotMachineData", family, "derazo", {ownBar, skin, variru}, BottomBar::own, {5, -145}},
    {"Space", "SpaceSlotMachineData", family, "space", {skin, space}, common, {5, -300}},
    {"India", "IndiaSlotMachineData", family, "india", {skin, india}, common, {7, -280}},
    {"Cow", "CowSlotMachineData", family, "cow", {skin, cow}, common, {7, -270}},
    {"Desert", "DesertSlotMachineData", family, "desert", {skin, desert}, common, {7, -270}},
    {"Santa", "SantaSlotMachineData", family, "santa", {skin, santa}, common, {7, -270}},
    {"PickBonusMechanic",
     "PickBonusMechanicSlotMachineData",
     family,
     "",
     {skin, pickBonus},
     common,
     {5, -300},
     "Space"},
};

}  // namespace

std::span<const Theme> zuraRuzaThemes() { return themes; }

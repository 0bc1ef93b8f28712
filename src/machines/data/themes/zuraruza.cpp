#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry zuraruza[] = {
    {"title", "_game_title.png"},
    {"titleYPosition", -190},
    {"buttonInfo",
     Buttons{"_button_info_active.png", "_button_info_pressed.png", "_button_info_disabled.png"}},
    {"infoPages", Pages{{"game_rules", "walking_wild", "free_spin_sticky", "payouts", "payline"}}},
    {"buttonLeft", sameForAll("_info_button_left.png")},
    {"buttonRight", sameForAll("_info_button_right.png")},
    {"buttonClose",
     Buttons{"_button_close_idle.png", "_button_close_push.png", "_button_close_disabled.png"}},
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
    {"spinSoundsAreNumbered", true},
    {"freeSpinsStartDialogBackground", "_popup_free_spin.png"},
    {"freeSpinsEndDialogFont", "font_medium"},
    {"freeSpinsEndYPosition", -280},
    {"bonusSymbolSound", "bonus_symbol.mp3"},
    {"anticipationSound", "extended_reel_spin.mp3"},
    {"walkingWildSound", "walking_wilds.mp3"},
    {"stickyWildSound", "walking_wilds.mp3"},
    {"freeSpinsFrame", Absent{}},
    {"freeSpinsFont", Absent{}},
    {"freeSpinsStartDialogFont", Absent{}},
    {"freeSpinsAddedDialogBackground", Absent{}},
    {"normalSpinsBackground", Absent{}},
    {"freeSpinsBackground", Absent{}},
};

constexpr AssetEntry skin[] = {
    {"titleYPosition", -140},
    {"infoPages", Pages{{"free_spins", "walking_wilds", "sticky_wilds", "paytable", "paylines"}}},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", -20},
    {"reelFrameYPosition", -7},
    {"spinSoundsAreNumbered", false},
    {"freeSpinsStartYPosition", -120},
    {"freeSpinsEndYPosition", -300},
    {"bonusSymbolSound"},
    {"anticipationSound"},
    {"walkingWildSound"},
    {"stickyWildSound"},
    {"bonusFreeSpinsOverlay"},
    {"bonusFreeSpinsWonOverlay"},
    {"bonusCoinsOverlay"},
    {"bonusCoinsWonOverlay"},
    {"freeSpinsAddedDialogBackground", Absent{}},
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
constexpr Theme themes[] = {
    {.name = "ZuraRuza",
     .family = family,
     .art = "or",
     .assets = {ownBar, usualLook, zuraruza},
     .bar = BottomBar::own,
     .place = {0, -145}},
    {.name = "Variru",
     .nameInClass = "Derazo",
     .family = family,
     .art = "derazo",
     .assets = {ownBar, usualLook, skin, variru},
     .bar = BottomBar::own,
     .place = {5, -145}},
    {.name = "Space",
     .family = family,
     .art = "space",
     .assets = {usualLook, skin, space},
     .place = {5, -300}},
    {.name = "India",
     .family = family,
     .art = "india",
     .assets = {usualLook, skin, india},
     .place = {7, -280}},
    {.name = "Cow", .family = family, .art = "cow", .assets = {usualLook, skin, cow}, .place = {7, -270}},
    {.name = "Desert",
     .family = family,
     .art = "desert",
     .assets = {usualLook, skin, desert},
     .place = {7, -270}},
    {.name = "Santa",
     .family = family,
     .art = "santa",
     .assets = {usualLook, skin, santa},
     .place = {7, -270}},
    {.name = "PickBonusMechanic",
     .family = family,
     .assets = {usualLook, skin, pickBonus},
     .place = {5, -300},
     .plain = "Space"},
};

}  // namespace

std::span<const Theme> zuraRuzaThemes() { return themes; }

#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry dravin[] = {
    {"titleYPosition", -2},
    {"infoPages", Pages{{"rules", "free_spins", "paytable", "paylines"}}},
    {"buttonLeftXPosition", -40},
    {"buttonRightXPosition", 40},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", 40},
    {"betYPosition", 20},
    {"winYPosition", 20},
    {"lowerBetYPosition", 44},
    {"raiseBetYPosition", -44},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "_font_freespin"},
    {"freeSpinsStartYPosition", -120},
    {"freeSpinsAddedDialogFont", "_font_freespin"},
    {"freeSpinsAddedYPosition", -120},
    {"freeSpinsEndDialogFont", "_font_award"},
    {"freeSpinsEndYPosition", -350},
    {"amountWonScale", 0.7},
    {"symbolLand", "symbol_land.mp3"},
    {"bonusWon", "bonus_won.mp3"},
    {"winSoundFormat"},
    {"symbolVanishSound"},
    {"freeSpinCountLabelXOffset", 0},
    {"freeSpinCountLabelYOffset", 0},
};

constexpr AssetEntry skin[] = {
    {"titleYPosition", 10},
    {"infoPages", Pages{{"rules", "free_spin", "paytable", "paylines"}}},
    {"buttonLeftXPosition", -80},
    {"buttonRightXPosition", 80},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"freeSpinsStartYPosition", -120},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -120},
    {"freeSpinsEndYPosition", -350},
    {"spinSounds", 4},
    {"symbolLand"},
    {"bonusWon"},
    {"winSoundFormat"},
    {"symbolVanishSound"},
    {"freeSpinCountLabelXOffset", 80},
    {"freeSpinCountLabelYOffset", 42.5},
};
constexpr AssetEntry luau[] = {
    {"titleYPosition", -7},
    {"infoPages", Pages{{"rules", "free_spins", "paytable", "paylines"}}},
    {"buttonLeft", Buttons{"_button_left_normal_normal.png", "_button_left_normal_pressed.png",
                           "_button_left_normal_disabled.png"}},
    {"buttonLeftXPosition", -60},
    {"buttonRight", Buttons{"_button_right_normal_normal.png", "_button_right_normal_pressed.png",
                            "_button_right_normal_disabled.png"}},
    {"buttonRightXPosition", 60},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "_font_large"},
    {"freeSpinsAddedDialogFont", "_font_large"},
    {"freeSpinsEndDialogFont", "_font_large"},
    {"freeSpinCountLabelXOffset", 68},
    {"freeSpinCountLabelYOffset", 20},
};
constexpr AssetEntry music[] = {
    {"titleYPosition", -7},
    {"symbolLand", Absent{}},
    {"bonusWon", Absent{}},
    {"winSoundFormat", Absent{}},
    {"symbolVanishSound", Absent{}},
    {"freeSpinCountLabelXOffset", 60},
    {"freeSpinCountLabelYOffset", 35},
};
constexpr AssetEntry mayan[] = {{"winFont", "_font_popup"}};
constexpr AssetEntry winter[] = {
    {"titleYPosition", -7},
    {"winFont", "_font_popup"},
    {"freeSpinCountLabelYOffset", 35},
};
constexpr AssetEntry trolls[] = {
    {"titleYPosition", 5},
    {"freeSpinsFrameYPosition", 10},
};
constexpr AssetEntry fourjuly[] = {
    {"freeSpinCountLabelXOffset", 60},
    {"freeSpinCountLabelYOffset", 30},
};

constexpr Theme reskin(std::string_view name, std::string_view art, AssetEntries own = {},
                       AssetEntries last = {}) {
    return {.name = name,
            .family = SlotFamily::Dravin,
            .art = art,
            .assets = {usualLook, skin, own, last},
            .place = {12, -345},
            .screen = cascadeScreen,
            .spins = &cascades};
}

constexpr Theme themes[] = {
    {.name = "Dravin",
     .family = SlotFamily::Dravin,
     .art = "dravin",
     .assets = {ownBar, usualLook, dravin},
     .bar = BottomBar::own,
     .place = {12, -320},
     .screen = cascadeScreen,
     .spins = &cascades},
    reskin("Luau", "luau", luau),
    reskin("Music", "music", music),
    reskin("Mayan", "mayan", music, mayan),
    reskin("Winter", "winter", winter),
    reskin("Condo", "condo"),
    reskin("Ice", "ice"),
    reskin("Totem", "totem"),
    reskin("Castaway", "castaway"),
    reskin("Trolls", "trolls", trolls),
    reskin("Fourjuly", "fourjuly", trolls, fourjuly),
    {.name = "TumbleMechanic",
     .family = SlotFamily::Dravin,
     .assets = {usualLook, skin, trolls, fourjuly},
     .bar = BottomBar::asked,
     .place = {12, -345},
     .plain = "Fourjuly",
     .rowMovesReels = true,
     .screen = cascadeScreen,
     .spins = &cascades},
};

}  // namespace

std::span<const Theme> dravinThemes() { return themes; }

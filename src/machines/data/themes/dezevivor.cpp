#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry dezeVivor[] = {
    {"buttonInfo", sameForAll("_hud_button_paytable.png")},
    {"infoPages", Pages{{"game_rules", "free_spin", "payouts", "paylines"}}},
    {"buttonLeft", sameForAll("_info_arrow_left.png")},
    {"buttonLeftXPosition", -50},
    {"buttonRight", sameForAll("_info_arrow_right.png")},
    {"buttonRightXPosition", 50},
    {"buttonClose", sameForAll("_button_close_idle.png")},
    {"buttonCloseXPosition", 70},
    {"buttonCloseYPosition", 70},
    {"betFrame", "_hud_frame_money.png"},
    {"betXPosition", -180},
    {"betYPosition", 0},
    {"betFontColor"},
    {"betFontSize"},
    {"winXPosition", 360},
    {"winYPosition", 0},
    {"winFontColor"},
    {"winFontSize"},
    {"buttonMaxBet", sameForAll("_hud_button_max.png")},
    {"buttonLowerBet", sameForAll("_hud_button_bet_decrease.png")},
    {"lowerBetXPosition", -328},
    {"lowerBetYPosition", 0},
    {"buttonRaiseBet", sameForAll("_hud_button_bet_increase.png")},
    {"raiseBetXPosition", -34},
    {"raiseBetYPosition", 0},
    {"buttonSpin", sameForAll("_hud_button_spin.png")},
    {"buttonStop", sameForAll("_hud_button_stop.png")},
    {"reelFrame", "_frame_main.png"},
    {"activeSymbolHighlight", "_payline_border.png"},
    {"inactiveSymbolHighlight", "_payline_border_grey.png"},
    {"freeSpinsReelFrame", "_frame_freespin.png"},
    {"freeSpinsReelFrameXOffset", -12},
    {"freeSpinsReelFrameYOffset", 22},
    {"normalSpinsBackground", "_bg_main.png"},
    {"freeSpinsBackground", "_bg_freespin.png"},
    {"freeSpinsStartDialogBackground", "_popup_bg_short.png"},
    {"freeSpinsStartDialogFont", "font_medium_numbers"},
    {"freeSpinsStartYPosition", -50},
    {"buttonStart", sameForAll("_popup_button_start.png")},
    {"buttonStartYPosition", 50},
    {"freeSpinsEndDialogBackground", "_popup_you_won.png"},
    {"freeSpinsEndDialogFont", "font_medium_numbers"},
    {"freeSpinsEndYPosition", -200},
    {"amountWonScale", 0.8},
    {"expandingWildSound", "wild.mp3"},
    {"bigWinSound", "Big_Win.mp3"},
    {"bigWinEffect", "_results_big_win"},
    {"superWinEffect", "_results_super_win"},
    {"megaWinEffect", "_results_mega_win"},
    {"anticipationMode", false},
    {"winFont", "font_bold_numbers"},
};

// The series cannot be prolonged: no dialog tells of further free spins.
constexpr AssetEntry skin[] = {
    {"titleYPosition", -10},
    {"infoPages", Pages{{"rules", "free_spin", "paytable", "paylines"}}},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"freeSpinsAddedDialogBackground", Absent{}},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsEndYPosition", -350},
    {"freeSpinsReelFrame"},
    {"freeSpinsReelFrameXOffset", 0},
    {"freeSpinsReelFrameYOffset", 0},
    {"expandingWildSound"},
    {"bigWinEffect"},
    {"superWinEffect"},
    {"megaWinEffect"},
    {"anticipationMode", true},
};
constexpr AssetEntry sharedFonts[] = {
    {"infoPages", Pages{{"rules", "freespin", "paytable", "paylines"}}},
    {"freeSpinsFont", "font_counter"},
    {"freeSpinsStartDialogBackground", "_popup_spin_award.png"},
    {"freeSpinsStartDialogFont", "font_large"},
    {"freeSpinsEndDialogFont", "font_large"},
};
constexpr AssetEntry ravari[] = {{"spinSounds", 4}};
constexpr AssetEntry dino[] = {
    {"titleYPosition", -75},
    {"freeSpinsYPosition", -50},
    {"winFont", "_font_popup"},
};
constexpr AssetEntry julyfourth[] = {
    {"titleYPosition", 50},          {"winYPosition", 40},
    {"freeSpinsYPosition", -50},     {"freeSpinsStartYPosition", -260},
    {"freeSpinsEndYPosition", -260},
};
constexpr AssetEntry vavudeTwo[] = {
    {"freeSpinsFrameYPosition", 30},
    {"freeSpinsStartYPosition", -150},
};
constexpr AssetEntry jungle[] = {
    {"titleYPosition", 40},           {"winYPosition", 40},
    {"freeSpinsYPosition", -50},      {"freeSpinsEndYPosition", -260},
    {"freeSpinsFrameYPosition", 30},  {"freeSpinsStartYPosition", -150},
    {"freeSpinsCountXPosition", -10},
};
constexpr AssetEntry vict[] = {{"titleYPosition", 0}};

constexpr SpinStyle spins(double suspense, double mirrorSeconds) {
    SpinStyle style = quickThemedSpins;
    style.suspense = suspense;
    style.mirrorSeconds = mirrorSeconds;
    style.bigWin = fromFive;
    return style;
}
constexpr SpinStyle calmSpins = spins(0, 1.5), tenseSpins = spins(2, 1.5), swiftSpins = spins(2, .5);

constexpr Theme reskin(std::string_view name, std::string_view art, ReelPlace place, const SpinStyle& spins,
                       AssetEntries own, AssetEntries last = {}) {
    return {.name = name,
            .family = SlotFamily::DezeVivor,
            .art = art,
            .assets = {usualLook, skin, own, last},
            .place = place,
            .screen = mirroringScreen,
            .spins = &spins};
}

constexpr Theme themes[] = {
    {.name = "DezeVivor",
     .family = SlotFamily::DezeVivor,
     .art = "sw",
     .assets = {dezeVivor},
     .bar = BottomBar::own,
     .place = {16, -280},
     .further = {.title = "sw_title.png"},
     .music = "music.mp3",
     .screen = mirroringScreen,
     .spins = &calmSpins},
    reskin("Ravari", "ravari", {16, -340}, tenseSpins, sharedFonts, ravari),
    reskin("Unicorn", "unicorn", {16, -340}, tenseSpins, sharedFonts),
    reskin("Dino", "dino", {16, -360}, tenseSpins, dino),
    reskin("Julyfourth", "julyfourth", {23, -360}, tenseSpins, julyfourth),
    reskin("VavudeTwo", "vavudetwo", {23, -345}, swiftSpins, julyfourth, vavudeTwo),
    reskin("Jungle", "jungle", {23, -345}, swiftSpins, jungle),
    reskin("Vict", "vict", {23, -345}, swiftSpins, jungle, vict),
    {.name = "MirrorMechanic",
     .family = SlotFamily::DezeVivor,
     .assets = {usualLook, skin, jungle, vict},
     .bar = BottomBar::asked,
     .place = {16, -340},
     .plain = "Ravari",
     .rowMovesReels = true,
     .screen = mirroringScreen,
     .spins = &tenseSpins},
};

}  // namespace

std::span<const Theme> dezeVivorThemes() { return themes; }

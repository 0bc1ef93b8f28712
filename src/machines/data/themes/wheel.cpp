#include "machines/data/themes/theme.h"

namespace {

// Reels with a jackpot on one side and the rule of the bonus wheel on the other; no free spins.
constexpr AssetEntry wheelLook[] = {
    {"title"},
    {"titleYPosition", 10},
    {"jackpotFrame"},
    {"jackpotFrameXPosition", 440},
    {"jackpotFrameYPosition", 50},
    {"jackpotFont"},
    {"jackpotXPosition", 40},
    {"jackpotYPosition", 25},
    {"jackpotMultiplierFontColor"},
    {"jackpotMultiplierXPosition", 12},
    {"jackpotMultiplierYPosition", -2},
    {"spinRule"},
    {"spinRuleXPosition", -440},
    {"spinRuleYPosition", 50},
    {"infoPages", Pages{{"rules", "paytable"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -70},
    {"buttonRight"},
    {"buttonRightXPosition", 70},
    {"buttonClose", sharedClose},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"winFont"},
    {"bonusWinDialog"},
    {"bonusWinFont"},
    {"bonusBreakdownFont"},
    {"reelFrame"},
    {"reelFrameXPosition", 0},
    {"reelFrameYPosition", 0},
    {"reelOverlay", "_reel_foreground.png"},
    {"reelOverlayXPosition", -60},
    {"reelOverlayYPosition", 2},
    {"buttonBonusSpin"},
    {"spinSounds", 5},
    {"wheelTransitionInEffect"},
    {"wheelHighlightWedgeEffect"},
    {"wheelTriggerSound"},
    {"wheelSpinMusic"},
    {"wheelTickSound"},
    {"wheelCompleteSound"},
};

// The first two bring a bar of their own.
constexpr std::string_view blue = "[1, 3, 205]", purple = "[154, 52, 205]";
constexpr Buttons featureSpin{"_feature_button_spin_normal.png", "_feature_button_spin_pressed.png",
                              "_feature_button_spin_disabled.png"};
constexpr AssetEntry blueBar[] = {
    {"betFontColor", blue},           {"winFontColor", blue},
    {"lowerBetYPosition", -48},       {"raiseBetYPosition", -48},
    {"titleYPosition", -20},          {"buttonClose"},
    {"jackpotFrameYPosition", 4},     {"spinRuleYPosition", 4},
    {"buttonBonusSpin", featureSpin}, {"wheelHighlightWedgeEffect", "_bonus_transition_win"},
};
constexpr AssetEntry wheel[] = {
    {"jackpotYPosition", -20},          {"jackpotMultiplierFontColor", purple},
    {"jackpotMultiplierXPosition", 19}, {"jackpotMultiplierYPosition", -34},
    {"winFont", "_font_bonus_result"},  {"bonusWinDialog", "_popup_bonus_results.png"},
    {"bonusBreakdownFont", Absent{}},   {"reelFrameYPosition", 55},
    {"reelOverlayXPosition", 0},        {"reelOverlayYPosition", 55},
};
constexpr AssetEntry diner[] = {
    {"jackpotFont", "font_jackpot_counter"},
    {"jackpotFontColor", purple},
    {"jackpotXPosition", 20},
    {"jackpotMultiplierYPosition", 0},
    {"buttonCloseXPosition", 40},
    {"buttonCloseYPosition", 40},
    {"winFont", "font_bonus_result"},
    {"bonusWinFont", "font_bonus_result"},
    {"bonusBreakdownFont", "font_bonus_math"},
    {"reelOverlayXPosition", -42},
    {"spinSounds", 6},
    {"wheelTriggerSound", "wheel_trigger.mp3"},
    {"wheelSpinMusic", "free_spin_music.mp3"},
    {"wheelTickSound", Absent{}},
    {"wheelCompleteSound", "wheel_complete.mp3"},
};

constexpr AssetEntry weather[] = {
    {"titleYPosition", 30},
    {"winFont", "_font_bonus_result"},
    {"reelOverlayXPosition", -42},
};
constexpr AssetEntry cinema[] = {
    {"titleYPosition", 30},
    {"jackpotMultiplierXPosition", 15},
    {"jackpotMultiplierYPosition", -7},
    {"winFont", "_font_bonus_result"},
    {"reelOverlayXPosition", -42},
};
constexpr AssetEntry soda[] = {{"jackpotMultiplierXPosition", 10}};
constexpr AssetEntry trick[] = {
    {"jackpotFrameYPosition", 20}, {"jackpotMultiplierYPosition", -7}, {"spinRuleYPosition", 20},
    {"buttonCloseXPosition", 75},  {"buttonCloseYPosition", 60},
};
constexpr AssetEntry wacky[] = {
    {"jackpotFrameYPosition", 20}, {"jackpotMultiplierXPosition", -15}, {"jackpotMultiplierYPosition", 30},
    {"spinRuleYPosition", 20},     {"buttonCloseXPosition", 75},        {"buttonCloseYPosition", 60},
};
constexpr AssetEntry fromTemplate[] = {
    {"jackpotFrameYPosition", 20}, {"jackpotMultiplierYPosition", 0}, {"spinRuleYPosition", 20},
    {"buttonCloseXPosition", 75},  {"buttonCloseYPosition", 60},
};

constexpr Theme reskin(std::string_view name, std::string_view art, AssetEntries own, float y = -350) {
    return {.name = name,
            .family = SlotFamily::Wheel,
            .art = art,
            .assets = {wheelLook, own},
            .place = {10, y},
            .screen = wheelScreen,
            .spins = &wheelSpins};
}
constexpr Theme withOwnBar(std::string_view name, std::string_view art, AssetEntries own) {
    Theme theme = reskin(name, art, own, -360);
    theme.assets = {ownBar, wheelLook, blueBar, own};
    theme.bar = BottomBar::own;
    return theme;
}

constexpr Theme themes[] = {
    withOwnBar("Wheel", "wheel", wheel),
    withOwnBar("Diner", "diner", diner),
    reskin("Weather", "weather", weather, -360),
    reskin("Cinema", "cinema", cinema, -360),
    reskin("Soda", "soda", soda),
    reskin("Trick", "trick", trick),
    reskin("Wacky", "wacky", wacky),
    {.name = "WheelMechanic",
     .family = SlotFamily::Wheel,
     .assets = {wheelLook, fromTemplate},
     .bar = BottomBar::asked,
     .place = {10, -350},
     .plain = "Trick",
     .rowMovesReels = true,
     .screen = wheelScreen,
     .spins = &wheelSpins},
};

}  // namespace

std::span<const Theme> wheelThemes() { return themes; }

// The three-reel machines: Diamonds with its skins, and Darada.
#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry diamonds[] = {
    {"title"},
    {"titleYPosition", -10},
    {"infoPages", Pages{{"paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -70},
    {"buttonRight"},
    {"buttonRightXPosition", 70},
    {"buttonClose"},
    {"buttonCloseXPosition", 70},
    {"buttonCloseYPosition", 70},
    {"betFontColor", "[240, 159, 1]"},
    {"winFontColor", "[240, 159, 1]"},
    {"buttonMaxBet",
     Buttons{"_button_maxbet_normal.png", "_button_maxbet_pressed.png", "_button_maxbet_disabled.png"}},
    {"lowerBetYPosition", -48},
    {"raiseBetYPosition", -48},
    {"winFont"},
    {"reelFrame", "_reelframe.png"},
    {"spinSounds", 5},
    {"activeSymbolHighlight"},
};

constexpr AssetEntry darada[] = {
    {"buttonLeftXPosition", -90}, {"buttonRightXPosition", 90},        {"buttonMaxBet"},
    {"reelFrame", Absent{}},      {"activeSymbolHighlight", Absent{}}, {"spinSounds", Absent{}},
};

// Two pages of pay table, steppers without a picture over the reels.
constexpr AssetEntry paged[] = {
    {"title"},
    {"titleYPosition", 5},
    {"winFont"},
    {"infoPages", Pages{{"paytable", "paylines"}}},
    {"buttonLeft"},
    {"buttonLeftXPosition", -70},
    {"buttonRight"},
    {"buttonRightXPosition", 70},
    {"buttonClose", sharedClose},
    {"buttonCloseXPosition", 70},
    {"buttonCloseYPosition", 70},
    {"reelFrame"},
    {"spinSounds", 4},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
};
constexpr AssetEntry circus[] = {
    {"titleYPosition", 10},
    {"buttonLeft", sameForAll("_button_left.png")},
    {"buttonRight", sameForAll("_button_right.png")},
    {"buttonClose"},
    {"spinSounds", 5},
    {"inactiveSymbolHighlight", Absent{}},
};
constexpr AssetEntry tomato[] = {
    {"buttonClose"},
    {"spinSounds", 5},
    {"inactiveSymbolHighlight", Absent{}},
};

// One page, and a picture over the reels.
constexpr AssetEntry overlaid[] = {
    {"winFont"},
    {"infoPages", Pages{{"paytable"}}},
    {"title"},
    {"titleYPosition", -290},
    {"buttonClose"},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"reelFrame"},
    {"reelOverlay"},
    {"reelOverlayXPosition", 5},
    {"reelOverlayYPosition", -105},
    {"clipXPosition", -105},
    {"clipYPosition", -150},
    {"reelsXPosition", 22},
    {"spinSounds", 5},
};
constexpr AssetEntry carnival[] = {{"titleYPosition", -282}};
constexpr AssetEntry egg[] = {
    {"titleYPosition", -150},    {"buttonClose", sharedClose}, {"reelOverlayXPosition", Absent{}},
    {"reelOverlayYPosition", 0}, {"clipXPosition", -80},       {"clipYPosition", -75},
    {"reelsXPosition", 40},
};
constexpr AssetEntry usa[] = {
    {"title", Absent{}},           {"titleYPosition", Absent{}}, {"reelOverlayXPosition", Absent{}},
    {"reelOverlayYPosition", -40}, {"clipXPosition", -120},      {"clipYPosition", -125},
    {"reelsXPosition", 60},
};

constexpr auto family = SlotFamily::Diamonds;
constexpr Theme themes[] = {
    {.name = "Diamonds",
     .family = family,
     .art = "diamonds",
     .assets = {ownBar, diamonds},
     .bar = BottomBar::own,
     .place = {40, -344}},
    {.name = "Darada",
     .nameInClass = "Sevens",
     .family = SlotFamily::Darada,
     .art = "sevens",
     .assets = {ownBar, diamonds, darada},
     .bar = BottomBar::own,
     .place = {40, -344},
     .further = {.reelFrame = "sevens_reel_frame.png"}},
    {.name = "Aussie", .family = family, .art = "aussie", .assets = {paged}, .place = {40, -344}},
    {.name = "Irish", .family = family, .art = "irish", .assets = {paged}, .place = {40, -344}},
    {.name = "Mine", .family = family, .art = "mine", .assets = {paged}, .place = {40, -344}},
    {.name = "Tomato", .family = family, .art = "tomato", .assets = {paged, tomato}, .place = {40, -344}},
    {.name = "Circus", .family = family, .art = "circus", .assets = {paged, circus}, .place = {40, -344}},
    {.name = "Blaze", .family = family, .art = "blaze", .assets = {paged}, .place = {30, -344}},
    {.name = "Farm", .family = family, .art = "farm", .assets = {paged}, .place = {30, -344}},
    {.name = "Vantora", .family = family, .art = "vantora", .assets = {paged}, .place = {30, -344}},
    {.name = "Jack", .family = family, .art = "jack", .assets = {paged}, .place = {30, -344}},
    {.name = "Heart", .family = family, .art = "heart", .assets = {paged}, .place = {30, -344}},
    {.name = "USA",
     .family = family,
     .art = "usa",
     .assets = {overlaid, usa},
     .place = {50, -110},
     .further = {.title = "usa_machine_title.png"}},
    {.name = "Egg", .family = family, .art = "egg", .assets = {overlaid, egg}, .place = {50, -200}},
    {.name = "Carnival",
     .family = family,
     .art = "carnival",
     .assets = {overlaid, carnival},
     .place = {50, -50}},
    {.name = "Love", .family = family, .art = "love", .assets = {overlaid}, .place = {50, -40}},
    {.name = "Tide", .family = family, .art = "tide", .assets = {overlaid}, .place = {50, -50}},
    {.name = "DinoTwo", .family = family, .art = "dino2", .assets = {overlaid}, .place = {50, -50}},
    {.name = "Trove", .family = family, .art = "trove", .assets = {overlaid}, .place = {50, -50}},
    {.name = "SingleLineMechanic",
     .family = family,
     .assets = {overlaid},
     .bar = BottomBar::asked,
     .place = {50, -110},
     .plain = "USA",
     .rowMovesReels = true},
    {.name = "Vudezezod",
     .nameInClass = "Zudazudaz",
     .family = family,
     .art = "alps",
     .assets = {paged},
     .place = {40, -344},
     .screen = themedScreen},
    {.name = "StepperMechanic",
     .family = family,
     .assets = {paged},
     .bar = BottomBar::asked,
     .place = {30, -344},
     .plain = "Heart",
     .rowMovesReels = true},
};

}  // namespace

std::span<const Theme> diamondsThemes() { return themes; }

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
constexpr auto common = BottomBar::common;
constexpr Theme themes[] = {
    {"Diamonds",
     "DiamondsSlotMachineData",
     family,
     "diamonds",
     {ownBar, diamonds},
     BottomBar::own,
     {40, -344}},
    {"Darada",
     "SevensSlotMachineData",
     SlotFamily::Darada,
     "sevens",
     {ownBar, diamonds, darada},
     BottomBar::own,
     {40, -344}},

    {"Aussie", "AussieSlotMachineData", family, "aussie", {paged}, common, {40, -344}},
    {"Irish", "IrishSlotMachineData", family, "irish", {paged}, common, {40, -344}},
    {"Mine", "MineSlotMachineData", family, "mine", {paged}, common, {40, -344}},
    {"Tomato", "TomatoSlotMachineData", family, "tomato", {paged, tomato}, common, {40, -344}},
    {"Circus", "CircusSlotMachineData", family, "circus", {paged, circus}, common, {40, -344}},
    {"Blaze", "BlazeSlotMachineData", family, "blaze", {paged}, common, {30, -344}},
    {"Farm", "FarmSlotMachineData", family, "farm", {paged}, common, {30, -344}},
    {"Vantora", "VantoraSlotMachineData", family, "vantora", {paged}, common, {30, -344}},
    {"Jack", "JackSlotMachineData", family, "jack", {paged}, common, {30, -344}},
    {"Heart", "HeartSlotMachineData", family, "heart", {paged}, common, {30, -344}},

    {"USA", "USASlotMachineData", family, "usa", {overlaid, usa}, common, {50, -110}},
    {"Egg", "EggSlotMachineData", family, "egg", {overlaid, egg}, common, {50, -200}},
    {"Carnival", "CarnivalSlotMachineData", family, "carnival", {overlaid, carnival}, common, {50, -50}},
    {"Love", "LoveSlotMachineData", family, "love", {overlaid}, common, {50, -40}},
    {"Tide", "TideSlotMachineData", family, "tide", {overlaid}, common, {50, -50}},
    {"DinoTwo", "DinoTwoSlotMachineData", family, "dino2", {overlaid}, common, {50, -50}},
    {"Trove", "TroveSlotMachineData", family, "trove", {overlaid}, common, {50, -50}},

    {"SingleLineMechanic",
     "SingleLineMechanicSlotMachineData",
     family,
     "",
     {overlaid},
     BottomBar::asked,
     {50, -110},
     "USA",
     true},
    {"StepperMechanic",
     "StepperMechanicSlotMachineData",
     family,
     "",
     {paged},
     BottomBar::asked,
     {30, -344},
     "Heart",
     true},
};

}  // namespace

std::span<const Theme> diamondsThemes() { return themes; }

/*
 * Defines the looks of the Rezez family as constant tables. The themes start from usualLook, lay
 * skin over it and, where they differ further, add one or two lists; the last list to name a key
 * decides. The rows leave through rezezThemes, which findTheme searches.
 */
#include "machines/data/themes/theme.h"

namespace {

// Shared by all themes of this table, so a change here reaches those that do not override the key.
// Ninja adds no list and takes everything as it stands.
constexpr AssetEntry skin[] = {
    {"titleYPosition", -10},
    {"infoPages", Pages{{"rules", "paytable", "paylines"}}},
    {"buttonLeftXPosition", -70},
    {"buttonRightXPosition", 70},
    {"buttonCloseXPosition", 50},
    {"buttonCloseYPosition", 50},
    {"freeSpinsStartYPosition", -160},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -80},
    {"freeSpinsEndYPosition", -240},
    {"cloneEffectName"},
    {"cloneEffectPosition", 8},  // the centre
};
// Overrides skin: the clone effect position goes from 8 to 0, and the page buttons from -70 and 70
// to -50 and 50.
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
// Leaves freeSpinsStartYPosition at skin's -160, while the end dialog goes from -240 to -200.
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
// Three themes use this list: Zombie, Surf and CloneMechanic.
constexpr AssetEntry zombie[] = {
    {"freeSpinsEndYPosition", -260},
    {"freeSpinsCountBgYPosition", -10},
    {"freeSpinsCountXPosition", -5},
    {"freeSpinsCountYPosition", 25},
};
// Must follow zombie: it changes freeSpinsCountYPosition from 25 to 15 and keeps the other three
// values.
constexpr AssetEntry clone[] = {{"freeSpinsCountYPosition", 15}};

constexpr auto family = SlotFamily::Rezez;
// The asset lists of CloneMechanic count only for rows with codeDirName. Without it the assets
// come from Rezez, and zombie and clone play no part.
constexpr Theme themes[] = {
    {.name = "Rezez", .family = family, .art = "rezez", .assets = {usualLook, skin, rezez}, .place = {12}},
    {.name = "Steam", .family = family, .art = "steam", .assets = {usualLook, skin, steam}, .place = {12}},
    {.name = "Sweet", .family = family, .art = "sweet", .assets = {usualLook, skin, sweet}, .place = {12}},
    {.name = "Ninja", .family = family, .art = "ninja", .assets = {usualLook, skin}, .place = {5}},
    {.name = "Zombie",
     .family = family,
     .art = "zombie",
     .assets = {usualLook, skin, zombie},
     .place = {8, -345}},
    {.name = "Surf",
     .family = family,
     .art = "surf",
     .assets = {usualLook, skin, zombie},
     .place = {8, -345}},
    {.name = "CloneMechanic",
     .family = family,
     .assets = {usualLook, skin, zombie, clone},
     .bar = BottomBar::asked,
     .place = {12},
     .plain = "Rezez",
     .rowMovesReels = true},
};

}  // namespace

std::span<const Theme> rezezThemes() { return themes; }

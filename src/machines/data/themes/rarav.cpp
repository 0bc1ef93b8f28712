/*
 * Holds the asset lists and theme rows of the Rarav family as constant data. A theme layers up to
 * four lists, and the last one to name a key decides, so the order in .assets matters: usualLook
 * stands before the lists that change it. An entry with a key alone takes the standard value. The
 * rows leave through raravThemes, and findTheme searches them by name.
 */
#include "machines/data/themes/theme.h"

namespace {

// Follows usualLook, so 0 replaces its button offsets of -50 and 50, and Absent removes its
// spinSounds of 5. The fonts here have no "_" and so do not take "voror" in front.
constexpr AssetEntry rarav[] = {
    {"titleYPosition", 2},
    {"infoPages", Pages{{"rules", "feature", "paytable", "paylines"}}},
    {"buttonLeftXPosition", 0},
    {"buttonRightXPosition", 0},
    {"buttonCloseXPosition", 0},
    {"buttonCloseYPosition", 0},
    {"freeSpinsBackgroundMusic"},
    {"freeSpinsStartDialogFont", "font_popup"},
    {"freeSpinsStartYPosition", -110},
    {"freeSpinsAddedDialogFont", "font_popup"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndDialogFont", "font_popup"},
    {"freeSpinsEndYPosition", -500},
    {"freeSpinsFont", "font_counter"},
    {"amountWonScale", 0.8},
    {"spinSounds", Absent{}},
};

// The skins place and colour the common bar themselves.
constexpr AssetEntry skin[] = {
    {"titleYPosition", -15},
    {"infoPages", Pages{{"rules", "feature", "paytable", "paylines"}}},
    {"buttonLeftXPosition", 0},
    {"buttonRightXPosition", 0},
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
    {"freeSpinsBackgroundMusic"},
    {"freeSpinsStartYPosition", -150},
    {"freeSpinsAddedDialogFont"},
    {"freeSpinsAddedYPosition", -90},
    {"freeSpinsEndYPosition", -310},
    {"freeSpinsFrameYPosition", 10},
    {"freeSpinsXPosition", -20},
    {"freeSpinsYPosition", 10},
    {"amountWonScale", 0.8},
    {"spinSounds", Absent{}},
};
// Must follow skin: Absent takes away the counter positions 10, -20 and 10 set there, and
// titleYPosition goes from -15 to 2.
constexpr AssetEntry counterInPlace[] = {
    {"titleYPosition", 2},
    {"freeSpinsStartYPosition", -110},
    {"winFont", "_font_popup"},
    {"freeSpinsFrameYPosition", Absent{}},
    {"freeSpinsXPosition", Absent{}},
    {"freeSpinsYPosition", Absent{}},
};
// Stands last in its theme, so winFont ends as "razaz_font_large" although counterInPlace gave
// "_font_popup".
constexpr AssetEntry razaz[] = {
    {"freeSpinsStartDialogFont", "_font_large"},
    {"freeSpinsAddedDialogFont", "_font_large"},
    {"freeSpinsEndDialogFont", "_font_large"},
    {"freeSpinsEndYPosition", -180},
    {"winFont", "_font_large"},
};
// Unlike counterInPlace, this keeps the counter positions of skin.
constexpr AssetEntry stock[] = {
    {"titleYPosition", 2},
    {"winFont", "_font_popup"},
};

// Also decides the reel timing: spins defaults to usualSpins(family), which gives fiveReelSpins
// here.
constexpr auto family = SlotFamily::Rarav;
// A single number in .place sets the gap and leaves y at -340. Rows of StickyWildsMechanic without
// codeDirName show the entries and art of Haunted.
constexpr Theme themes[] = {
    {.name = "Rarav",
     .nameInClass = "Voror",
     .family = family,
     .art = "voror",
     .assets = {ownBar, usualLook, rarav},
     .bar = BottomBar::own},
    {.name = "Pirate", .family = family, .art = "pirate", .assets = {usualLook, skin, counterInPlace}},
    {.name = "Planetarium",
     .family = family,
     .art = "planetarium",
     .assets = {usualLook, skin, counterInPlace},
     .place = {9}},
    {.name = "Razaz",
     .family = family,
     .art = "razaz",
     .assets = {usualLook, skin, counterInPlace, razaz},
     .place = {9}},
    {.name = "Stock", .family = family, .art = "stock", .assets = {usualLook, skin, stock}, .place = {9}},
    {.name = "Chess", .family = family, .art = "chess", .assets = {usualLook, skin}, .place = {9}},
    {.name = "Haunted", .family = family, .art = "haunted", .assets = {usualLook, skin}, .place = {9}},
    {.name = "Depth", .family = family, .art = "depth", .assets = {usualLook, skin}, .place = {9}},
    {.name = "StickyWildsMechanic",
     .family = family,
     .assets = {usualLook, skin},
     .bar = BottomBar::asked,
     .place = {9},
     .plain = "Haunted",
     .rowMovesReels = true},
};

}  // namespace

std::span<const Theme> raravThemes() { return themes; }

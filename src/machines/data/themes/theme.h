#pragma once
// The machines' themes as tables: which art, fonts and sounds a machine shows, and where. One row a theme,
// one file a family. Nothing here but the standard library, so that the content build can read the same rows.
//
// Our screens ask for the names of pictures, fonts and pages (`machineArt` lists them) and for "freeSpins";
// of a template's row also for "soundFiles", "reelGap", "scaledPointX" and "scaledPointY". All other
// positions, sizes, sounds and effects belong to art that is not ours. They stay: a host may rely on them.
#include <array>
#include <span>
#include <string_view>
#include <variant>

#include "machines/data/themes/spin_style.h"
#include "machines/spin/family.h"

// ---- What an entry of the asset table may hold. A text that begins with "_" follows the theme's art word.
struct Standard {};  // the value that most themes have, from `standardAssets`
struct Absent {};    // takes away what the entries before it gave
struct FromRow {};   // of a template: a number that the machine's row must bring
struct Buttons {     // one entry, three keys: the key with "Normal", "Touched" and "Disabled"
    std::string_view normal, touched, disabled;
};
struct Texts {
    std::array<std::string_view, 5> items;
};
struct Pages {  // pages of the pay table, each "_info_" + page + ".png"
    std::array<std::string_view, 5> items;
};
using AssetValue =
    std::variant<Standard, Absent, FromRow, std::string_view, double, bool, Buttons, Texts, Pages>;

struct AssetEntry {
    std::string_view key;
    AssetValue value;

    constexpr AssetEntry(std::string_view k) : key(k) {}
    constexpr AssetEntry(std::string_view k, const char* text) : key(k), value(std::string_view(text)) {}
    constexpr AssetEntry(std::string_view k, double number) : key(k), value(number) {}
    constexpr AssetEntry(std::string_view k, int number) : key(k), value(double(number)) {}
    constexpr AssetEntry(std::string_view k, bool on) : key(k), value(on) {}
    constexpr AssetEntry(std::string_view k, AssetValue v) : key(k), value(v) {}
};
using AssetEntries = std::span<const AssetEntry>;

constexpr AssetValue sameForAll(std::string_view image) { return Buttons{image, image, image}; }

enum class BottomBar {
    own,     // the theme brings its whole bar, or has none
    common,  // the shared bar fills in what the theme does not set
    asked,   // the machine's row decides with "isUseCommonBottomHUD"; without it common
};

// Where the reels stand, in the units of the reference layout.
struct ReelPlace {
    float gap = 0, y = -340;
    bool gapOnScreen = false;  // the gap is meant in screen units already
};

// Pictures that the asset table has no entry for.
struct FurtherPictures {
    std::string_view reelFrame = {}, freeSpinsBackground = {}, title = {};
    std::array<std::string_view, 2> titleMessages = {};  // take turns with the title
    std::string_view freeSpinsTitle = {};                // stands there while free spins run
    std::array<std::string_view, 2> chosenTitles = {};   // likewise, for each kind that may be chosen
};

// The template that plays a theme's machines.
inline constexpr std::string_view usualScreen = "HighRollerMachine", themedScreen = "ThemedMachine",
                                  choosingScreen = "ChoiceMachine", wheelScreen = "WheelMachine",
                                  mirroringScreen = "MirrorMachine", mysteryScreen = "MysteryMachine",
                                  cascadeScreen = "CascadeMachine", waysScreen = "WaysMachine",
                                  changingScreen = "ChangingMachine";

struct Theme {
    std::string_view name;              // as registry rows write it
    std::string_view nameInClass = {};  // where other names of the theme begin with another word
    SlotFamily family;
    std::string_view art = {};           // begins the names of the theme's pictures; templates: from the row
    std::array<AssetEntries, 4> assets;  // later entries replace earlier ones
    BottomBar bar = BottomBar::common;
    ReelPlace place = {};
    FurtherPictures further = {};
    std::string_view music = {};  // a sound of the machine's own; most have none
    // Of a template: the theme that its rows without art of their own show. Itself: they must bring art.
    std::string_view plain = {};
    bool rowMovesReels = false;  // of a template: "reelGap", "scaledPointX" and "scaledPointY" count
    std::string_view screen = usualScreen;
    const SpinStyle* spins = usualSpins(family);
    bool isTemplate() const { return !plain.empty(); }
};

std::span<const Theme> diamondsThemes();  // with Darada
std::span<const Theme> vodiDoreThemes();
std::span<const Theme> zuraRuzaThemes();
std::span<const Theme> vivodoThemes();  // with Vedizavuz
std::span<const Theme> raravThemes();   // with Beer
std::span<const Theme> rezezThemes();
std::span<const Theme> geishaThemes();  // with Buffalo and Deal
std::span<const Theme> dravinThemes();
std::span<const Theme> wheelThemes();
std::span<const Theme> dozivizThemes();
std::span<const Theme> dezeVivorThemes();
std::span<const Theme> egyptThemes();  // with VovarizezuVavad
std::span<const Theme> thirdPartyThemes();

const Theme* findTheme(std::string_view name);  // by either name; none: no live machine plays it

// ---- Shared entries
inline constexpr int barTextSize = 65;
inline constexpr Buttons sharedClose{"button_close_normal.png", "button_close_pressed.png",
                                     "button_close_disabled.png"};

AssetEntries standardAssets();
AssetEntries commonBarAssets();  // the bottom bar that most machines share: 32 keys

// What most machines with free spins show: the rows of a theme name only what differs.
inline constexpr AssetEntry usualLook[] = {
    {"title"},
    {"freeSpinsFrame"},
    {"freeSpinsFont"},
    {"winFont"},
    {"buttonLeft"},
    {"buttonLeftXPosition", -50},
    {"buttonRight"},
    {"buttonRightXPosition", 50},
    {"buttonClose"},
    {"buttonCloseXPosition", 70},
    {"buttonCloseYPosition", 70},
    {"reelFrame"},
    {"spinSounds", 5},
    {"activeSymbolHighlight"},
    {"inactiveSymbolHighlight"},
    {"freeSpinsStartDialogBackground"},
    {"freeSpinsStartDialogFont"},
    {"freeSpinsAddedDialogBackground"},
    {"freeSpinsEndDialogBackground"},
    {"freeSpinsEndDialogFont"},
    {"normalSpinsBackground"},
    {"freeSpinsBackground"},
};

// A whole bar in the theme's own art: 32 keys.
inline constexpr AssetEntry ownBar[] = {
    {"buttonInfo"},
    {"betFrame"},
    {"betXPosition", 0},
    {"betYPosition", 40},
    {"betFontColor"},
    {"betFontSize"},
    {"winFrame"},
    {"winXPosition", 0},
    {"winYPosition", 40},
    {"winFontColor"},
    {"winFontSize"},
    {"buttonMaxBet"},
    {"buttonSpin"},
    {"buttonStop"},
    {"buttonLowerBet"},
    {"lowerBetXPosition", -166},
    {"lowerBetYPosition", -40},
    {"buttonRaiseBet"},
    {"raiseBetXPosition", 170},
    {"raiseBetYPosition", -40},
};

#pragma once
// The pictures of a machine's screen: which to load before it opens, and what each is for. A picture's use
// follows from the entry that names it, never from its file name.
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "machines/data/themes/theme.h"

enum class ArtRole {
    background,
    freeSpinsBackground,
    reelFrame,
    reelOverlay,
    title,
    titleMessage,           // takes turns with the title
    freeSpinsTitleMessage,  // stands there while free spins run
    highlightActive,
    freeSpinsFrame,
    freeSpinsStartDialog,
    freeSpinsAddedDialog,  // only when it differs from the start dialog
    freeSpinsEndDialog,
    freeSpinsReelFrame,
    freeSpinsChoice,   // a card for each kind of free spins
    startDialogDigit,  // ten, in order
    startDialogDollar,
    counterDigit,  // ten, in order
    payTablePage,
    payTableButton,
    symbol,
};
std::string_view artRoleName(ArtRole role);

struct ArtPiece {
    std::string key;  // content key
    ArtRole role;
    int kind = -1;  // of free spins: whose look it has, where the player chooses between two kinds
};

// All pictures but the symbols, which follow from the machine's symbol definitions.
std::vector<ArtPiece> machineArt(const Theme& theme, const Json& assets, std::string_view background);

// How this game names the pictures that no theme entry names: the machine's background (while free spins are
// played with "_bonus" after it) and its symbols. The manifests and symbol definitions of our content use
// these.
std::string standardBackground(const Json& assets, std::string_view art);
std::string standardSymbolImage(std::string_view art, std::string_view symbol);

// Of the picture that holds a symbol in parts, side by side: its plate, what moves on it, and the label over
// both. Not every symbol has one.
std::string symbolPartsKey(std::string_view symbolKey);

// Of the picture that holds those who stand beside the reels, over the lower part of that background.
std::string figuresKey(std::string_view backgroundKey);

std::string artKey(std::string_view imageName);  // ".png" removed wherever it stands

#pragma once
// Which machines the content is built for, and how each looks: its palette, emblems and words.
#include <map>
#include <string>
#include <vector>

#include "base/json.h"
#include "machines/data/themes/machine_art.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/family.h"
#include "pieces.h"

struct Machine {
    int index = 0;
    bool isClassic = false;
    std::string screen;  // the template that plays it
    SlotFamily family = SlotFamily::Diamonds;
    std::string art;                 // begins the names of its pictures
    std::vector<ArtPiece> pictures;  // what its screen loads besides the symbols
    std::string background;          // file name, for the manifest
    Json row;                        // of the game data; empty: the machine is not in the game yet
    Json look;                       // of content/art/themes.json
    Json plates;                     // pairs of colours behind its pictures, best first
    Values values;                   // the look as the pieces read it
    std::vector<Values> kinds;       // the same for each kind of free spins that the player may choose
    bool isOpen() const { return !row.empty(); }
    int number() const { return index + 1; }
};

struct MachineList {
    std::vector<Machine> machines;
    Json locked = Json::array();  // high-roller machines that cannot be played
    Json lockedClassic = Json::array();
};

// Content/art/themes.json, palettes.json and the fonts of machine.json.
struct Looks {
    Json themes, palettes, fonts;
};
// An error when two machines share more than two emblems: players would take one for the other.
MachineList listMachines(const Json& gameData, const Looks& looks);
// An error when a machine shows an emblem that does not exist.
void checkSpelling(const std::vector<Machine>& machines, const Pieces& pieces);

struct MachineSymbol {
    std::string name, key;  // in the pay table, and of its picture
};
std::vector<MachineSymbol> symbolsOf(const Machine& machine);

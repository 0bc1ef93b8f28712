#pragma once
// Spins with a given outcome, for those who test the game: a button on the machine opens the list. Released
// builds have neither.
#include <array>
#include <optional>
#include <string_view>

#include "engine/names.h"
#include "engine/node.h"
#include "machines/spin/classic.h"

class ClassicMachineScript;

// The reels behind an entry of ClassicFiveReelsSlotMachineData::getAllCheats. `collected`: the bonus symbols
// that the pool has; the next one lands.
std::optional<Window> cheatWindow(std::string_view key, const std::array<bool, classicReels>& collected);

// A hidden list of all cheats.
Node& addCheatMenu(Node& root, ClassicMachineScript& machine);

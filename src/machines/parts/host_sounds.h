#pragma once
// A template's machine may name sounds of its own in its row, by their role in the game: "soundFiles". What
// its host lacks stays ours.
#include <string_view>

#include "machines/data/base_slot_machine_data.h"

void useHostSounds(const BaseSlotMachineData& machine);  // in place of ours, until the machine is left
void useHostMusic(const BaseSlotMachineData& machine);   // in place of the lobby's
// One of a moment that is silent with us; nothing where the machine names none.
void playHostSound(const BaseSlotMachineData& machine, std::string_view role);

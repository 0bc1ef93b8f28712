#pragma once
// The pot of a single machine: all who play there fill it, and five of its signs on a line win it. The server
// keeps it and pays it once.
#include "machines/parts/mega_jackpot.h"

// The server hears of a spin; the jackpots in its answer reach all counters.
void feedMachineJackpot(int slotMachineIndex);

// The player has won it. Stored by the next `PlayerData::save`, and owed until the server has paid.
void oweMachineJackpot(int slotMachineIndex);

// Asks for all that are owed, each under the number that it was won with, so asking often does no harm. What
// comes is credited whoever still lives. Where `show` answers that nobody was there, it is celebrated over
// whatever screen stands.
void collectMachineJackpots(const ShowJackpot& show = [](const JackpotWin&) { return false; });

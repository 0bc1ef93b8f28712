#pragma once
// The pot of a single machine: all who play there fill it, and five of its signs on a line win it. The server
// keeps it and pays it once.
#include <optional>
#include <string>

#include "engine/names.h"
#include "engine/pending.h"
#include "machines/parts/mega_jackpot.h"

// The player has won it. Stored by the next `PlayerData::save`, and owed until the server has paid.
void oweMachineJackpot(int slotMachineIndex);

// Asks for all that are owed; what comes is credited, and celebrated over whatever screen stands.
void collectMachineJackpots();

// What the server hears of the spins at such a machine. The pot is fed first and asked for after the answer:
// requests that overtake each other would pay less than the pot shows, and lose its winner from the list.
class PotReports {
public:
    // The reels of a spin rest. A report that still waits for its answer speaks for this spin, too. What
    // comes is credited whoever still lives, and shown as `tellOfJackpot` says.
    void report(int slotMachineIndex, const ShowJackpot& show);

private:
    std::optional<Pending<std::string>> last_;
};

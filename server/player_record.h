#pragma once
// What the server knows of a signed-in player, and how the changes that a device sends enter it. No storage,
// no clock: documents in, document out.
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"

Json newPlayerRecord(double initialChips);

// Brings the machine table in line with the game data: one complete row for every machine, in its order.
void alignMachines(Json& record, const std::vector<std::string>& machineKeys);

// Adds a device's changes. Nothing that is counted falls below zero.
void foldChanges(Json& record, const Json& changes);

// Changes arrive under a number, and again under the same number, with what came since, when the device saw
// no reply. `taken` is what the number has brought so far, null when it is new. Answers what is to be added
// now; none when an earlier attempt comes late, for then everything in it has arrived.
std::optional<Json> newChanges(const Json& sent, const Json& taken);

// Takes over what the device decides itself, after its changes: they tell which pools were paid out. Chips,
// pools and spin counts come from the changes alone; what a player has reached or bought is never taken back,
// whatever an old telephone says. A device on which nobody has played yet tells nothing.
void adoptDeviceState(Json& record, const Json& deviceRecord);

// Adds resources that the server itself hands out; "Resource.CasinoChips" is chips.
void awardResources(Json& record, const Json& award);

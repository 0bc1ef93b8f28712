#pragma once
// The player's record as the game and its server agree on it: one row for each thing that is kept. A new row
// is created, summed, sent, folded and merged like its neighbours, for guests and signed-in players alike.
// Its lists hold texts: one with anything else in it is empty after the next start. What only this device
// needs can stand in the record without a row, and in any form, as "soldMachines" does.
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

enum class Keeper {
    serverAdds,     // the device sends changes, the server adds them up; an object holds counts by name
    deviceDecides,  // the device tells the value, and the last word holds
    // The same, but nothing that was reached is taken back, whatever an old telephone says: true stays true,
    // numbers only grow, lists are joined.
    deviceReaches,
    deviceOnly,   // never leaves the device
    eachMachine,  // a record for each machine, with rows of its own
};

struct PlayerField {
    const char* key;
    Json first;  // of a new player; all values have its type: 0 is counted, 0.0 measured
    Keeper keeper;

    std::string deltaKey() const;  // of the changes: "chips" has "deltaChips"
};
extern const std::vector<PlayerField> playerFields, machineFields;

// The row of what the server adds up. Throws when there is none: changes under a misspelt name would be sent,
// and be added to nothing.
const PlayerField& counterNamed(std::string_view key, const std::vector<PlayerField>& fields);

Json firstValues(const std::vector<PlayerField>& fields);

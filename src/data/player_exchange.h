#pragma once
// Shared by the files of PlayerData only.
#include "data/player_data.h"

// A request under way. It outlives the player's state, so that nothing is lost when the game is reset before
// the reply: what the server did not take goes back to whom it belongs.
struct PlayerData::Exchange {
    std::string owner;
    Json deltas;       // null: it carries none
    ReplyReader read;  // none: the server has not taken them
    std::uint64_t syncedChanges = 0;
    bool isAnswered = false;
    bool wasSyncWanted = false;        // meanwhile
    std::function<void()> afterwards;  // the next load of the same player
};

#pragma once
// Taking a gift out of the inbox, for both of its windows.
#include <functional>

#include "base/json.h"
#include "engine/names.h"
#include "engine/widgets.h"

// Asks the server for what an entry brings, credits it and takes the entry out of the inbox, whoever still
// looks; of a player who has left meanwhile the server's record tells. `done` comes last, with whether the
// server agreed.
void acceptInboxItem(const Json& item, Button& button, std::function<void(bool accepted)> done);

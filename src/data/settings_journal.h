#pragma once
// Settings that belong to the wallet, such as when the bonus wheel opens again. They are a file of their own,
// written after the player's: so the player's files hold what changed last too, and the start after a kill
// between the two takes it over. Whoever changes one saves the player in the same step, before any flush.
#include <string>

#include "base/json.h"

struct SettingsJournal {
    static void set(const std::string& key, const Json& value);  // a text or a whole number
    static void settle();                                        // at a start
};

#include "data/settings_journal.h"

#include <algorithm>

#include "data/player_machines.h"
#include "engine/storage.h"

namespace {

// Changes are numbered for the device: what a player who returns still holds may be older than the settings.
constexpr const char* lastChange = "lastSettingsJournalChange";

void store(const std::string& key, const Json& value) {
    value.is_string() ? engine::settings().setText(key, value.get_ref<const std::string&>())
                      : engine::settings().setInt(key, toInt64(value, key));
}

}  // namespace

void SettingsJournal::set(const std::string& key, const Json& value) {
    PlayerMachines& player = PlayerMachines::instance();
    const std::int64_t number = engine::settings().getInt(lastChange) + 1;
    Json owed = player.owed() ? *player.owed() : Json::object();
    owed["settings"][key] = {{"change", number}, {"value", value}};
    player.setOwed(std::move(owed));
    store(key, value);
    engine::settings().setInt(lastChange, number);
}

void SettingsJournal::settle() {
    const Json* owed = PlayerMachines::instance().owed();
    const Json* changes = owed ? findMember(*owed, "settings") : nullptr;
    if (!changes) return;
    const std::int64_t known = engine::settings().getInt(lastChange);
    std::int64_t last = known;
    for (const auto& [key, change] : changes->items()) {
        const std::int64_t number = readInt64(change, "change");
        if (number > known) store(key, change.at("value"));
        last = std::max(last, number);
    }
    engine::settings().setInt(lastChange, last);
    engine::settings().flush();  // before anybody else's records take this one's place
}

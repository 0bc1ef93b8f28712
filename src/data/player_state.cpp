#include "data/player_state.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/game_machines.h"
#include "data/player_records.h"
#include "engine/errors.h"

namespace {

// The entry of a machine in one of the two records. Their tables have the game data's order nearly always.
const Json* entryOf(const Json& record, int index) {
    const GameMachines& game = GameMachines::instance();
    const int position = game.slotMachinePosition(index);
    const Json* table = findMember(record, "slotMachines");
    if (position < 0 || !table || !table->is_object()) return nullptr;
    const std::string& key = game.slotMachineKeys()[static_cast<std::size_t>(position)];
    const auto& rows = table->get_ref<const Json::object_t&>();
    if (position < static_cast<int>(rows.size()) && (rows.begin() + position)->first == key) {
        return &(rows.begin() + position)->second;
    }
    return findMember(*table, key);
}

}  // namespace

double PlayerState::summed(const char* syncedKey, const char* deltaKey) const {
    return numberOf(playerData_, syncedKey) + numberOf(playerDeltas_, deltaKey);
}

const Json* PlayerState::machineRecord(int index) const { return entryOf(playerData_, index); }
const Json* PlayerState::machineDeltas(int index) const { return entryOf(playerDeltas_, index); }
Json* PlayerState::changeMachineRecord(int index) {
    return const_cast<Json*>(entryOf(changeSynced(), index));
}
Json* PlayerState::changeMachineDeltas(int index) {
    return const_cast<Json*>(entryOf(changeDeltas(), index));
}

// ---- Records

Json& PlayerState::changeSynced() {
    ++syncedChanges_;
    return changeSyncedQuietly();
}
Json& PlayerState::changeSyncedQuietly() {
    playerDataChanged_ = true;
    return playerData_;
}
Json& PlayerState::changeDeltas() {
    playerDeltasChanged_ = true;
    return playerDeltas_;
}

bool PlayerState::isUsable(double amount, std::string_view what) {
    if (std::isfinite(amount)) return true;
    engine::log(engine::LogLevel::error, fmt::format("{}: {} is no amount", what, amount));
    return false;
}

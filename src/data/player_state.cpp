#include "data/player_state.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/game_machines.h"
#include "data/player_records.h"
#include "data/record/player_fields.h"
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

void addChange(Json& deltas, const PlayerField& counter, double change) {
    addTo(deltas, counter.deltaKey(), change, counter.first.is_number_integer());
}

}  // namespace

double PlayerState::counted(std::string_view name) const {
    return numberOf(playerData_, name) + numberOf(playerDeltas_, counterNamed(name, playerFields).deltaKey());
}
void PlayerState::count(std::string_view name, double change) {
    addChange(changeDeltas(), counterNamed(name, playerFields), change);
}
double PlayerState::countedAtMachine(std::string_view name, int index) const {
    const std::string deltaKey = counterNamed(name, machineFields).deltaKey();
    const Json *record = machineRecord(index), *deltas = machineDeltas(index);
    return (record ? numberOf(*record, name) : 0) + (deltas ? numberOf(*deltas, deltaKey) : 0);
}
void PlayerState::countAtMachine(std::string_view name, double change, int index) {
    const PlayerField& counter = counterNamed(name, machineFields);
    if (Json* deltas = changeMachineDeltas(index)) addChange(*deltas, counter, change);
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

bool PlayerState::mayLeave() {
    changeSyncedQuietly();  // else there may be nothing to write
    return save();
}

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

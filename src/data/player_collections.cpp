#include "data/player_collections.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "core/common.h"
#include "data/game_machines.h"
#include "data/player_records.h"
#include "data/player_wallet.h"
#include "data/record/player_fields.h"

namespace {

constexpr std::string_view chipsId = "Resource.CasinoChips";
const Json emptyList = Json::array(), emptyObject = Json::object();

const Json& objectOrEmpty(const Json& record, std::string_view key) {
    const Json* value = findMember(record, key);
    return value && value->is_object() ? *value : emptyObject;
}
std::string keyOfChanges() { return counterNamed("resources", playerFields).deltaKey(); }
Json& heldItems(Json& record, const std::string& key) {
    Json& items = record[key];
    if (!items.is_object()) items = Json::object();
    return items;
}

}  // namespace

// ---- Collections. Their ids end in the level they raise a machine to, less one.

const Json& PlayerCollections::collections() const {
    const Json* list = findMember(playerData_, "collections");
    return list && list->is_array() ? *list : emptyList;
}
std::string PlayerCollections::collectionIDPrefixForSlotMachine(int index) {
    return fmt::format("MachineCollection.SlotMachine{}Collection", index);
}
int PlayerCollections::levelForSlotMachine(int index) const {
    if (GameMachines::instance().noCollectionsForSlotMachine(index)) return 0;
    const std::string prefix = collectionIDPrefixForSlotMachine(index);
    std::int64_t level = 0;
    for (const Json& id : collections()) {
        if (!id.is_string() || !id.get_ref<const std::string&>().starts_with(prefix)) continue;
        const auto number =
            parseWhole(std::string_view(id.get_ref<const std::string&>()).substr(prefix.size()));
        level = std::max(level, number.value_or(-1) + 1);
    }
    return static_cast<int>(level);
}
void PlayerCollections::setLevel(int level, int index) {
    if (level < 1 || level > Common::MAX_SLOT_MACHINE_LEVEL) return;
    Json& list = changeSynced()["collections"];
    if (!list.is_array()) list = Json::array();
    list.push_back(collectionIDPrefixForSlotMachine(index) + std::to_string(level - 1));
}

bool PlayerCollections::readyToRedeemCollectionForSlotMachine(int index) const {
    const GameMachines& game = GameMachines::instance();
    const int next = levelForSlotMachine(index) + 1;
    if (next > Common::MAX_SLOT_MACHINE_LEVEL) return false;
    const Json* needed = game.requiredResourcesForSlotMachine(index, next);
    const Json* choices = game.requiredResourceChoicesForSlotMachine(index);
    const Json held = resources();
    for (const Json& choice : needed&& choices ? *choices : emptyList) {
        const std::string id = toText(choice.at(1), "requiredResourceChoices");
        if (needed->contains(id) && numberOf(held, id) < numberOf(*needed, id)) return false;
    }
    return needed != nullptr;
}

const Json* PlayerCollections::collectionRequests() const {
    const Json* requests = findMember(playerData_, "collectionRequests");
    return requests && requests->is_array() ? requests : nullptr;
}
void PlayerCollections::setCollectionRequests(const Json& collectionRequests) {
    changeSyncedQuietly()["collectionRequests"] = collectionRequests;
}

// ---- Items

Json PlayerCollections::resources() const {
    Json sums = objectOrEmpty(playerData_, "resources");
    for (const auto& [id, count] : objectOrEmpty(playerDeltas_, keyOfChanges()).items()) {
        addTo(sums, id, numberOf(&count), true);
    }
    return sums;
}
void PlayerCollections::addResources(const Json& resources) {
    for (const auto& [id, count] : resources.items()) {
        if (id == chipsId) {
            PlayerWallet::instance().addChips(numberOf(&count));
        } else {
            addTo(heldItems(changeDeltas(), keyOfChanges()), id, numberOf(&count), true);
        }
    }
}
void PlayerCollections::awardResources(const Json& resources, int record) {
    if (!haveRemotePlayerData_) return;
    changeSynced();
    if (record != recordNumber()) return;
    for (const auto& [id, count] : resources.items()) {
        if (id == chipsId) {
            PlayerWallet::instance().awardChips(numberOf(&count));
        } else {
            addTo(heldItems(changeSynced(), "resources"), id, numberOf(&count), true);
        }
    }
}
void PlayerCollections::consumeResources(const Json& resources) {
    const Json owned = this->resources();
    for (const auto& [id, count] : resources.items()) {
        const double spent = std::min(std::max(0., numberOf(owned, id)), numberOf(&count));
        addTo(heldItems(changeDeltas(), keyOfChanges()), id, -spent, true);
    }
}
void PlayerCollections::addResourceIDs(const std::vector<std::string>& resourceIDs) {
    for (const auto& id : resourceIDs) addTo(heldItems(changeDeltas(), keyOfChanges()), id, 1, true);
}
void PlayerCollections::awardResourceIDs(const std::vector<std::string>& resourceIDs) {
    if (!haveRemotePlayerData_) return addResourceIDs(resourceIDs);
    for (const auto& id : resourceIDs) addTo(heldItems(changeSynced(), "resources"), id, 1, true);
}

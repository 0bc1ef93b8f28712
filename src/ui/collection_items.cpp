#include "ui/collection_items.h"

#include <algorithm>

#include "core/common.h"
#include "data/game_art.h"
#include "data/game_machines.h"
#include "data/player_collections.h"
#include "engine/errors.h"
#include "net/url_request.h"

namespace {

// What five wilds pay in the machine's usual table, raised by the level on offer.
double jackpotOf(int machine, int nextLevel) {
    const GameMachines& game = GameMachines::instance();
    const Json* choices = game.parsChoicesForSlotMachine(machine);
    const Json* normal = choices ? findMember(*choices, "normal") : nullptr;
    if (!normal) return 0;
    const Json table = readObject(*normal, "payTable", Json::object());
    return readDouble(readObject(table, "Symbol.Wild0", Json::object()), "5", 0) *
           game.jackpotMultiplierForSlotMachine(machine, nextLevel);
}

std::vector<CollectionItem> itemsFor(int machine, int nextLevel) {
    const GameMachines& game = GameMachines::instance();
    const Json owned = PlayerCollections::instance().resources();
    const Json* required = game.requiredResourcesForSlotMachine(machine, nextLevel);
    const Json* choices = game.requiredResourceChoicesForSlotMachine(machine);
    std::vector<CollectionItem> items;
    if (!choices || !required) return items;
    for (const Json& choice : *choices) {
        const std::string id = toText(choice.at(1), "item");
        items.push_back({id, readInt(owned, id, 0), readInt(*required, id, 0)});
    }
    return items;
}

}  // namespace

bool CollectionLevel::isComplete() const { return level > Common::MAX_SLOT_MACHINE_LEVEL; }
bool CollectionLevel::canRedeem() const {
    return !items.empty() &&
           std::ranges::all_of(items, [](const CollectionItem& item) { return !item.missing(); });
}

CollectionLevel nextCollectionLevel(int slotMachineIndex) {
    const GameMachines& game = GameMachines::instance();
    CollectionLevel next{.level = PlayerCollections::instance().levelForSlotMachine(slotMachineIndex) + 1};
    if (next.isComplete()) return next;
    next.jackpot = jackpotOf(slotMachineIndex, next.level);
    next.freeSpins = game.freeSpinsForSlotMachine(slotMachineIndex, next.level, 3);
    next.bonusChips = game.levelUpBonusChipsForSlotMachine(slotMachineIndex, next.level);
    next.items = itemsFor(slotMachineIndex, next.level);
    return next;
}

bool redeemCollection(int slotMachineIndex) {
    const CollectionLevel next = nextCollectionLevel(slotMachineIndex);
    const GameMachines& game = GameMachines::instance();
    const Json* required = game.requiredResourcesForSlotMachine(slotMachineIndex, next.level);
    if (next.isComplete() || !next.canRedeem() || !required) return false;
    PlayerCollections& player = PlayerCollections::instance();
    player.consumeResources(*required);
    player.setLevel(next.level, slotMachineIndex);
    if (const Json* rewards = game.bonusResourcesForSlotMachine(slotMachineIndex, next.level))
        player.addResources(*rewards);
    player.save();
    player.sync();
    return true;
}

std::vector<int> machinesWithCollections() {
    const GameMachines& game = GameMachines::instance();
    std::vector<int> machines;
    for (const std::string& key : game.slotMachineKeys()) {
        const int index = game.slotMachineIndexFromKey(key);
        if (!game.noCollectionsForSlotMachine(index)) machines.push_back(index);
    }
    std::ranges::stable_sort(machines, {},
                             [&game](int index) { return game.sortOrderForSlotMachine(index); });
    return machines;
}

std::string collectionItemUrl(const std::string& resourceID) {
    return Common::getHostProtocol(HostRole::AssetHostRole) + Common::getHostByRole(HostRole::AssetHostRole) +
           "/s/corvel/i/collection_items/" + GameArt::instance().imageFileNameForResourceWithID(resourceID);
}

void loadCollectionItem(Image& image, const std::string& resourceID) {
    guarded("picture of a collection item", [&] {
        URLRequest::getImage(collectionItemUrl(resourceID), image, [](Image& shown, const Sprite& picture) {
            if (picture) shown.setSprite(picture);
        });
    });
}

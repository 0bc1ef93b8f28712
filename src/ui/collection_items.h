#pragma once
// The items that raise a machine's level: what is needed, what the player has, and how a level is redeemed.
#include <string>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"

struct CollectionItem {
    std::string id;
    int owned = 0, needed = 0;
    int missing() const { return needed > owned ? needed - owned : 0; }
};

struct CollectionLevel {
    int level = 0;  // the one that the items lead to; above 5: there is none
    double jackpot = 0;
    int freeSpins = 0;
    double bonusChips = 0;
    std::vector<CollectionItem> items;
    bool isComplete() const;  // the machine has reached its highest level
    bool canRedeem() const;   // all items are there
};
CollectionLevel nextCollectionLevel(int slotMachineIndex);

// Takes the items, raises the level and pays what it gives. False: items are missing, nothing has changed.
bool redeemCollection(int slotMachineIndex);

std::vector<int> machinesWithCollections();  // in the game data's order

std::string collectionItemUrl(const std::string& resourceID);
void loadCollectionItem(Image& image, const std::string& resourceID);  // until it comes: as it is

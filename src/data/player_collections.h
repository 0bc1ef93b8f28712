#pragma once
// Collections and the items that pay for them. Maps of items are objects: resource id to count. Part of
// PlayerData.
#include <string>
#include <vector>

#include "data/player_state.h"

class PlayerCollections : public virtual PlayerState {
public:
    static PlayerCollections& instance();

    const Json& collections() const;
    static std::string collectionIDPrefixForSlotMachine(int index);
    int levelForSlotMachine(int index) const;  // 0 to 5
    void setLevel(int level, int index);
    bool readyToRedeemCollectionForSlotMachine(int index) const;
    Json resources() const;
    void addResources(const Json& resources);  // "Resource.CasinoChips" is chips
    // For what the server has credited since the record of that number. A later one may hold it, and is then
    // left as it is until the next comes.
    void awardResources(const Json& resources, int record = recordNumber());
    void consumeResources(const Json& resources);  // never more than the player owns
    void addResourceIDs(const std::vector<std::string>& resourceIDs);
    void awardResourceIDs(const std::vector<std::string>& resourceIDs);
    const Json* collectionRequests() const;
    void setCollectionRequests(const Json& collectionRequests);
};

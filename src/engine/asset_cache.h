#pragma once
// Private to the engine: the assets loaded last, so that a machine that asks again for the same symbol gets
// it at once. Those in use elsewhere cost nothing more and stay; of the others the oldest go first.
#include <list>
#include <string>

#include "engine/content.h"

namespace engine {

class AssetCache {
public:
    explicit AssetCache(std::size_t limitBytes) : limitBytes_(limitBytes) {}
    const Asset* find(const std::string& key, AssetKind kind);
    void keep(const Asset& asset, AssetKind kind);
    void clear() { entries_.clear(); }

private:
    struct Entry {
        Asset asset;
        AssetKind kind;
    };
    void makeRoom();

    std::size_t limitBytes_;
    std::list<Entry> entries_;  // used last, first
};

}  // namespace engine

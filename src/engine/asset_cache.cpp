#include "engine/asset_cache.h"

#include <algorithm>

#include "engine/picture.h"

namespace engine {

namespace {

std::size_t bytesOf(const Asset& asset) {
    if (const Sprite* sprite = asset.sprite()) return sprite->picture()->restingBytes();
    constexpr double soundBytesPerSecond = 44100 * 4;
    if (const Sound* sound = asset.sound())
        return static_cast<std::size_t>(sound->seconds() * soundBytesPerSecond);
    const std::string* text = asset.text();
    return text ? text->size() : 1024;
}

bool isInUse(const Asset& asset) {
    if (const Sprite* sprite = asset.sprite()) return sprite->picture().use_count() > 1;
    const Sound* sound = asset.sound();
    return sound && sound->data().use_count() > 1;
}

}  // namespace

const Asset* AssetCache::find(const std::string& key, AssetKind kind) {
    const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.kind == kind && entry.asset.key == key;
    });
    if (found == entries_.end()) return nullptr;
    entries_.splice(entries_.begin(), entries_, found);
    return &entries_.front().asset;
}

void AssetCache::keep(const Asset& asset, AssetKind kind) {
    if (find(asset.key, kind)) entries_.pop_front();
    entries_.push_front({asset, kind});
    makeRoom();
}

void AssetCache::makeRoom() {
    std::size_t idle = 0;
    for (auto next = entries_.begin(); next != entries_.end();) {
        const auto entry = next++;
        if (isInUse(entry->asset)) continue;
        idle += bytesOf(entry->asset);
        if (idle > limitBytes_ && entry != entries_.begin()) entries_.erase(entry);
    }
}

}  // namespace engine

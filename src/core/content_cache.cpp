#include "core/content_cache.h"

#include "core/game_controller.h"
#include "engine/errors.h"
#include "engine/graphics.h"

namespace {

using Type = AddressibleAssetInitializer::AssetType;

AssetKind kindOf(Type type) {
    switch (type) {
        case Type::TEXT_ASSET:
            return AssetKind::text;
        case Type::GAMEOBJECT:
            return AssetKind::template_;
        case Type::AUDIO:
            return AssetKind::audio;
        default:
            return AssetKind::sprite;  // a texture is the picture of a sprite
    }
}

bool holds(const Asset& asset, AssetKind kind) {
    switch (kind) {
        case AssetKind::text:
            return asset.text();
        case AssetKind::audio:
            return asset.sound();
        case AssetKind::template_:
            return asset.template_();
        default:
            return asset.sprite();
    }
}

}  // namespace

void AddressibleAssetInitializer::loadAddressableAsset(const std::string& address, AssetType type,
                                                       const std::function<void(const Asset&)>& done) {
    const AssetKind kind = kindOf(type);
    if (const auto cached = loadedAssets_.find(address);
        cached != loadedAssets_.end() && holds(cached->second, kind)) {
        const Asset asset = cached->second;  // the callback may empty the cache
        return done(asset);
    }
    content().load(address, kind).then([self = Weak(*this), address, kind, done](const Asset& asset) {
        const bool usable = asset.ok && holds(asset, kind);
        if (!usable) log(LogLevel::error, "Not able to find asset for the address: " + address);
        if (usable && self && kind != AssetKind::template_)
            self->loadedAssets_.insert_or_assign(address, asset);
        done(usable ? asset : Asset{.key = address, .error = asset.error});
    });
}

void AddressibleAssetInitializer::loadGroup(const std::string& groupName, std::function<void()> done,
                                            std::function<void()> failed) {
    unloadAssets();
    deliver([self = Weak(*this), groupName, done = std::move(done), failed = std::move(failed)] {
        if (!self) return;
        const auto& next = content().locations(groupName).empty() ? failed : done;
        if (next) next();
    });
}

void AddressibleAssetInitializer::unloadAssets() { loadedAssets_.clear(); }

void LoadSpriteAsset::started() {
    content().load(asset, AssetKind::sprite).then(*this, [this](const Asset& loaded) {
        auto* image = get<Image>(node());
        if (image && loaded.sprite()) image->setSprite(*loaded.sprite());
    });
}

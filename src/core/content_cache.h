#pragma once
// The game's own cache over the remote content: an address that was loaded once is answered inside the call.
#include <functional>
#include <map>
#include <string>

#include "engine/component.h"
#include "engine/content.h"
#include "engine/names.h"

class AddressibleAssetInitializer : public Single<AddressibleAssetInitializer> {
public:
    enum class AssetType { TEXT_ASSET, SPRITE, TEXTURE, GAMEOBJECT, AUDIO };

    // The callback runs exactly once: at once when the address is cached, else when the load ends. On failure
    // the asset is not ok. Templates are never cached.
    void loadAddressableAsset(const std::string& address, AssetType type,
                              const std::function<void(const Asset&)>& done);
    // Empties the cache, then asks for what belongs to the group. `failed` tells a failure; `done` then stays
    // silent.
    void loadGroup(const std::string& groupName, std::function<void()> done,
                   std::function<void()> failed = {});
    void unloadAssets();

private:
    std::map<std::string, Asset> loadedAssets_;
};

// Puts a remote picture into the image on its node when it starts.
class LoadSpriteAsset : public Component {
public:
    std::string asset;  // address

protected:
    void started() override;
};

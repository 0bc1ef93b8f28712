#pragma once
// Private to the engine: what storage.h answers from. One exists while an engine does.
#include <map>
#include <optional>
#include <string>

#include "base/json.h"
#include "engine/engine.h"
#include "engine/storage.h"

namespace engine {

struct PackagedPicture {
    Sprite::Look look;
    std::string sameAs;  // another one's name
};

// Folders, settings, secrets and the packaged resources that were read before.
class Storage {
public:
    explicit Storage(const Setup& setup);
    ~Storage();
    static Storage& current();  // error when no engine exists

    std::string dataFolder, cacheFolder, assetFolder;
    std::function<void()> force;  // the data folder onto the disk; on any thread but the main one
    bool headless = false;
    std::optional<bool> networkAttached, isDiskFull;  // what a test says
    std::string deviceId;

    Settings settings;
    void forgetChanges() { settings.changed_ = false; }

    std::map<std::string, std::optional<std::string>, std::less<>> texts;
    using Sprites = std::map<std::string, Sprite, std::less<>>;
    Sprites sprites;
    std::map<std::string, Sound, std::less<>> sounds;
    std::optional<std::map<std::string, PackagedPicture, std::less<>>>
        pictures;  // of pictures.json, once read

private:
    static Storage* current_;
};

// How pictures.json and the catalogue describe a picture that is not plain: "density" and "border".
Sprite::Look lookFrom(const Json& row, std::string name);

std::int64_t freeBytesBeside(const std::string& path);  // of the disk that it lies on
// "https://host/path" without parameters, user names or fragments: what log lines may hold.
std::string addressForLog(std::string_view url);
bool isLoopbackHost(std::string_view host);  // "127.0.0.1:8443", "localhost", "[::1]"

}  // namespace engine

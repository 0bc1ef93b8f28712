#pragma once
// What survives a restart: settings, secrets, files; and the packaged resources.
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/files.h"
#include "engine/audio.h"
#include "engine/sprite.h"

namespace engine {

// Stored by kind, all exact. Another kind than asked reads as the fallback, except an integer as a double.
class Settings {
public:
    std::int64_t getInt(std::string_view key, std::int64_t fallback = 0) const;
    double getDouble(std::string_view key, double fallback = 0) const;
    std::string getText(std::string_view key, std::string_view fallback = "") const;
    void setInt(std::string_view key, std::int64_t value);
    void setDouble(std::string_view key, double value);
    void setText(std::string_view key, std::string_view value);
    bool has(std::string_view key) const;
    void remove(std::string_view key);
    void clear();
    // Makes changes durable: atomic, only when something changed, cheap enough for once a second.
    void flush();

private:
    friend class Storage;
    using Value = std::variant<std::int64_t, double, std::string>;
    explicit Settings(std::string path);
    void read(const std::string& path);
    void set(std::string_view key, Value value);
    void keepCopy(std::string text);
    const Value* find(std::string_view key) const;

    std::string path_;
    std::map<std::string, Value, std::less<>> values_;
    bool changed_ = false, isCopying_ = false;
    double copiedAt_ = 0;
};
Settings& settings();

// A file of its own that only the user can read.
void setSecret(std::string_view name, std::string_view text);
std::string secret(std::string_view name);  // "" when none
void removeSecret(std::string_view name);

// Each ends in "/". Survives restarts; may vanish; packaged, read only.
const std::string& dataFolder();
const std::string& cacheFolder();
const std::string& assetFolder();

// Whole files, see base/files.h.
using ::copyFile;
using ::fileExists;
using ::joinBelow;
using ::makeFolder;
using ::moveFile;
using ::readFile;
using ::removeFile;
using ::writeFile;

// Calls back, later, when what the data folder holds by now outlasts a power cut; where the disk cannot be
// forced to that, all the same. No frame waits for it.
void onceOnDisk(std::function<void()> call);

// By path without extension ("Sprites/panel"); none or empty when missing. Kept once read.
std::optional<std::string> packagedText(std::string_view name);
enum class Missing { isLogged, isFine };
Sprite packagedSprite(std::string_view name, Missing missing = Missing::isLogged);
void decodePackagedSprites(
    const std::vector<std::string>& names);  // at once, on all cores: before they are needed
Sound packagedSound(std::string_view name);

// Device.
const std::string& deviceId();  // made once, kept in the data folder
std::string appVersion();
std::string deviceModel();
std::string systemName();
bool openUrl(std::string_view address);  // https and mailto only, never through a shell
// Downloads leave the last megabytes of the disk to the player's own files.
constexpr std::int64_t roomForPlayer = 4 << 20;
bool isDiskFull();              // but for that
void setDiskFull(bool isFull);  // for tests
// Any network but loopback; loopback counts when the setting "serverHost" names a loopback host. On a virtual
// clock always, unless the test says otherwise.
bool networkAttached();
void setNetworkAttached(bool attached);  // for tests

}  // namespace engine

#pragma once
// Remote content: a catalogue of keys, files on disk that survive restarts, and loads by key. A file counts
// only when its size and hash are right; a download goes on after a broken connection.
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/audio.h"
#include "engine/pending.h"
#include "engine/sprite.h"
#include "engine/templates.h"

namespace engine {

enum class AssetKind { text, sprite, texture, audio, template_ };

// What a load gives. An asset stays in memory while anyone holds it; the last ones used are kept besides.
struct Asset {
    bool ok = false;
    std::string key, error;
    std::variant<std::monostate, std::string, Sprite, Sound, Template> value;
    const std::string* text() const { return std::get_if<std::string>(&value); }
    const Sprite* sprite() const { return std::get_if<Sprite>(&value); }
    const Sound* sound() const { return std::get_if<Sound>(&value); }
    const Template* template_() const { return std::get_if<Template>(&value); }
};

struct DownloadState {
    bool done = false, succeeded = false;
    bool hasAllOffered = false;  // done, and what is missing the host does not have
    std::int64_t totalBytes = 0, downloadedBytes = 0;
    double fraction = 0;
    std::string error;
};
class Download {
public:
    DownloadState state() const;

private:
    friend class ContentSystem;
    struct Parts;
    std::shared_ptr<const Parts> parts_;  // none: nothing was unknown and nothing is missing
};

class ContentSystem {
public:
    // Where the catalogue lies (https); kept from the last run it serves without network.
    void setCatalogue(const std::string& baseUrl, const std::string& fileName);
    Pending<bool> initialise();  // asked again before it is there, both get the one answer
    // Names of catalogues that have a newer version; a failed check answers none.
    Pending<std::vector<std::string>> checkUpdates();
    Pending<bool> update(const std::vector<std::string>& names);

    bool has(const std::string& key) const;
    std::vector<std::string> locations(const std::string& keyOrLabel) const;  // empty: unknown
    // Union with all needed keys, each file once; 0 = all there; -1 when something is unknown.
    Pending<std::int64_t> missingBytes(const std::vector<std::string>& keysOrLabels);
    Download download(const std::vector<std::string>& keysOrLabels);

    // Fetches what is missing first. Completes once, in a later frame even when in memory, in any order.
    Pending<Asset> load(const std::string& key, AssetKind kind);

    // Drops what is kept in memory only for the next time it is asked for.
    void unloadUnused();

    struct State;
    ContentSystem();
    ~ContentSystem();

private:
    std::unique_ptr<State> state_;
};
ContentSystem& content();

}  // namespace engine

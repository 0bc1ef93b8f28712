#pragma once
// Private to the engine: what the content host offers. Comes from outside, so nothing in it is trusted: file
// names stay below the host's folder, sizes have limits, and a hash is a hash.
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content.h"

namespace engine {

struct ContentEntry {
    std::string key;
    AssetKind kind = AssetKind::text;
    std::string file, sha256;  // below the host's folder; lower-case hexadecimal digits
    std::int64_t size = 0;
    std::vector<std::string> labels, needs;
    Sprite::Look look;  // of a picture
};

class ContentCatalogue {
public:
    // Error when it is no catalogue. An entry that cannot be used is left out and told to `onBadEntry`.
    static ContentCatalogue parse(std::string_view text,
                                  const std::function<void(const std::string&)>& onBadEntry);

    const ContentEntry* find(const std::string& key) const;
    std::vector<std::string> keysOf(const std::string& keyOrLabel) const;  // empty: unknown
    // All that these need, each file once, a needed one before those that need it; none when a name is
    // unknown.
    std::optional<std::vector<const ContentEntry*>> withNeeds(
        const std::vector<std::string>& keysOrLabels) const;
    bool hasFile(const std::string& sha256) const { return files_.contains(sha256); }

private:
    std::map<std::string, ContentEntry> entries_;
    std::map<std::string, std::vector<std::string>> labels_;
    std::set<std::string> files_;  // their hashes
};

}  // namespace engine

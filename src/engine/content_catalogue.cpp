#include "engine/content_catalogue.h"

#include <algorithm>

#include "base/json.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

constexpr std::int64_t largestFile = 256 << 20;

AssetKind kindFrom(const std::string& name) {
    static const std::map<std::string, AssetKind> kinds{{"text", AssetKind::text},
                                                        {"sprite", AssetKind::sprite},
                                                        {"texture", AssetKind::texture},
                                                        {"audio", AssetKind::audio},
                                                        {"template", AssetKind::template_}};
    const auto found = kinds.find(name);
    if (found == kinds.end()) throw DocumentError("\"kind\" is unknown");
    return found->second;
}

std::vector<std::string> textsFrom(const Json& row, std::string_view key) {
    std::vector<std::string> texts;
    for (const Json& text : readList(row, key, Json::array())) texts.push_back(toText(text, key));
    return texts;
}

std::string hashFrom(const Json& row) {
    std::string hash = readText(row, "sha256");
    const bool good = hash.size() == 64 && hash.find_first_not_of("0123456789abcdef") == std::string::npos;
    if (!good) throw DocumentError("\"sha256\": 64 small hexadecimal digits expected");
    return hash;
}

ContentEntry entryFrom(const std::string& key, const Json& row) {
    ContentEntry entry{.key = key,
                       .kind = kindFrom(readText(row, "kind")),
                       .file = joinBelow("", readText(row, "file")),
                       .sha256 = hashFrom(row),
                       .size = readInt64(row, "size"),
                       .labels = textsFrom(row, "labels"),
                       .needs = textsFrom(row, "needs"),
                       .look = lookFrom(row, key)};
    if (entry.size < 0 || entry.size > largestFile) throw DocumentError("\"size\" is out of range");
    return entry;
}

}  // namespace

ContentCatalogue ContentCatalogue::parse(std::string_view text,
                                         const std::function<void(const std::string&)>& onBadEntry) {
    ContentCatalogue catalogue;
    const Json document = parseObject(text);
    const Json* assets = findMember(document, "assets");
    if (!assets || !assets->is_object()) throw DocumentError("\"assets\": an object expected");
    for (const auto& [key, row] : assets->items()) {
        try {
            ContentEntry entry = entryFrom(key, row);
            for (const std::string& label : entry.labels) catalogue.labels_[label].push_back(key);
            catalogue.files_.insert(entry.sha256);
            catalogue.entries_.insert_or_assign(key, std::move(entry));
        } catch (const std::exception& error) {
            onBadEntry(key + ": " + error.what());
        }
    }
    return catalogue;
}

const ContentEntry* ContentCatalogue::find(const std::string& key) const {
    const auto found = entries_.find(key);
    return found == entries_.end() ? nullptr : &found->second;
}

std::vector<std::string> ContentCatalogue::keysOf(const std::string& keyOrLabel) const {
    if (find(keyOrLabel)) return {keyOrLabel};
    const auto found = labels_.find(keyOrLabel);
    return found == labels_.end() ? std::vector<std::string>{} : found->second;
}

std::optional<std::vector<const ContentEntry*>> ContentCatalogue::withNeeds(
    const std::vector<std::string>& keysOrLabels) const {
    std::vector<const ContentEntry*> open, found;
    for (const std::string& name : keysOrLabels) {
        const std::vector<std::string> keys = keysOf(name);
        if (keys.empty()) return std::nullopt;
        for (const std::string& key : keys) open.push_back(find(key));
    }
    std::set<const ContentEntry*> seen;
    std::set<std::string_view> files;
    while (!open.empty()) {
        const ContentEntry* entry = open.back();
        open.pop_back();
        if (!entry || !seen.insert(entry).second) continue;  // the host forgot one: the others are still good
        if (files.insert(entry->sha256).second) found.push_back(entry);
        for (const std::string& key : entry->needs) open.push_back(find(key));
    }
    std::reverse(found.begin(), found.end());
    return found;
}

}  // namespace engine

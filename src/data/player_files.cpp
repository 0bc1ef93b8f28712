#include "data/player_files.h"

#include "base/cipher.h"
#include "data/player_records.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr const char* dataName = "playerDataNew.json";
constexpr const char* deltasName = "playerDeltasNew.json";

struct Names {
    std::string data, deltas;
};
Names asideNames(const std::string& owner) {
    if (owner == PlayerFiles::guest) return {"playerDataNewCopy.json", "playerDeltasNewCopy.json"};
    const std::string mark = sha256Hex(owner).substr(0, 24);
    return {"playerDataNew-" + mark + ".json", "playerDeltasNew-" + mark + ".json"};
}

}  // namespace

Disk& PlayerFiles::currentDisk() {
    static Disk it = Disk::device();
    return it;
}

PlayerFiles::PlayerFiles(Disk disk) : files_(std::move(disk), dataFolder(), "playerFiles.journal") {}

Json PlayerFiles::readRecord(const std::string& name) {
    if (!files_.has(name)) return nullptr;
    try {
        return parseObject(files_.read(name));
    } catch (const DocumentError& error) {
        files_.keepAside(name, error.what());
        return nullptr;
    }
}

PlayerFiles::Records PlayerFiles::read() {
    files_.recover();
    return {readRecord(dataName), readRecord(deltasName)};
}

void PlayerFiles::write(const Json* data, const Json* deltas) {
    std::vector<FileChange> changes;
    if (data) changes.push_back({dataName, indentedJson(*data)});
    if (deltas) changes.push_back({deltasName, indentedJson(*deltas)});
    if (!changes.empty()) files_.commit(changes);
}

void PlayerFiles::setOwner(Json& data, const std::string& owner) { data["playerIdent"] = owner; }
std::string PlayerFiles::ownerOf(const Json& data) { return readText(data, "playerIdent", ""); }
bool PlayerFiles::isAside(const std::string& owner) const {
    const Names aside = asideNames(owner);
    return files_.has(aside.data) || files_.has(aside.deltas);
}

void PlayerFiles::setAside(const std::string& owner) {
    const Names aside = asideNames(owner);
    std::vector<FileChange> changes;
    if (files_.has(dataName)) changes.push_back({aside.data, files_.read(dataName)});
    if (files_.has(deltasName)) changes.push_back({aside.deltas, files_.read(deltasName)});
    if (changes.empty()) return;
    changes.push_back({dataName, std::nullopt});
    changes.push_back({deltasName, std::nullopt});
    files_.commit(changes);
}

// One of the two may be missing; then the main file of that kind goes, for it belongs to somebody else.
void PlayerFiles::takeUp(const std::string& owner, const Json& furtherDeltas) {
    const Names aside = asideNames(owner);
    const auto textOf = [&](const std::string& name) {
        return files_.has(name) ? std::optional(files_.read(name)) : std::nullopt;
    };
    std::optional<std::string> deltas = textOf(aside.deltas);
    if (!furtherDeltas.is_null()) {
        Json sum = readRecord(aside.deltas);
        sum.is_null() ? void(sum = furtherDeltas) : returnDeltas(sum, furtherDeltas);
        deltas = indentedJson(sum);
    }
    files_.commit({{dataName, textOf(aside.data)},
                   {deltasName, std::move(deltas)},
                   {aside.data, std::nullopt},
                   {aside.deltas, std::nullopt}});
}

PlayerFiles::Records PlayerFiles::readAside(const std::string& owner) {
    const Names aside = asideNames(owner);
    return {readRecord(aside.data), readRecord(aside.deltas)};
}
void PlayerFiles::writeAside(const std::string& owner, const Records& records) {
    const Names aside = asideNames(owner);
    files_.commit({{aside.data, indentedJson(records.data)}, {aside.deltas, indentedJson(records.deltas)}});
}

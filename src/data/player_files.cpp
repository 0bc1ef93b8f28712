#include "data/player_files.h"

#include "base/cipher.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr const char* dataName = "playerDataNew.json";
constexpr const char* deltasName = "playerDeltasNew.json";
constexpr const char* ownerKey = "playerIdent";

struct Names {
    std::string data, deltas;
};
Names asideNames(const std::string& owner) {
    if (owner == PlayerFiles::guest) return {"playerDataNewCopy.json", "playerDeltasNewCopy.json"};
    const std::string mark = sha256Hex(owner).substr(0, 24);
    return {"playerDataNew-" + mark + ".json", "playerDeltasNew-" + mark + ".json"};
}

// Each file names its owner, so that one of them is enough to know whose they are.
FileChange fileOf(const std::string& name, const std::string& owner, Json record) {
    record[ownerKey] = owner;
    return {name, indentedJson(record)};
}

std::string takeOwner(Json& record) {
    if (record.is_null()) return "";
    std::string owner = readText(record, ownerKey, "");
    record.erase(ownerKey);
    return owner;
}

PlayerFiles::Records recordsOf(Json data, Json deltas) {
    std::string owner = takeOwner(data), other = takeOwner(deltas);
    return {std::move(data), std::move(deltas), owner.empty() ? std::move(other) : std::move(owner)};
}

}  // namespace

Disk& PlayerFiles::currentDisk() {
    static Disk it = Disk::device();
    return it;
}

PlayerFiles::PlayerFiles(Disk disk) : files_(std::move(disk), dataFolder(), "playerFiles.journal") {}

Json PlayerFiles::readRecord(const std::string& name) {
    if (const auto text = files_.read(name)) {
        try {
            return parseOwnObject(*text);
        } catch (const DocumentError& error) {
            files_.keepAside(name, error.what());
        }
    }
    const auto copy = files_.readCopy(name);
    return copy ? parseOwnObject(*copy) : Json();
}

PlayerFiles::Records PlayerFiles::read() { return recordsOf(readRecord(dataName), readRecord(deltasName)); }
PlayerFiles::Records PlayerFiles::readAside(const std::string& owner) {
    const Names aside = asideNames(owner);
    return recordsOf(readRecord(aside.data), readRecord(aside.deltas));
}

// The data never go without the deltas: the two in the copy have to fit together.
void PlayerFiles::write(const std::string& owner, const Json* data, const Json& deltas) {
    std::vector<FileChange> changes = {fileOf(deltasName, owner, deltas)};
    if (data) {
        const Names aside = asideNames(owner);
        changes.push_back(fileOf(dataName, owner, *data));
        changes.push_back({aside.data, std::nullopt});
        changes.push_back({aside.deltas, std::nullopt});
    }
    files_.commit(changes);
}

void PlayerFiles::writeAside(const std::string& owner, const Records& records) {
    const Names aside = asideNames(owner);
    files_.commit({fileOf(aside.data, owner, records.data), fileOf(aside.deltas, owner, records.deltas)});
}
void PlayerFiles::setAside(const Records& records) {
    const Names aside = asideNames(records.owner);
    files_.commit({fileOf(aside.data, records.owner, records.data),
                   fileOf(aside.deltas, records.owner, records.deltas),
                   {dataName, std::nullopt},
                   {deltasName, std::nullopt}});
}

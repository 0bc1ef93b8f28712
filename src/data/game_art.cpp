/*
 * Works out names and paths for the art of machines, bonus games and effects, and checks on the
 * disk whether a package is complete. Names and wanted versions come from the configuration
 * document; what is unpacked comes from JSON records. `readRecord` and `allExist` serve bonus
 * games and effects alike: one reads the record, the other compares its manifest with the disk.
 * Bonus game records live in the document and go with it, while machine and effects records live
 * in the object and are cleared by `forgetLoadedAssetData`.
 */
#include "data/game_art.h"

#include <fmt/format.h>

#include "base/number_text.h"
#include "data/game_configuration_parts.h"
#include "data/game_machines.h"
#include "engine/content.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// `dataFolder()` has to end in a slash, since the folder's name is appended to it directly.
std::string below(std::string_view folder, std::string_view name) {
    return joinBelow(dataFolder() + std::string(folder) + "/", name);
}

// What a package says about itself once it is unpacked.
Json readRecord(const std::string& path) {
    // What stays when the file is absent or cannot be parsed. The null manifest is no list, so
    // `allExist` then answers false and the package counts as not unpacked.
    Json record = {{"version", 0}, {"manifest", nullptr}};
    guarded("asset record", [&] {
        if (fileExists(path)) record = parseObject(readFile(path));
    });
    return record;
}

// True only for a list with at least one entry whose files are all on the disk. A list that is
// absent, empty or of another kind answers false. `path` turns an entry into its full path, so
// each kind of package brings its own folder rule.
bool allExist(const Json& record, std::string_view listKey,
              const std::function<std::string(std::string)>& path) {
    const Json* files = listMember(record, listKey);
    if (!files || files->empty()) return false;
    for (const Json& file : *files) {
        if (!fileExists(path(toText(file, listKey)))) return false;
    }
    return true;
}

}  // namespace

// ---- Machines

std::optional<std::string> GameArt::assetPrefixForSlotMachine(int index) const {
    // For an unknown machine `rowOf` answers an empty object, so this gives none instead of
    // throwing.
    const Json* prefix = findMember(rowOf(index), "assetPrefix");
    return prefix ? textForm(*prefix) : std::nullopt;
}
std::string GameArt::musicForSlotMachine(int index) const { return readText(rowOf(index), "music", ""); }
int GameArt::latestAssetVersionForSlotMachine(int index) const {
    return readInt(rowOf(index), "assetVersion", 1);
}
std::string GameArt::assetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const {
    // With the prefix "zoo", "bg.png" becomes "zoo/bg.png" for a Gen2 machine and "zoo-bg.png" for
    // another. With the suffix the latter becomes "zoo-bg-ipad.png". The separator is there even
    // when the machine has no prefix.
    const std::string path = assetPrefixForSlotMachine(index).value_or("") +
                             (GameMachines::instance().isGen2SlotMachine(index) ? "/" : "-") +
                             std::string(name);
    const auto parts = split(path, '.');
    // Without a dot there is no extension to put the suffix before, so the path stays as it is.
    return addSuffixIfNeeded && parts.size() > 1 ? parts[0] + "-ipad." + parts[1] : path;
}
std::string GameArt::pathForAssetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const {
    return below("assets", assetWithName(name, index, addSuffixIfNeeded));
}
std::string GameArt::pathForAssetWithFileName(std::string_view fileName) const {
    return below("assets", fileName);
}

// Gen2 packages list their own files in a manifest; the others consist of four fixed files. The
// answer stays false when the manifest cannot be read.
bool GameArt::assetsExistForSlotMachine(int index) const {
    bool exist = false;
    guarded("machine package", [&] {
        const auto has = [&](std::string_view name, bool suffix) {
            return fileExists(pathForAssetWithName(name, index, suffix));
        };
        if (!GameMachines::instance().isGen2SlotMachine(index)) {
            exist = has("asset-data.json", false) && has("bg.png", true) && has("images.plist", true) &&
                    has("images.png", true);
        } else if (has("manifest.json", false)) {
            const Json manifest = parseObject(readFile(pathForAssetWithName("manifest.json", index, false)));
            // A manifest without "fileList" is enough by itself. One with an empty list is not,
            // because `allExist` refuses empty lists.
            exist = !findMember(manifest, "fileList") ||
                    allExist(manifest, "fileList", [&](const std::string& file) {
                        return pathForAssetWithName(file, index, false);
                    });
        }
    });
    return exist;
}

void GameArt::loadAssetDataForSlotMachine(int index) {
    // Content keys count machines from 1: index 0 loads "1_manifest" or "1_asset-data".
    const std::string key = std::to_string(index + 1) +
                            (GameMachines::instance().isGen2SlotMachine(index) ? "_manifest" : "_asset-data");
    // The reply is bound to `scope_`, so that one arriving after a reset does not touch a
    // destroyed object through `this`.
    content().load(key, AssetKind::text).then(scope_, [this, index](const Asset& asset) {
        // An empty or unreadable text still leaves a record, with version 0, so
        // `slotMachineAssetDataForIndex` no longer answers null once the reply was handled.
        Json record = {{"version", 0}};
        guarded("machine asset data", [&] {
            if (asset.text() && !asset.text()->empty()) record = parseObject(*asset.text());
        });
        slotMachineAssetData_[index] = std::move(record);
    });
}
// Null until a reply has been stored. The pointer leads into `slotMachineAssetData_`: clearing the
// map ends it, and a later reply for the same machine changes what it shows.
const Json* GameArt::slotMachineAssetDataForIndex(int index) const {
    const auto found = slotMachineAssetData_.find(index);
    return found == slotMachineAssetData_.end() ? nullptr : &found->second;
}
Json GameArt::symbolFrameTableForSlotMachine(int index) const {
    const Json* record = slotMachineAssetDataForIndex(index);
    return record ? readList(*record, "symbolFrameTable", Json::array()) : Json::array();
}
// A machine without a record, or a record without "percentReceived", counts as fully received.
float GameArt::downloadProgressForSlotMachine(int index) const {
    const Json* record = slotMachineAssetDataForIndex(index);
    return record ? readFloat(*record, "percentReceived", 100) : 100;
}

void GameArt::forgetLoadedAssetData() {
    slotMachineAssetData_.clear();
    VFXAssetData_ = nullptr;
}

// ---- Bonus games

void GameArt::loadAllBonusGameAssetData(Document& document) {
    // Works on the document it is given, not on `document_`, because `replaceDocument` calls it
    // before the new one is in use.
    const Json* machines = objectMember(document.json, "slotMachines");
    if (!machines) return;
    for (const Json& row : *machines) {
        const std::string prefix = readText(row, "bonusGameAssetPrefix", "");
        // Machines may share a bonus game; its record is read for the first of them only.
        if (prefix.empty() || document.bonusGameAssetData.contains(prefix)) continue;
        // Guarded row by row, so that a prefix that makes no valid path costs only its own bonus
        // game.
        guarded("bonus game", [&] {
            // The prefix "fish" leads to "fish/fish-bonus-game-asset-data-ipad.json" below
            // "bonusGameAssets".
            const std::string path =
                below("bonusGameAssets", fmt::format("{0}/{0}-bonus-game-asset-data-ipad.json", prefix));
            document.bonusGameAssetData[prefix] = readRecord(path);
        });
    }
}
std::string GameArt::bonusGameAssetPrefixForSlotMachine(int index) const {
    return readText(rowOf(index), "bonusGameAssetPrefix");
}
// The file's name follows the folder's without a separator: it brings its own.
std::string GameArt::pathForBonusGameAssetWithFileName(std::string_view fileName,
                                                       std::string_view prefix) const {
    return below("bonusGameAssets", std::string(prefix) + std::string(fileName));
}
bool GameArt::bonusGameAssetsExistForPrefix(const std::string& prefix) const {
    const auto found = document_->bonusGameAssetData.find(prefix);
    return found != document_->bonusGameAssetData.end() &&
           allExist(found->second, "manifest",
                    [&](const std::string& file) { return pathForBonusGameAssetWithFileName(file, prefix); });
}
// The machine's own prefix is answered only if its installed version equals the one the document
// asks for and all files of its manifest exist. An older and a newer version both lead to the
// default prefix, or to none when the document has no default.
std::optional<std::string> GameArt::availableBonusGameAssetPrefixForSlotMachine(int index) const {
    const std::string prefix = bonusGameAssetPrefixForSlotMachine(index);
    const auto record = document_->bonusGameAssetData.find(prefix);
    // A prefix without a record counts as version 1 here, but the file check that follows still
    // turns it down.
    const int installed =
        record == document_->bonusGameAssetData.end() ? 1 : readInt(record->second, "version", 1);
    if (installed == readInt(rowOf(index), "bonusGameAssetVersion") &&
        bonusGameAssetsExistForPrefix(prefix)) {
        return prefix;
    }
    const Json* fallback = findMember(document_->json, "defaultBonusGameAssetPrefix");
    return fallback ? textForm(*fallback) : std::nullopt;
}

// ---- Effects

int GameArt::latestVFXAssetVersion() const { return readInt(document_->json, "VFXAssetVersion", 1); }
// 0 after a record that could not be read, which differs from the 1 that `latestVFXAssetVersion`
// answers by default.
int GameArt::currentVFXAssetVersion() const { return readInt(VFXAssetData_, "version", 1); }
std::string GameArt::pathForVFXAssetWithFileName(std::string_view name) const {
    return below("VFXAssets", name);
}
bool GameArt::VFXAssetsExist() const {
    return allExist(VFXAssetData_, "manifest",
                    [&](const std::string& file) { return pathForVFXAssetWithFileName(file); });
}
void GameArt::loadVFXAssetData() {
    VFXAssetData_ = readRecord(below("VFXAssets", "VFX-asset-data-ipad.json"));
}

// ---- Icons and pictures

std::string GameArt::iconNameForType(const std::string& type) const {
    // Used when the table or its entry is missing or unreadable: the error is logged and the icon
    // still gets a name. Type "3" with version 2 gives "machine_3_icon_2-ipad.png".
    int version = 1;
    try {
        version = readInt(neededMember(document_->json, "newIconAssetVersions"), type);
    } catch (const std::exception& error) {
        noteError(error);
    }
    return fmt::format("machine_{}_icon_{}-ipad.png", type, version);
}
std::string GameArt::iconPathForName(std::string_view fileName) const {
    // Icons lie below `assetFolder()`, not below the data folder that `below` uses.
    return joinBelow(assetFolder() + "Data/Icons/", fileName);
}
std::string GameArt::iconPathForSlotMachine(int index) const {
    // Icon types count machines from 1, so index 0 asks for type "1".
    return iconPathForName(iconNameForType(std::to_string(index + 1)));
}
void GameArt::requestPictureForIdent(const std::string& ident, const std::string&, const std::string&) {
    // "fb:123" gives "123". Without a colon `find` answers `npos`, and adding 1 wraps to 0, so the
    // whole ident is kept.
    const std::string id = ident.substr(ident.find(':') + 1);
    guarded("profile picture", [&] {  // the ident comes from outside and may be no file name
        // Raised before this method returns, without looking whether the picture exists. Listeners
        // get the full ident, not the shortened one.
        gotFacebookPicture.raise(ident, iconPathForName("fb_picture_" + id));
    });
}
std::string GameArt::imageFileNameForResourceWithID(std::string_view resourceID) const {
    // Throws DocumentError when the table or the resource's entry is absent.
    return readText(neededMember(document_->json, "requiredResourceImageFileNames"), resourceID);
}

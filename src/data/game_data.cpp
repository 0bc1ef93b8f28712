// The document itself: stored, packaged and from the server.
#include <fmt/format.h>

#include "base/cipher.h"
#include "base/number_text.h"
#include "core/common.h"
#include "data/data_links.h"
#include "data/game_configuration_parts.h"
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// The first is a name for the engine's packaged texts, the second a file in the data folder.
constexpr std::string_view packagedName = "defaultGameData", storedName = "gameData.txt";

// Inside a function, the pointer is made at first use, whatever the order in which other files set
// up their statics. It is shared so that `updateGameData` can keep the object alive over a reset.
std::shared_ptr<GameData>& theOne() {
    static std::shared_ptr<GameData> it;
    return it;
}

// Stored, packaged and server texts all come through here. It throws on a bad text, so callers
// catch or guard.
Json decipher(std::string_view text) { return parseObject(Encryption().decryptAndBase64DecodeString(text)); }

// No document and a document without a version both count as 0, below any positive version.
int versionOf(const Json& document) {
    return document.is_null() ? 0 : readInt(document, "gameDataVersion", 0);
}

// The document of an enciphered text, or null with a log line.
Json readOrNull(std::string_view what, const std::function<std::string()>& read) {
    try {
        return decipher(read());
    } catch (const std::exception& error) {
        log(LogLevel::error, fmt::format("{}: {}", what, error.what()));
        return nullptr;
    }
}

// Takes a member pointer instead of an object, because GameData may be reset or replaced during
// the wait.
Routine refreshLater(double seconds, void (GameFeeds::*refresh)()) {
    co_await wait(seconds);
    // `exists()` asks without creating; `instance()` alone would bring a new game to life after a
    // reset.
    if (GameFeeds::exists()) (GameFeeds::instance().*refresh)();
}

}  // namespace

const Json* objectOrNone(const Json& value) { return value.is_object() ? &value : nullptr; }
const Json* listOrNone(const Json& value) { return value.is_array() ? &value : nullptr; }
const Json* objectMember(const Json& document, std::string_view key) {
    const Json* member = findMember(document, key);
    return member ? objectOrNone(*member) : nullptr;
}
const Json* listMember(const Json& document, std::string_view key) {
    const Json* member = findMember(document, key);
    return member ? listOrNone(*member) : nullptr;
}
const Json& neededMember(const Json& document, std::string_view key) {
    // The reference leads into `document` and lives no longer than it does.
    if (const Json* member = findMember(document, key)) return *member;
    throw DocumentError(fmt::format("\"{}\" is missing", key));
}
void noteError(const std::exception& error) {
    log(LogLevel::error, fmt::format("!!!Exception ::: {}", error.what()));
}

// Keys are a prefix, ".", "SlotMachine" and the index. Others are machines without an index.
GameConfiguration::Document::Document(Json document) : json(std::move(document)) {
    const Json* machines = objectMember(json, "slotMachines");
    // A document without a machine table is allowed and simply knows no machines.
    if (!machines) return;
    // Leads into this object's own `json`, so it has to be renewed whenever the members of `json`
    // move, as `set` does.
    machines_ = machines->get_ptr<const Json::object_t*>();
    for (const auto& [key, row] : machines->items()) {
        // Counted for every key, those without an index too, because `rowOf` uses it as an offset
        // into the whole table.
        const std::size_t position = machineKeys.size();
        machineKeys.push_back(key);
        const auto parts = split(key, '.');
        if (parts.size() != 2) continue;
        // "SlotMachine" has 11 characters, and what follows them is the index: "Zoo.SlotMachine7"
        // is machine 7. With nothing readable after them the index is 0.
        if (parts[1].size() < 11) throw DocumentError(fmt::format("machine key \"{}\" is too short", key));
        const int index = static_cast<int>(parseWhole(parts[1].substr(11)).value_or(0));
        // `emplace` does not overwrite, so a second machine with the same index is noticed and the
        // whole document refused.
        if (!positions.emplace(index, position).second) {
            throw DocumentError(fmt::format("machine {} is there twice, again as \"{}\"", index, key));
        }
    }
}

const Json* GameConfiguration::Document::rowOf(int index) const {
    const auto found = positions.find(index);
    if (found == positions.end()) return nullptr;
    // The table keeps the document's order, and so the position found for the key leads straight
    // to its row.
    const Json& row = (machines_->begin() + static_cast<std::ptrdiff_t>(found->second))->second;
    return row.is_object() ? &row : nullptr;
}

// Only `machines_` is renewed. `machineKeys` and `positions` stay as the constructor built them,
// so the rows must keep their order.
void GameConfiguration::Document::set(const char* key, Json value) {
    json[key] = std::move(value);
    const Json* machines = objectMember(json, "slotMachines");
    machines_ = machines ? machines->get_ptr<const Json::object_t*>() : nullptr;
}

GameData& GameData::instance() {
    if (!theOne()) {
        // The pointer is set before `init` runs, so that code called from there which asks for
        // `instance()` gets this object instead of starting a second one.
        theOne().reset(new GameData);
        theOne()->init();
    }
    return *theOne();
}
bool GameConfiguration::exists() { return theOne() != nullptr; }
// The next `instance()` builds a new object and loads the document again. If `updateGameData` is
// running, the old one lives until that returns.
void GameData::Reset() { theOne().reset(); }

// All parts are the same GameData object, so asking any of them creates the whole.
const GameConfiguration& GameConfiguration::instance() { return GameData::instance(); }
const GameEconomy& GameEconomy::instance() { return GameData::instance(); }
const GameSettings& GameSettings::instance() { return GameData::instance(); }
const GameBonuses& GameBonuses::instance() { return GameData::instance(); }
const GameMachines& GameMachines::instance() { return GameData::instance(); }
GameStore& GameStore::instance() { return GameData::instance(); }
GameFeeds& GameFeeds::instance() { return GameData::instance(); }
GameArt& GameArt::instance() { return GameData::instance(); }

// Begins with an empty object, so `document_` is never null, even when no document can be loaded.
GameConfiguration::GameConfiguration() : document_(std::make_unique<Document>(Json::object())) {}
GameConfiguration::~GameConfiguration() = default;

void GameData::init() {
    loadStoredDocument();
    // Each folder has its own guard: one that cannot be made does not keep the others from being
    // tried.
    for (const char* folder : {"assets", "bonusGameAssets", "VFXAssets"}) {
        guarded("game data folders", [&] { makeFolder(dataFolder() + folder); });
    }
    dataLinks().purchaseNotification().subscribe(scope_, [this] { modalNotifyChips(); });
    storeManager = dataLinks().makeStoreManager();
}

// The stored copy holds, unless the game came with a newer one or the copy cannot be read.
void GameData::loadStoredDocument() {
    const std::string path = dataFolder() + std::string(storedName);
    Json stored;
    // Without a file `stored` stays null, the same as after a failed read.
    if (fileExists(path)) stored = readOrNull("stored game data", [&] { return readFile(path); });
    const auto packagedText = engine::packagedText(packagedName);
    Json packaged;
    if (packagedText) packaged = readOrNull("packaged game data", [&] { return *packagedText; });

    // Equal versions keep the stored copy: stored 12 against packaged 12 changes nothing, packaged
    // 13 takes over.
    const bool takePackaged =
        !packaged.is_null() && (stored.is_null() || versionOf(stored) < versionOf(packaged));
    // Written in its enciphered form, as `readOrNull` expects it at the next start. A failed write
    // does not stop the document from being used now.
    if (takePackaged) guarded("storing the game data", [&] { writeFile(path, *packagedText); });
    const auto use = [&](Json& document) {
        return !document.is_null() && guarded("game data", [&] { replaceDocument(std::move(document)); });
    };
    // The preferred document is tried first and the other only if that fails, thanks to the short
    // circuit. So a newer packaged document that can be deciphered but not built still leaves the
    // stored one.
    if (takePackaged ? !use(packaged) && !use(stored) : !use(stored) && !use(packaged)) {
        log(LogLevel::error, "there is no game data");
    }
}

void GameData::replaceDocument(Json document) {
    // Everything that can refuse the document happens on `fresh`; an exception up to the swap
    // leaves the current one in use.
    auto fresh = std::make_unique<Document>(std::move(document));
    loadAllBonusGameAssetData(*fresh);
    document_ = std::move(fresh);
    // Static, so the count goes on over resets and no two loaded documents share a number. It
    // starts at 1, as 0 stands for the empty document of the constructor.
    static int documents = 0;
    documentNumber_ = ++documents;
}

void GameData::updateGameData(const std::string& encipheredText, const std::function<void()>& done) {
    const auto keep = theOne();  // what follows may reset the game
    guarded("game data from the server", [&] { replaceDocument(decipher(encipheredText)); });
    startWithDocument();
    // Called after a failed update too, so it tells that the attempt is over, not that the
    // document is new.
    if (done) done();
}

// Unlike `updateGameData` this passes the error of a bad document on to the caller, and then
// nothing is started.
void GameData::useDocument(Json document) {
    replaceDocument(std::move(document));
    startWithDocument();
}

// Also with the old one, when the server's cannot be read: its products are sold and its feeds go on.
void GameData::startWithDocument() {
    // Comes first, so that the steps below do not meet records of the former document. Each of
    // them has its own guard, so one failure does not stop the next.
    forgetLoadedAssetData();
    guarded("store products", [&] { LoadIAP(); });
    guarded("feed refreshes", [&] { scheduleFeedRefreshes(); });
    guarded("periodic bonuses", [&] {
        if (periodicBonusFrameworkEnabled()) {
            PeriodicBonusManager::instance().refreshPeriodicBonusConfiguration(periodicBonusConfiguration());
        }
    });
}

void GameData::scheduleFeedRefreshes() {
    // The interval is read now, from the document in force, and a later document does not change a
    // wait already begun. Each routine refreshes once and ends.
    dataLinks().startRoutine(refreshLater(syncInterval(), &GameFeeds::updateLiveOpsData));
    dataLinks().startRoutine(refreshLater(progressiveJackpotMaxIntervalBetweenUpdates(),
                                          &GameFeeds::updateProgressiveJackpotData));
}

const Json& GameConfiguration::getGameData() const { return document_->json; }
// Throws when the key is absent and answers null when its value is no object.
const Json* GameConfiguration::getDictForKey(std::string_view key) const {
    return objectOrNone(neededMember(document_->json, key));
}
bool GameConfiguration::debugFeaturesEnabled() { return Common::getBuildType() != BuildType::RetailBuild; }
int GameConfiguration::version() const { return versionOf(document_->json); }
// Throws while the document has no such table, as with the empty one of the constructor.
const Json& GameConfiguration::constants() const {
    return neededMember(document_->json, "slotMachineConstants");
}
const Json& GameConfiguration::rowOf(int index) const {
    // Static, so the reference stays valid after the call. With it, accessors that have a default
    // answer that for an unknown machine, and those without one throw.
    static const Json empty = Json::object();
    const Json* row = document_->rowOf(index);
    return row ? *row : empty;
}

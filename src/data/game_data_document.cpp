// The document itself: stored, packaged and from the server.
#include <fmt/format.h>

#include "base/cipher.h"
#include "base/number_text.h"
#include "data/data_links.h"
#include "data/game_data_parts.h"
#include "data/periodic_bonus.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr std::string_view packagedName = "defaultGameData", storedName = "gameData.txt";

std::shared_ptr<GameData>& theOne() {
    static std::shared_ptr<GameData> it;
    return it;
}

Json decipher(std::string_view text) { return parseObject(Encryption().decryptAndBase64DecodeString(text)); }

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

Routine refreshLater(double seconds, void (GameData::*refresh)()) {
    co_await wait(seconds);
    if (GameData::exists()) (GameData::instance().*refresh)();
}

}  // namespace

const Json* objectMember(const Json& document, std::string_view key) {
    const Json* member = findMember(document, key);
    return member && member->is_object() ? member : nullptr;
}
const Json* listMember(const Json& document, std::string_view key) {
    const Json* member = findMember(document, key);
    return member && member->is_array() ? member : nullptr;
}
const Json& neededMember(const Json& document, std::string_view key) {
    if (const Json* member = findMember(document, key)) return *member;
    throw DocumentError(fmt::format("\"{}\" is missing", key));
}
void noteError(const std::exception& error) {
    log(LogLevel::error, fmt::format("!!!Exception ::: {}", error.what()));
}

// Keys are a prefix, ".", "SlotMachine" and the index. Others are machines without an index.
GameData::Document::Document(Json document) : json(std::move(document)) {
    const Json* machines = objectMember(json, "slotMachines");
    if (!machines) return;
    machines_ = machines->get_ptr<const Json::object_t*>();
    for (const auto& [key, row] : machines->items()) {
        const std::size_t position = machineKeys.size();
        machineKeys.push_back(key);
        const auto parts = split(key, '.');
        if (parts.size() != 2) continue;
        if (parts[1].size() < 11) throw DocumentError(fmt::format("machine key \"{}\" is too short", key));
        const int index = static_cast<int>(parseWhole(parts[1].substr(11)).value_or(0));
        if (!positions.emplace(index, position).second) {
            throw DocumentError(fmt::format("machine {} is there twice, again as \"{}\"", index, key));
        }
    }
}

const Json* GameData::Document::rowOf(int index) const {
    const auto found = positions.find(index);
    if (found == positions.end()) return nullptr;
    const Json& row = (machines_->begin() + static_cast<std::ptrdiff_t>(found->second))->second;
    return row.is_object() ? &row : nullptr;
}

void GameData::Document::set(const char* key, Json value) {
    json[key] = std::move(value);
    const Json* machines = objectMember(json, "slotMachines");
    machines_ = machines ? machines->get_ptr<const Json::object_t*>() : nullptr;
}

GameData& GameData::instance() {
    if (!theOne()) {
        theOne().reset(new GameData);
        theOne()->init();
    }
    return *theOne();
}
bool GameData::exists() { return theOne() != nullptr; }
void GameData::Reset() { theOne().reset(); }

GameData::GameData()
    : document_(std::make_unique<Document>(Json::object())), feeds_(std::make_unique<Feeds>()) {}
GameData::~GameData() = default;

void GameData::init() {
    loadStoredDocument();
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
    if (fileExists(path)) stored = readOrNull("stored game data", [&] { return readFile(path); });
    const auto packagedText = engine::packagedText(packagedName);
    Json packaged;
    if (packagedText) packaged = readOrNull("packaged game data", [&] { return *packagedText; });

    const bool takePackaged =
        !packaged.is_null() && (stored.is_null() || versionOf(stored) < versionOf(packaged));
    if (takePackaged) guarded("storing the game data", [&] { writeFile(path, *packagedText); });
    const auto use = [&](Json& document) {
        return !document.is_null() && guarded("game data", [&] { replaceDocument(std::move(document)); });
    };
    if (takePackaged ? !use(packaged) && !use(stored) : !use(stored) && !use(packaged)) {
        log(LogLevel::error, "there is no game data");
    }
}

void GameData::replaceDocument(Json document) {
    auto fresh = std::make_unique<Document>(std::move(document));
    loadAllBonusGameAssetData(*fresh);
    document_ = std::move(fresh);
    static int documents = 0;
    documentNumber_ = ++documents;
}

void GameData::updateGameData(const std::string& encipheredText, const std::function<void()>& done) {
    const auto keep = theOne();  // what follows may reset the game
    guarded("game data from the server", [&] { replaceDocument(decipher(encipheredText)); });
    startWithDocument();
    if (done) done();
}

void GameData::useDocument(Json document) {
    replaceDocument(std::move(document));
    startWithDocument();
}

// Also with the old one, when the server's cannot be read: its products are sold and its feeds go on.
void GameData::startWithDocument() {
    feeds_->slotMachineAssetData.clear();
    feeds_->VFXAssetData = nullptr;
    guarded("store products", [&] { LoadIAP(); });
    guarded("feed refreshes", [&] { scheduleFeedRefreshes(); });
    guarded("periodic bonuses", [&] {
        if (periodicBonusFrameworkEnabled()) {
            PeriodicBonusManager::instance().refreshPeriodicBonusConfiguration(periodicBonusConfiguration());
        }
    });
}

void GameData::scheduleFeedRefreshes() {
    dataLinks().startRoutine(refreshLater(syncInterval(), &GameData::updateLiveOpsData));
    dataLinks().startRoutine(
        refreshLater(progressiveJackpotMaxIntervalBetweenUpdates(), &GameData::updateProgressiveJackpotData));
}

const Json& GameData::getGameData() const { return document_->json; }
const Json* GameData::getDictForKey(std::string_view key) const {
    const Json& value = neededMember(document_->json, key);
    return value.is_object() ? &value : nullptr;
}
int GameData::version() const { return versionOf(document_->json); }

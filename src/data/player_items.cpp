// Collections, the items that pay for them, how often dialogs may show, and the inbox.
#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "core/common.h"
#include "data/data_links.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "data/player_records.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr std::string_view chipsId = "Resource.CasinoChips";
const Json emptyList = Json::array(), emptyObject = Json::object();

const Json& objectOrEmpty(const Json& record, std::string_view key) {
    const Json* value = findMember(record, key);
    return value && value->is_object() ? *value : emptyObject;
}
Json& heldItems(Json& record, const char* key) {
    Json& items = record[key];
    if (!items.is_object()) items = Json::object();
    return items;
}

}  // namespace

// ---- Collections. Their ids end in the level they raise a machine to, less one.

const Json& PlayerData::collections() const {
    const Json* list = findMember(playerData_, "collections");
    return list && list->is_array() ? *list : emptyList;
}
std::string PlayerData::collectionIDPrefixForSlotMachine(int index) {
    return fmt::format("MachineCollection.SlotMachine{}Collection", index);
}
int PlayerData::levelForSlotMachine(int index) const {
    if (GameData::instance().noCollectionsForSlotMachine(index)) return 0;
    const std::string prefix = collectionIDPrefixForSlotMachine(index);
    std::int64_t level = 0;
    for (const Json& id : collections()) {
        if (!id.is_string() || !id.get_ref<const std::string&>().starts_with(prefix)) continue;
        const auto number =
            parseWhole(std::string_view(id.get_ref<const std::string&>()).substr(prefix.size()));
        level = std::max(level, number.value_or(-1) + 1);
    }
    return static_cast<int>(level);
}
void PlayerData::setLevel(int level, int index) {
    if (level < 1 || level > Common::MAX_SLOT_MACHINE_LEVEL) return;
    Json& list = changeSynced()["collections"];
    if (!list.is_array()) list = Json::array();
    list.push_back(collectionIDPrefixForSlotMachine(index) + std::to_string(level - 1));
}

bool PlayerData::readyToRedeemCollectionForSlotMachine(int index) const {
    const GameData& game = GameData::instance();
    const int next = levelForSlotMachine(index) + 1;
    if (next > Common::MAX_SLOT_MACHINE_LEVEL) return false;
    const Json* needed = game.requiredResourcesForSlotMachine(index, next);
    const Json* choices = game.requiredResourceChoicesForSlotMachine(index);
    const Json held = resources();
    for (const Json& choice : needed&& choices ? *choices : emptyList) {
        const std::string id = toText(choice.at(1), "requiredResourceChoices");
        if (needed->contains(id) && numberOf(held, id) < numberOf(*needed, id)) return false;
    }
    return needed != nullptr;
}

const Json* PlayerData::collectionRequests() const {
    const Json* requests = findMember(playerData_, "collectionRequests");
    return requests && requests->is_array() ? requests : nullptr;
}
void PlayerData::setCollectionRequests(const Json& collectionRequests) {
    changeSyncedQuietly()["collectionRequests"] = collectionRequests;
}

// ---- Items

Json PlayerData::resources() const {
    Json sums = objectOrEmpty(playerData_, "resources");
    for (const auto& [id, count] : objectOrEmpty(playerDeltas_, "deltaResources").items()) {
        addTo(sums, id, numberOf(&count), true);
    }
    return sums;
}
void PlayerData::addResources(const Json& resources) {
    for (const auto& [id, count] : resources.items()) {
        if (id == chipsId) {
            addChips(numberOf(&count));
        } else {
            addTo(heldItems(changeDeltas(), "deltaResources"), id, numberOf(&count), true);
        }
    }
}
void PlayerData::awardResources(const Json& resources) {
    if (!haveRemotePlayerData_) return;
    for (const auto& [id, count] : resources.items()) {
        if (id == chipsId) {
            awardChips(numberOf(&count));
        } else {
            addTo(heldItems(changeSynced(), "resources"), id, numberOf(&count), true);
        }
    }
}
void PlayerData::consumeResources(const Json& resources) {
    const Json owned = this->resources();
    for (const auto& [id, count] : resources.items()) {
        const double spent = std::min(std::max(0., numberOf(owned, id)), numberOf(&count));
        addTo(heldItems(changeDeltas(), "deltaResources"), id, -spent, true);
    }
}
void PlayerData::addResourceIDs(const std::vector<std::string>& resourceIDs) {
    for (const auto& id : resourceIDs) addTo(heldItems(changeDeltas(), "deltaResources"), id, 1, true);
}
void PlayerData::awardResourceIDs(const std::vector<std::string>& resourceIDs) {
    if (!haveRemotePlayerData_) return addResourceIDs(resourceIDs);
    for (const auto& id : resourceIDs) addTo(heldItems(changeSynced(), "resources"), id, 1, true);
}

// ---- Dialogs. A name without a cap in the game data never shows; a negative cap means no cap.

namespace {
bool mayShow(const std::map<std::string, int>& shows, const Json* caps, const std::string& name) {
    const int cap = caps ? readInt(*caps, name, 0) : 0;
    const auto shown = shows.find(name);
    return cap < 0 || (shown == shows.end() ? 0 : shown->second) < cap;
}
}  // namespace

bool PlayerData::canShowShareDialogForWinTypeName(const std::string& winTypeName) const {
    return mayShow(currentShareDialogShows_, GameData::instance().maxShareDialogShows(), winTypeName);
}
void PlayerData::incrementShareDialogShowsForWinTypeName(const std::string& winTypeName) {
    ++currentShareDialogShows_[winTypeName];
}
bool PlayerData::canShowErrorDialogForType(const std::string& type) const {
    return mayShow(currentErrorDialogShows_, GameData::instance().maxErrorDialogShows(), type);
}
void PlayerData::incrementErrorDialogShowsForType(const std::string& type) {
    ++currentErrorDialogShows_[type];
}

PlayerData::InterstitialShows& PlayerData::currentInterstitialShowsForEventName(
    const std::string& eventName) {
    InterstitialShows& shows = currentInterstitialShows_[eventName];
    const double now = utcNow();
    if (now - shows.dailyStart > Common::SECONDS_PER_DAY) shows.dailyStart = now, shows.daily = 0;
    if (now - shows.weeklyStart > Common::SECONDS_PER_WEEK) shows.weeklyStart = now, shows.weekly = 0;
    return shows;
}
int PlayerData::currentSessionShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).session;
}
int PlayerData::currentDailyShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).daily;
}
int PlayerData::currentWeeklyShowCountForEventName(const std::string& eventName) {
    return currentInterstitialShowsForEventName(eventName).weekly;
}
bool PlayerData::canShowInterstitialForEventName(const std::string& eventName) {
    const InterstitialShows& shows = currentInterstitialShowsForEventName(eventName);
    const Json* caps = GameData::instance().interstitialScheduleTable();
    const auto isBelow = [&](int count, const char* key) {
        const int cap = readInt(caps ? *caps : emptyObject, key);
        return cap < 0 || count < cap;
    };
    return isBelow(shows.session, "maxShowsPerSession") && isBelow(shows.daily, "maxShowsPerDay") &&
           isBelow(shows.weekly, "maxShowsPerWeek");
}
void PlayerData::incrementInterstitialShowsForEventName(const std::string& eventName) {
    InterstitialShows& shows = currentInterstitialShowsForEventName(eventName);
    ++shows.session, ++shows.daily, ++shows.weekly;
    storeInterstitialShows();
}
void PlayerData::resetAllInterstitialSessionShows() {
    for (auto& [name, shows] : currentInterstitialShows_) shows.session = 0;
}

void PlayerData::storeInterstitialShows() const {
    Json table = Json::object();
    for (const auto& [name, shows] : currentInterstitialShows_) {
        table[name] = {{"dailyShowCount", shows.daily},
                       {"dailyStartDate", shows.dailyStart},
                       {"weeklyShowCount", shows.weekly},
                       {"weeklyStartDate", shows.weeklyStart}};
    }
    settings().setText("currentInterstitialShows", compactJson(table));
    settings().flush();
}
void PlayerData::loadInterstitialShows() {
    const std::string stored = settings().getText("currentInterstitialShows");
    if (stored.empty()) return;
    guarded("stored interstitial counts", [&] {
        const Json table = parseObject(stored);
        for (const auto& [name, shows] : table.items()) {
            currentInterstitialShows_[name] = {
                0, readInt(shows, "dailyShowCount", 0), readInt(shows, "weeklyShowCount", 0),
                readDouble(shows, "dailyStartDate", 0), readDouble(shows, "weeklyStartDate", 0)};
        }
    });
}

// ---- Inbox

void PlayerData::loadInboxItems() {
    log(LogLevel::information, "loadInboxItems");
    isInboxRequestLoading_ = true;
    dataLinks().requests.getInboxForPlayerWithToken(remotePlayerToken(), facebookAccessToken(),
                                                    [weak = weak_from_this()](const std::string& response) {
                                                        if (const auto self = weak.lock())
                                                            self->gotInboxItemsFromServer(response);
                                                    });
}
void PlayerData::gotInboxItemsFromServer(const std::string& response) {
    isInboxRequestLoading_ = false;
    inboxItems_ = Json::array();
    if (response != "FAILED_MSG") {
        guarded("inbox", [&] { inboxItems_ = readList(parseObject(response), "inbox_items", Json()); });
    }
    gotInboxItems.raise();
}
void PlayerData::removeInboxItemWithRequestID(const std::string& requestID) {
    if (!inboxItems_.is_array()) return;
    const auto item = std::find_if(inboxItems_.begin(), inboxItems_.end(), [&](const Json& candidate) {
        return readText(candidate, "id", "") == requestID;
    });
    if (item == inboxItems_.end()) return;
    inboxItems_.erase(item);
    gotInboxItems.raise();
}

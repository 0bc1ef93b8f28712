// What changes faster than the document: live events, jackpots, the machine table, the sale.
#include <algorithm>

#include "data/data_links.h"
#include "data/game_data_parts.h"
#include "engine/errors.h"
#include "engine/names.h"

namespace {

constexpr std::string_view failed = "FAILED_MSG";

Json parsedIfText(const Json& value) {
    return value.is_string() ? parseJson(value.get_ref<const std::string&>()) : value;
}

// An event with its machines as plain numbers.
Json readEvent(const Json& entry) {
    Json event = parsedIfText(entry);
    if (!event.is_object()) throw DocumentError("a live event must be an object");
    if (const Json* machines = findMember(event, "machines")) {
        Json indices = Json::array();
        for (const Json& machine : parsedIfText(*machines)) indices.push_back(toInt(machine, "machines"));
        event["machines"] = std::move(indices);
    }
    return event;
}

// Sections and lists of a snapshot may come as their text.
Json readSnapshot(const Json& value) {
    Json snapshot = parsedIfText(value);
    if (!snapshot.is_object()) throw DocumentError("a jackpot snapshot must be an object");
    for (const char* section : {"values", "estRates", "lastDecrements", "leaderboards"}) {
        if (const Json* member = findMember(snapshot, section)) snapshot[section] = parsedIfText(*member);
    }
    if (!objectMember(snapshot, "leaderboards")) return snapshot;
    for (Json& board : snapshot["leaderboards"]) {
        board = parsedIfText(board);
        for (Json& winner : board) winner = parsedIfText(winner);
    }
    return snapshot;
}

double timestampOf(const Json& winner) { return readDouble(winner, "timestamp", 0); }

// The first winner of a key's list; none when there is no list or no winner.
const Json* firstWinner(const Json& snapshot, const std::string& key) {
    const Json* boards = objectMember(snapshot, "leaderboards");
    const Json* board = boards ? listMember(*boards, key) : nullptr;
    return board && !board->empty() ? &board->front() : nullptr;
}

}  // namespace

// A reply after a reset does nothing; one that causes a reset keeps this object until it has returned.
std::function<void(const std::string&)> GameData::replyTo(void (GameData::*handler)(const std::string&)) {
    return [weak = weak_from_this(), handler](const std::string& reply) {
        if (const auto self = weak.lock()) ((*self).*handler)(reply);
    };
}

void GameData::updateLiveOpsData() {
    if (std::exchange(feeds_->updatingLiveOpsData, true)) return;
    dataLinks().requests.getLiveOpsData(replyTo(&GameData::onLiveOpsDataResponse));
}
void GameData::updateProgressiveJackpotData() {
    if (std::exchange(feeds_->updatingProgressiveJackpotData, true)) return;
    dataLinks().requests.getCurrentProgressiveJackpotData(
        replyTo(&GameData::onProgressiveJackpotDataResponse));
}
void GameData::updateGen2SlotMachinesData() {
    if (std::exchange(feeds_->updatingGen2MachinesData, true)) return;
    dataLinks().requests.getGen2SlotMachinesData(replyTo(&GameData::onGen2SlotMachinesDataResponse));
}
void GameData::getSaleData() { dataLinks().requests.getSaleData(replyTo(&GameData::onSaleDataResponse)); }

// ---- Live events

void GameData::onLiveOpsDataResponse(const std::string& reply) {
    if (reply != failed) {
        guarded("live events", [&] {
            const Json feed = parseObject(reply);
            Json events = Json::array();
            for (const Json& entry : readList(feed, "live_ops_events", Json::array())) {
                guarded("live event", [&] { events.push_back(readEvent(entry)); });
            }
            document_->set("liveOpsEvents", events.empty() ? Json() : std::move(events));
        });
    }
    feeds_->updatingLiveOpsData = false;
    liveOpsDataUpdated.raise();
}
const Json* GameData::liveOpsEvents() const { return listMember(document_->json, "liveOpsEvents"); }

// ---- Machine table

void GameData::onGen2SlotMachinesDataResponse(const std::string& reply) {
    feeds_->updatingGen2MachinesData = false;
    if (reply == failed) return;
    const Json feed = parseObject(reply);
    const Json* machines = findMember(feed, "gen2_slot_machines");
    document_->set("gen2SlotMachines", machines ? *machines : Json());
}
Json GameData::gen2SlotMachines() const {
    Json machines = Json::object();
    guarded("remote machine table",
            [&] { machines = readObject(document_->json, "gen2SlotMachines", Json::object()); });
    return machines;
}

// ---- Sale

void GameData::onSaleDataResponse(const std::string& reply) {
    if (reply == failed) return;
    const Json feed = parseObject(reply);
    const Json sale = readObject(feed, "sale", Json());
    document_->sale = sale.is_null() ? std::nullopt : std::optional(Sale::from(sale));
}
const Sale* GameData::saleData() const { return document_->sale ? &*document_->sale : nullptr; }

// ---- Jackpots

void GameData::onProgressiveJackpotDataResponse(const std::string& reply) {
    feeds_->updatingProgressiveJackpotData = false;
    const bool isGood = reply != failed && guarded("jackpot data", [&] {
                            const Json feed = parseObject(reply);
                            if (const Json* snapshot = findMember(feed, "pj_data"))
                                setProgressiveJackpotData(*snapshot);
                        });
    if (!isGood) log(LogLevel::warning, "the jackpots could not be fetched");
    (isGood ? progressiveJackpotDataUpdated : progressiveJackpotDataFailed).raise();
}

void GameData::setProgressiveJackpotData(const Json& snapshot) {
    Json fresh = readSnapshot(snapshot);
    Json& current = feeds_->currProgressiveJackpotData;
    Json& previous = feeds_->prevProgressiveJackpotData;
    previous = std::exchange(current, std::move(fresh));

    auto& newest = feeds_->newestProgressiveJackpotWinners;
    newest.clear();
    const Json* boards = objectMember(current, "leaderboards");
    if (!boards) return;
    for (const auto& [key, board] : boards->items()) {
        const Json* winner = firstWinner(current, key);
        const Json* before = firstWinner(previous, key);
        if (winner && before && timestampOf(*winner) != timestampOf(*before)) newest.emplace(key, *winner);
    }
}

const Json* GameData::jackpotEntry(std::string_view section, std::string_view key) const {
    const Json* entries = objectMember(feeds_->currProgressiveJackpotData, section);
    return entries ? findMember(*entries, key) : nullptr;
}
double GameData::progressiveJackpotValueForKey(std::string_view key) const {
    const Json* value = jackpotEntry("values", key);
    return value ? toDouble(*value, key) : 0;
}
double GameData::progressiveJackpotEstimatedRateForKey(std::string_view key) const {
    const Json* rate = jackpotEntry("estRates", key);
    return rate ? std::max(0., toDouble(*rate, key)) : 0;
}
double GameData::progressiveJackpotLastDecrementForKey(std::string_view key) const {
    const Json* decrement = jackpotEntry("lastDecrements", key);
    return decrement ? toDouble(*decrement, key) : 0;
}
Json GameData::progressiveJackpotLeaderboardForKey(std::string_view key) const {
    const Json* board = jackpotEntry("leaderboards", key);
    return board && board->is_array() ? *board : Json::array();
}
const Json* GameData::newestProgressiveJackpotWinnerForKey(std::string_view key) const {
    const auto found = feeds_->newestProgressiveJackpotWinners.find(key);
    return found == feeds_->newestProgressiveJackpotWinners.end() ? nullptr : &found->second;
}

Json GameData::sortLeaderboard(Json winners) {
    Json sorted = Json::array();
    for (Json& winner : winners) {  // winners of the same moment keep their order
        const auto place = std::find_if(sorted.begin(), sorted.end(), [&](const Json& other) {
            return timestampOf(other) < timestampOf(winner);
        });
        sorted.insert(place, std::move(winner));
    }
    return sorted;
}
Json GameData::megaProgressiveJackpotLeaderboard() const {
    Json winners = Json::array();
    const Json* tiers = megaProgressiveJackpotDefs();
    for (const Json& tier : tiers ? *tiers : Json::array()) {
        for (Json& winner : progressiveJackpotLeaderboardForKey(readText(tier, "key", ""))) {
            winners.push_back(std::move(winner));
        }
    }
    return sortLeaderboard(std::move(winners));
}
const Json* GameData::newestMegaProgressiveJackpotWinner() const {
    const Json* newest = nullptr;
    const Json* tiers = megaProgressiveJackpotDefs();
    if (!tiers) return nullptr;
    for (const Json& tier : *tiers) {
        const Json* winner = newestProgressiveJackpotWinnerForKey(readText(tier, "key", ""));
        if (winner && (!newest || timestampOf(*winner) > timestampOf(*newest))) newest = winner;
    }
    return newest;
}

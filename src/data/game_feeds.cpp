#include "data/game_feeds.h"

#include <algorithm>

#include "data/data_links.h"
#include "data/game_configuration_parts.h"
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

double timestampOf(const Json& winner) { return readDouble(winner, "timestamp", 0); }

// Sections, lists and winners of a snapshot may come as their text. What cannot be read is left out.
Json readSnapshot(const Json& value) {
    Json snapshot = parsedIfText(value);
    if (!snapshot.is_object()) throw DocumentError("a jackpot snapshot must be an object");
    const auto readable = [](const Json& part) {
        Json read;
        guarded("jackpots", [&] { read = parsedIfText(part); });
        return read;
    };
    for (const char* section : {"values", "estRates", "lastDecrements", "leaderboards"}) {
        if (const Json* member = findMember(snapshot, section)) snapshot[section] = readable(*member);
    }
    if (!objectMember(snapshot, "leaderboards")) return snapshot;
    for (Json& board : snapshot["leaderboards"]) {
        Json winners = Json::array();
        for (const Json& entry : readable(board)) {
            guarded("jackpot winner", [&] {
                Json winner = parsedIfText(entry);
                timestampOf(winner);
                winners.push_back(std::move(winner));
            });
        }
        board = std::move(winners);
    }
    return snapshot;
}

// The first winner of a key's list; none when there is no list or no winner.
const Json* firstWinner(const Json& snapshot, const std::string& key) {
    const Json* boards = objectMember(snapshot, "leaderboards");
    const Json* board = boards ? listMember(*boards, key) : nullptr;
    return board && !board->empty() ? &board->front() : nullptr;
}

}  // namespace

// A reply after a reset does nothing. One that causes a reset does so in its last step.
std::function<void(const std::string&)> GameFeeds::replyTo(void (GameFeeds::*handler)(const std::string&)) {
    return [this, here = Weak(scope_), handler](const std::string& reply) {
        if (here) (this->*handler)(reply);
    };
}

void GameFeeds::updateLiveOpsData() {
    if (std::exchange(updatingLiveOpsData_, true)) return;
    dataLinks().requests.getLiveOpsData(replyTo(&GameFeeds::onLiveOpsDataResponse));
}
void GameFeeds::updateProgressiveJackpotData() {
    if (std::exchange(updatingProgressiveJackpotData_, true)) return;
    hasNewerJackpots_ = false;
    dataLinks().requests.getCurrentProgressiveJackpotData(
        replyTo(&GameFeeds::onProgressiveJackpotDataResponse));
}
void GameFeeds::updateGen2SlotMachinesData() {
    if (std::exchange(updatingGen2MachinesData_, true)) return;
    dataLinks().requests.getGen2SlotMachinesData(replyTo(&GameFeeds::onGen2SlotMachinesDataResponse));
}
void GameFeeds::getSaleData() { dataLinks().requests.getSaleData(replyTo(&GameFeeds::onSaleDataResponse)); }

// ---- Live events

void GameFeeds::onLiveOpsDataResponse(const std::string& reply) {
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
    updatingLiveOpsData_ = false;
    liveOpsDataUpdated.raise();
}
const Json* GameFeeds::liveOpsEvents() const { return listMember(document_->json, "liveOpsEvents"); }

// ---- Machine table

void GameFeeds::onGen2SlotMachinesDataResponse(const std::string& reply) {
    updatingGen2MachinesData_ = false;
    if (reply == failed) return;
    guarded("remote machine table", [&] {
        const Json feed = parseObject(reply);
        const Json* machines = findMember(feed, "gen2_slot_machines");
        document_->set("gen2SlotMachines", machines ? *machines : Json());
    });
}
Json GameFeeds::gen2SlotMachines() const {
    Json machines = Json::object();
    guarded("remote machine table",
            [&] { machines = readObject(document_->json, "gen2SlotMachines", Json::object()); });
    return machines;
}

// ---- Sale

void GameFeeds::onSaleDataResponse(const std::string& reply) {
    if (reply == failed) return;
    guarded("sale", [&] {
        const Json sale = readObject(parseObject(reply), "sale", Json());
        document_->sale = sale.is_null() ? std::nullopt : std::optional(Sale::from(sale));
    });
}

// ---- Jackpots

void GameFeeds::onProgressiveJackpotDataResponse(const std::string& reply) {
    updatingProgressiveJackpotData_ = false;
    const bool isGood = reply != failed && guarded("jackpot data", [&] {
                            const Json feed = parseObject(reply);
                            const Json* snapshot = findMember(feed, "pj_data");
                            if (snapshot && !hasNewerJackpots_) setProgressiveJackpotData(*snapshot);
                        });
    if (!isGood) log(LogLevel::warning, "the jackpots could not be fetched");
    (isGood ? progressiveJackpotDataUpdated : progressiveJackpotDataFailed).raise();
}

void GameFeeds::setProgressiveJackpotData(const Json& snapshot) {
    Json fresh = readSnapshot(snapshot);
    hasNewerJackpots_ = true;
    Json& current = currProgressiveJackpotData_;
    Json& previous = prevProgressiveJackpotData_;
    previous = std::exchange(current, std::move(fresh));

    auto& newest = newestProgressiveJackpotWinners_;
    newest.clear();
    const Json* boards = objectMember(current, "leaderboards");
    if (!boards) return;
    for (const auto& [key, board] : boards->items()) {
        const Json* winner = firstWinner(current, key);
        const Json* before = firstWinner(previous, key);
        if (winner && before && timestampOf(*winner) != timestampOf(*before)) newest.emplace(key, *winner);
    }
}

const Json* GameFeeds::megaProgressiveJackpotDefs() const {
    return listMember(document_->json, "megaPJDefs");
}

JackpotLevel GameFeeds::megaProgressiveJackpotLevelForBet(double bet) const {
    const Json* tiers = megaProgressiveJackpotDefs();
    if (!tiers) return NO_JACKPOT;
    int level = 0;
    for (const Json& tier : *tiers) {
        if (findMember(tier, "min_bet") && readDouble(tier, "min_bet") > bet) break;
        ++level;
    }
    return static_cast<JackpotLevel>(std::min(level, JACKPOT_LEVELS - 1));
}
std::optional<std::string> GameFeeds::megaProgressiveJackpotKeyForLevel(JackpotLevel level) const {
    const Json* tiers = megaProgressiveJackpotDefs();
    const auto row = static_cast<std::size_t>(level) - 1;
    if (level == NO_JACKPOT || !tiers || row >= tiers->size()) return std::nullopt;
    const Json* key = findMember((*tiers)[row], "key");
    return key ? textForm(*key) : std::nullopt;
}

const Json* GameFeeds::jackpotEntry(std::string_view section, std::string_view key) const {
    const Json* entries = objectMember(currProgressiveJackpotData_, section);
    return entries ? findMember(*entries, key) : nullptr;
}
double GameFeeds::progressiveJackpotValueForKey(std::string_view key) const {
    const Json* value = jackpotEntry("values", key);
    return value ? toDouble(*value, key) : 0;
}
double GameFeeds::progressiveJackpotEstimatedRateForKey(std::string_view key) const {
    const Json* rate = jackpotEntry("estRates", key);
    return rate ? std::max(0., toDouble(*rate, key)) : 0;
}
double GameFeeds::progressiveJackpotLastDecrementForKey(std::string_view key) const {
    const Json* decrement = jackpotEntry("lastDecrements", key);
    return decrement ? toDouble(*decrement, key) : 0;
}
Json GameFeeds::progressiveJackpotLeaderboardForKey(std::string_view key) const {
    const Json* board = jackpotEntry("leaderboards", key);
    return board && board->is_array() ? *board : Json::array();
}
const Json* GameFeeds::newestProgressiveJackpotWinnerForKey(std::string_view key) const {
    const auto found = newestProgressiveJackpotWinners_.find(key);
    return found == newestProgressiveJackpotWinners_.end() ? nullptr : &found->second;
}

Json GameFeeds::sortLeaderboard(Json winners) {
    Json sorted = Json::array();
    for (Json& winner : winners) {  // winners of the same moment keep their order
        const auto place = std::find_if(sorted.begin(), sorted.end(), [&](const Json& other) {
            return timestampOf(other) < timestampOf(winner);
        });
        sorted.insert(place, std::move(winner));
    }
    return sorted;
}
Json GameFeeds::megaProgressiveJackpotLeaderboard() const {
    Json winners = Json::array();
    const Json* tiers = megaProgressiveJackpotDefs();
    for (const Json& tier : tiers ? *tiers : Json::array()) {
        for (Json& winner : progressiveJackpotLeaderboardForKey(readText(tier, "key", ""))) {
            winners.push_back(std::move(winner));
        }
    }
    return sortLeaderboard(std::move(winners));
}
const Json* GameFeeds::newestMegaProgressiveJackpotWinner() const {
    const Json* newest = nullptr;
    const Json* tiers = megaProgressiveJackpotDefs();
    if (!tiers) return nullptr;
    for (const Json& tier : *tiers) {
        const Json* winner = newestProgressiveJackpotWinnerForKey(readText(tier, "key", ""));
        if (winner && (!newest || timestampOf(*winner) > timestampOf(*newest))) newest = winner;
    }
    return newest;
}

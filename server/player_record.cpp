#include "server/player_record.h"

#include <algorithm>
#include <set>

namespace {

struct Counter {
    const char* key;
    const char* change;
};
constexpr Counter counters[] = {{"XP", "deltaXP"},
                                {"chips", "deltaChips"},
                                {"freeSpins", "deltaFreeSpins"},
                                {"spins", "deltaSpins"},
                                {"spinsSinceBonusWheel", "deltaSpinsSinceBonusWheel"},
                                {"spinsSinceChipPurchase", "deltaSpinsSinceChipPurchase"},
                                {"bonusWheelSuperCounter", "deltaBonusWheelSuperCounter"},
                                {"bonusWheelSuperSpins", "deltaBonusWheelSuperSpins"}};

void add(Json& object, std::string_view key, double change) {
    if (change == 0 && object.contains(key)) return;
    object[std::string(key)] = jsonNumber(std::max(0.0, readDouble(object, key, 0) + change));
}

void subtract(Json& changes, const Json& taken, std::string_view key) {
    const double before = readDouble(taken, key, 0);
    if (before != 0) changes[std::string(key)] = readDouble(changes, key, 0) - before;
}
void subtractAll(Json& changes, const Json& taken) {
    for (const auto& [key, count] : taken.items()) subtract(changes, taken, key);
}

Json newMachineRow() {
    return {{"bonusPool", 0},
            {"bonuses", Json::array()},
            {"bonusExpireTime", 0},
            {"unlockPurchased", false},
            {"spins", 0},
            {"bonused", false},
            {"freespins", 0},
            {"freeSpinsWinnings", 0},
            {"freeSpinsBetAmountIndex", 0},
            {"freeSpinModeType", 0},
            {"progressiveJackpotStartTime", 0},
            {"progressiveJackpotResetTime", 0},
            {"reelSetName", ""},
            {"freeSpinMultiplier", 0}};
}

// Once true, always true.
void keepReached(Json& object, const Json& sent, const char* key) {
    if (readBool(sent, key, false)) object[key] = true;
}

void copyScalar(Json& object, const Json& sent, const char* key) {
    const Json* value = findMember(sent, key);
    if (value && value->is_primitive()) object[key] = *value;
}

Json listOfTexts(const Json& value) {
    Json texts = Json::array();
    for (const Json& element : asList(value)) {
        if (element.is_string()) texts.push_back(element);
    }
    return texts;
}

void addMissing(Json& texts, const Json& sent) {
    std::set<std::string> known(texts.begin(), texts.end());
    for (const Json& text : listOfTexts(sent)) {
        if (known.insert(text).second) texts.push_back(text);
    }
}

// Two devices of a player fill the same pool, each with symbols that the other has not seen. A pool is known
// by the time at which it ends.
void adoptPool(Json& row, const Json& sent) {
    const double end = readDouble(row, "bonusExpireTime", 0),
                 sentEnd = readDouble(sent, "bonusExpireTime", 0);
    if (sentEnd < end) return;
    if (sentEnd > end) row["bonuses"] = Json::array();
    row["bonusExpireTime"] = sentEnd;
    if (const Json* symbols = findMember(sent, "bonuses")) addMissing(row["bonuses"], *symbols);
}

void adoptMachineRow(Json& row, const Json& sent) {
    adoptPool(row, sent);
    for (const char* key : {"freespins", "freeSpinsWinnings", "freeSpinsBetAmountIndex", "freeSpinModeType",
                            "progressiveJackpotStartTime", "progressiveJackpotResetTime", "reelSetName",
                            "freeSpinMultiplier"}) {
        copyScalar(row, sent, key);
    }
    keepReached(row, sent, "unlockPurchased");
    keepReached(row, sent, "bonused");
}

void foldMachineRow(Json& row, const Json& changes) {
    if (readBool(changes, "claimedBonusPool", false)) {
        row["bonusPool"] = row["bonusExpireTime"] = 0;
        row["bonuses"] = Json::array();
    }
    add(row, "bonusPool", readDouble(changes, "deltaBonusPool", 0));
    add(row, "spins", readDouble(changes, "deltaSpins", 0));
}

}  // namespace

Json newPlayerRecord(double initialChips) {
    return {{"XP", 0},
            {"chips", jsonNumber(initialChips)},
            {"playTime", 0},
            {"freeSpins", 0},
            {"spins", 0},
            {"spinsSinceBonusWheel", 0},
            {"spinsSinceChipPurchase", 0},
            {"bonusReadyTime", 0},
            {"bonusWheelSuperCounter", 0},
            {"bonusWheelSuperSpins", 0},
            {"totalPurchases", 0},
            {"tutorialComplete", true},
            {"claimedMissedLevelUpRewards", false},
            {"collections", Json::array()},
            {"resources", Json::object()},
            {"slotMachines", Json::object()},
            {"maxBetDisabled", false}};
}

void alignMachines(Json& record, const std::vector<std::string>& machineKeys) {
    Json rows = Json::object();
    Json& old = record["slotMachines"];
    for (const std::string& key : machineKeys) {
        const auto found = old.find(key);
        rows[key] = found == old.end() ? newMachineRow() : std::move(*found);
    }
    old = std::move(rows);
}

void foldChanges(Json& record, const Json& changes) {
    for (const auto& [key, change] : counters) add(record, key, readDouble(changes, change, 0));
    const Json resources = readObject(changes, "deltaResources", Json::object());
    for (const auto& [id, count] : resources.items()) add(record["resources"], id, toDouble(count, id));
    const Json machines = readObject(changes, "slotMachines", Json::object());
    for (auto& [key, row] : record["slotMachines"].items()) {
        if (const Json* machineChanges = findMember(machines, key)) foldMachineRow(row, *machineChanges);
    }
}

std::optional<Json> newChanges(const Json& sent, const Json& taken) {
    if (taken.is_null()) return sent;
    const auto attempt = [](const Json& changes) {
        return readInt64(readObject(changes, "exchange", Json::object()), "attempt", 0);
    };
    if (attempt(sent) <= attempt(taken)) return std::nullopt;
    Json rest = sent;
    for (const Counter& counter : counters) subtract(rest, taken, counter.change);
    subtractAll(rest["deltaResources"], readObject(taken, "deltaResources", Json::object()));
    const Json machines = readObject(taken, "slotMachines", Json::object());
    for (auto& [key, row] : rest["slotMachines"].items()) {
        const Json* before = findMember(machines, key);
        if (!before) continue;
        subtract(row, *before, "deltaSpins");
        // What a pool holds is counted from its last payout.
        if (!readBool(row, "claimedBonusPool", false)) subtract(row, *before, "deltaBonusPool");
    }
    return rest;
}

void adoptDeviceState(Json& record, const Json& deviceRecord) {
    if (!readBool(deviceRecord, "tutorialComplete", false)) return;
    copyScalar(record, deviceRecord, "bonusReadyTime");
    record["totalPurchases"] = jsonNumber(
        std::max(readDouble(record, "totalPurchases", 0), readDouble(deviceRecord, "totalPurchases", 0)));
    keepReached(record, deviceRecord, "claimedMissedLevelUpRewards");
    addMissing(record["collections"], readList(deviceRecord, "collections", Json::array()));
    const Json machines = readObject(deviceRecord, "slotMachines", Json::object());
    for (auto& [key, row] : record["slotMachines"].items()) {
        if (const Json* sent = findMember(machines, key)) adoptMachineRow(row, *sent);
    }
}

void awardResources(Json& record, const Json& award) {
    for (const auto& [id, count] : award.items()) {
        if (id == "Resource.CasinoChips") {
            add(record, "chips", toDouble(count, id));
        } else {
            add(record["resources"], id, toDouble(count, id));
        }
    }
}

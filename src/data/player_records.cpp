#include "data/player_records.h"

#include <algorithm>
#include <cmath>

#include "base/number_text.h"
#include "base/random.h"

const std::vector<PlayerCounter> playerCounters = {
    {"XP", "deltaXP", false},
    {"chips", "deltaChips", false},
    {"freeSpins", "deltaFreeSpins", true},
    {"spins", "deltaSpins", true},
    {"spinsSinceBonusWheel", "deltaSpinsSinceBonusWheel", true},
    {"spinsSinceChipPurchase", "deltaSpinsSinceChipPurchase", true},
    {"bonusWheelSuperCounter", "deltaBonusWheelSuperCounter", true},
    {"bonusWheelSuperSpins", "deltaBonusWheelSuperSpins", true},
};

namespace {

// What the server keeps for a machine beside the pool, in the order in which it travels.
struct MachineField {
    const char* key;
    Json initial;
};
const std::vector<MachineField>& machineFields() {
    static const std::vector<MachineField> it = {
        {"bonuses", Json::array()},         {"bonusExpireTime", 0.0}, {"bonused", false},
        {"unlockPurchased", false},         {"freespins", 0},         {"freeSpinsWinnings", 0},
        {"freeSpinsBetAmountIndex", 0},     {"freeSpinModeType", 0},  {"progressiveJackpotStartTime", 0},
        {"progressiveJackpotResetTime", 0}, {"reelSetName", ""},      {"freeSpinMultiplier", 0}};
    return it;
}

Json machines(const std::vector<std::string>& keys, Json (*makeNew)()) {
    Json table = Json::object();
    auto& rows = table.get_ref<Json::object_t&>();
    rows.reserve(keys.size());
    for (const std::string& key : keys) rows.emplace_back(key, makeNew());
    return table;
}

Json& objectIn(Json& record, const char* key) {
    Json& member = record[key];
    if (!member.is_object()) member = Json::object();
    return member;
}

// The machine of that name. Tables of machines have the same order nearly always, so look there first.
const Json* machineIn(const Json& table, const std::string& key, std::size_t likely) {
    if (!table.is_object()) return nullptr;
    const auto& rows = table.get_ref<const Json::object_t&>();
    const auto guess = rows.begin() + static_cast<std::ptrdiff_t>(std::min(likely, rows.size()));
    if (guess != rows.end() && guess->first == key) return &guess->second;
    return findMember(table, key);
}

// Calls back with each machine of the table that `deltas` has changes for, and with those changes.
template <class Call>
void forEachMachine(Json& table, const Json& deltas, Call call) {
    const Json* changes = findMember(deltas, "slotMachines");
    if (!changes || !changes->is_object() || !table.is_object()) return;
    std::size_t position = 0;
    for (auto& [key, machine] : table.get_ref<Json::object_t&>()) {
        const Json* machineDeltas = machineIn(*changes, key, position++);
        if (machineDeltas && machine.is_object()) call(key, machine, *machineDeltas);
    }
}

bool wasClaimed(const Json& machineDeltas) { return truthOf(machineDeltas, "claimedBonusPool"); }

Json machineToSend(const Json& machine) {
    Json entry = Json::object();
    auto& fields = entry.get_ref<Json::object_t&>();
    for (const MachineField& field : machineFields()) {
        const Json* value = findMember(machine, field.key);
        fields.emplace_back(field.key, value ? *value : field.initial);
    }
    return entry;
}

// Numbers and truths may come as text; lists hold texts.
bool isLike(const Json& value, const Json& model) {
    const auto isText = [](const Json& each) { return each.is_string(); };
    const std::string text = isText(value) ? lowered(value.get<std::string>()) : "";
    if (model.is_number()) return value.is_number() || parseNumber(text);
    if (model.is_boolean()) return value.is_boolean() || text == "true" || text == "false";
    if (model.is_array()) return value.is_array() && std::all_of(value.begin(), value.end(), isText);
    return value.type() == model.type();
}
void dropUnlike(Json& record, const Json& model) {
    for (const auto& [key, sample] : model.items()) {
        const auto found = record.find(key);
        if (found != record.end() && !isLike(*found, sample)) record.erase(found);
    }
}
void addMissing(Json& record, const Json& other) {
    for (const auto& [key, value] : other.items()) {
        if (!record.contains(key)) record[key] = value;
    }
}

std::int64_t wholeNumber(double value) {
    constexpr double limit = 9e15;  // exact as a double
    return static_cast<std::int64_t>(std::clamp(value, -limit, limit));
}

}  // namespace

double numberOf(const Json* value) {
    if (!value) return 0;
    if (value->is_number()) return value->get<double>();
    return value->is_string() ? parseNumber(value->get_ref<const std::string&>()).value_or(0) : 0;
}

bool truthOf(const Json& record, std::string_view key) {
    const Json* value = findMember(record, key);
    return value && (*value == true || (value->is_string() && lowered(value->get<std::string>()) == "true"));
}

void addTo(Json& record, std::string_view key, double amount, bool isWhole) {
    if (amount == 0 && record.contains(key)) return;
    const double sum = numberOf(record, key) + amount;
    if (!std::isfinite(sum)) return;  // it would make the whole record unwritable
    record[std::string(key)] = isWhole ? Json(wholeNumber(sum)) : Json(sum);
}

Json newMachineRecord() {
    Json record = {
        {"bonusPool", 0.0}, {"bonuses", Json::array()}, {"bonusExpireTime", 0.0}, {"unlockPurchased", false},
        {"spins", 0},       {"bonused", false}};
    for (const MachineField& field : machineFields()) {
        if (!record.contains(field.key)) record[field.key] = field.initial;
    }
    return record;
}
Json newMachineDeltas() { return {{"deltaBonusPool", 0.0}, {"claimedBonusPool", false}, {"deltaSpins", 0}}; }

Json newPlayerRecord(double initialChips, const std::vector<std::string>& machineKeys) {
    return {{"XP", 0.0},
            {"chips", static_cast<std::int64_t>(initialChips)},
            {"playTime", 0.0},
            {"freeSpins", 0},
            {"spins", 0},
            {"spinsSinceBonusWheel", 0},
            {"spinsSinceChipPurchase", 0},
            {"bonusReadyTime", 0.0},
            {"bonusWheelSuperCounter", 0},
            {"bonusWheelSuperSpins", 0},
            {"totalPurchases", 0.0},
            {"tutorialComplete", false},
            {"claimedMissedLevelUpRewards", false},
            {"collections", Json::array()},
            {"resources", Json::object()},
            {"slotMachines", machines(machineKeys, newMachineRecord)},
            {"maxBetDisabled", false}};
}
Json newPlayerDeltas(const std::vector<std::string>& machineKeys) {
    return {{"deltaXP", 0.0},
            {"deltaChips", 0.0},
            {"deltaFreeSpins", 0},
            {"deltaSpins", 0},
            {"deltaSpinsSinceBonusWheel", 0},
            {"deltaSpinsSinceChipPurchase", 0},
            {"bonusReadyTime", 0.0},
            {"deltaBonusWheelSuperCounter", 0},
            {"deltaBonusWheelSuperSpins", 0},
            {"deltaResources", Json::object()},
            {"slotMachines", machines(machineKeys, newMachineDeltas)}};
}

void alignMachines(Json& record, const std::vector<std::string>& machineKeys, Json (*makeNew)(),
                   UnlistedMachines unlisted) {
    Json& table = objectIn(record, "slotMachines");
    const auto& rows = table.get_ref<const Json::object_t&>();
    const bool isAligned = std::equal(
        rows.begin(), rows.end(), machineKeys.begin(), machineKeys.end(),
        [](const auto& row, const std::string& key) { return row.first == key && row.second.is_object(); });
    if (isAligned) return;

    Json aligned = machines(machineKeys, makeNew);
    for (auto& [key, row] : table.items()) {
        const auto place = aligned.find(key);
        if (!row.is_object() || (place == aligned.end() && unlisted == UnlistedMachines::drop)) continue;
        (place == aligned.end() ? aligned[key] : *place) = std::move(row);
    }
    table = std::move(aligned);
}

bool isValidPlayerRecord(const Json& record) {
    const Json* table = findMember(record, "slotMachines");
    if (!table || !table->is_object()) return false;
    for (const char* key : {"XP", "chips", "freeSpins", "bonusReadyTime", "bonusWheelSuperCounter",
                            "bonusWheelSuperSpins", "collections", "resources"}) {
        if (!record.contains(key)) return false;
    }
    for (const Json& machine : *table) {
        for (const char* key : {"bonusPool", "bonuses", "bonusExpireTime"}) {
            if (!machine.is_object() || !machine.contains(key)) return false;
        }
    }
    return true;
}

void dropMistyped(Json& record) {
    static const Json machine = newMachineRecord();
    Json player = newPlayerRecord(0, {});
    player.erase("bonusReadyTime");  // a number or a date
    dropUnlike(record, player);
    const auto table = record.find("slotMachines");
    if (table == record.end()) return;
    for (Json& row : *table) {
        if (row.is_object()) dropUnlike(row, machine);
    }
}

Json adoptedRecord(Json record, const Json& local) {
    addMissing(record, local);
    record["playTime"] = std::max(numberOf(record, "playTime"), numberOf(local, "playTime"));  // never sent
    const Json* machines = findMember(local, "slotMachines");
    for (auto& [key, row] : record["slotMachines"].items()) {
        if (const Json* known = machines ? findMember(*machines, key) : nullptr) addMissing(row, *known);
    }
    return record;
}

Json repairedRecord(Json record) {
    dropMistyped(record);
    addMissing(record, newPlayerRecord(0, {}));
    for (Json& row : record["slotMachines"]) {
        row.is_object() ? addMissing(row, newMachineRecord()) : void(row = newMachineRecord());
    }
    return record;
}

void foldDeltas(Json& record, const Json& deltas) {
    for (const PlayerCounter& counter : playerCounters) {
        addTo(record, counter.synced, numberOf(deltas, counter.delta), counter.isWhole);
    }
    if (const Json* items = findMember(deltas, "deltaResources")) {
        Json& held = objectIn(record, "resources");
        for (const auto& [id, count] : items->items()) addTo(held, id, numberOf(&count), true);
    }
    forEachMachine(record["slotMachines"], deltas,
                   [](const std::string&, Json& machine, const Json& changes) {
                       addTo(machine, "bonusPool", numberOf(changes, "deltaBonusPool"), false);
                       addTo(machine, "spins", numberOf(changes, "deltaSpins"), true);
                   });
}

// A pool that was paid out after the exchange began takes what had gone into it along.
void returnDeltas(Json& deltas, const Json& sent) {
    if (const Json* exchange = findMember(sent, "exchange")) deltas["exchange"] = *exchange;
    for (const PlayerCounter& counter : playerCounters) {
        addTo(deltas, counter.delta, numberOf(sent, counter.delta), counter.isWhole);
    }
    if (const Json* items = findMember(sent, "deltaResources")) {
        Json& held = objectIn(deltas, "deltaResources");
        for (const auto& [id, count] : items->items()) addTo(held, id, numberOf(&count), true);
    }
    forEachMachine(deltas["slotMachines"], sent, [](const std::string&, Json& machine, const Json& changes) {
        addTo(machine, "deltaSpins", numberOf(changes, "deltaSpins"), true);
        if (wasClaimed(machine)) return;
        addTo(machine, "deltaBonusPool", numberOf(changes, "deltaBonusPool"), false);
        if (wasClaimed(changes)) machine["claimedBonusPool"] = true;
    });
}

void revertDeltas(Json& record, Json& deltas, const Json& sent) {
    for (const PlayerCounter& counter : playerCounters) {
        addTo(record, counter.synced, -numberOf(sent, counter.delta), counter.isWhole);
    }
    if (const Json* items = findMember(sent, "deltaResources")) {
        Json& held = objectIn(record, "resources");
        for (const auto& [id, count] : items->items()) addTo(held, id, -numberOf(&count), true);
    }
    const Json& since = deltas["slotMachines"];
    std::size_t position = 0;
    forEachMachine(
        record["slotMachines"], sent, [&](const std::string& key, Json& machine, const Json& changes) {
            addTo(machine, "spins", -numberOf(changes, "deltaSpins"), true);
            const Json* machineSince = machineIn(since, key, position++);
            const bool isPaidOut = machineSince && wasClaimed(*machineSince);  // then it is empty already
            if (!isPaidOut) addTo(machine, "bonusPool", -numberOf(changes, "deltaBonusPool"), false);
        });
    returnDeltas(deltas, sent);
}

Json numberedDeltas(Json deltas) {
    Json& exchange = objectIn(deltas, "exchange");
    if (exchange.empty()) exchange["id"] = newGuid();
    addTo(exchange, "attempt", 1, true);
    return deltas;
}
void keepSent(Json& deltas, const Json& sent) { deltas["sent"] = sent; }
void forgetSent(Json& deltas) { deltas.erase("sent"); }
void takeBackSent(Json& record, Json& deltas) {
    const auto found = deltas.find("sent");
    if (found == deltas.end()) return;
    const Json sent = std::move(*found);
    deltas.erase(found);
    if (sent.is_object()) revertDeltas(record, deltas, sent);
}

Json recordToSend(const Json& record, const std::vector<std::string>& machineKeys) {
    const auto valueOf = [&](const char* key) {
        const Json* value = findMember(record, key);
        return value ? *value : Json();
    };
    const Json* known = findMember(record, "slotMachines");
    Json table = Json::object();
    auto& rows = table.get_ref<Json::object_t&>();
    rows.reserve(machineKeys.size());
    for (const std::string& key : machineKeys) {
        const Json* machine = known ? machineIn(*known, key, rows.size()) : nullptr;
        rows.emplace_back(
            key, machine && machine->contains("bonuses") ? machineToSend(*machine) : newMachineRecord());
    }
    return {{"spinsSinceBonusWheel", valueOf("spinsSinceBonusWheel")},
            {"bonusReadyTime", valueOf("bonusReadyTime")},
            {"slotMachines", std::move(table)},
            {"totalPurchases", valueOf("totalPurchases")},
            {"tutorialComplete", valueOf("tutorialComplete")},
            {"claimedMissedLevelUpRewards", valueOf("claimedMissedLevelUpRewards")},
            {"collections", valueOf("collections")}};
}

#include "data/player_records.h"

#include <algorithm>
#include <cmath>

#include "base/number_text.h"
#include "base/random.h"
#include "data/record/player_fields.h"

namespace {

Json machines(const std::vector<std::string>& keys, Json (*makeNew)()) {
    Json table = Json::object();
    auto& rows = table.get_ref<Json::object_t&>();
    rows.reserve(keys.size());
    for (const std::string& key : keys) rows.emplace_back(key, makeNew());
    return table;
}

Json memberOrNull(const Json& record, const char* key) {
    const Json* value = findMember(record, key);
    return value ? *value : Json();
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

bool isToldByDevice(const PlayerField& field) {
    return field.keeper == Keeper::deviceDecides || field.keeper == Keeper::deviceReaches;
}

// The server knows "bonused" before "unlockPurchased".
Json machineToSend(const Json& machine) {
    Json entry = {{"bonuses", nullptr}, {"bonusExpireTime", nullptr}, {"bonused", nullptr}};
    for (const PlayerField& field : machineFields) {
        if (!isToldByDevice(field)) continue;
        const Json* value = findMember(machine, field.key);
        entry[field.key] = value ? *value : field.first;
    }
    return entry;
}

// What a record and its changes hold, and under which keys.
enum class Side { record, deltas };

// Adds what was changed to one of the two, `times` 1, or takes it away again, -1.
void addChanges(const std::vector<PlayerField>& fields, Json& target, Side side, const Json& deltas,
                int times) {
    for (const PlayerField& field : fields) {
        if (field.keeper != Keeper::serverAdds) continue;
        const std::string deltaKey = field.deltaKey(), key = side == Side::deltas ? deltaKey : field.key;
        const Json* change = findMember(deltas, deltaKey);
        if (!field.first.is_object()) {
            addTo(target, key, times * numberOf(change), field.first.is_number_integer());
        } else if (change) {
            Json& counts = objectIn(target, key.c_str());
            for (const auto& [id, count] : change->items()) addTo(counts, id, times * numberOf(&count), true);
        }
    }
}

// A pool that was paid out after the exchange began took what had gone into it along.
enum class Pool { isOpen, isPaidOut };
Pool poolOf(const Json* machineDeltas) {
    return machineDeltas && wasClaimed(*machineDeltas) ? Pool::isPaidOut : Pool::isOpen;
}
void addMachineChanges(Json& machine, Side side, const Json& changes, int times, Pool pool) {
    const char* key = side == Side::deltas ? "deltaBonusPool" : "bonusPool";
    const Json before = memberOrNull(machine, key);
    addChanges(machineFields, machine, side, changes, times);
    if (pool == Pool::isPaidOut) machine[key] = before;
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

Json firstDeltas(const std::vector<PlayerField>& fields) {
    Json deltas = Json::object();
    for (const PlayerField& field : fields) {
        if (field.keeper == Keeper::serverAdds) deltas[field.deltaKey()] = field.first;
        if (field.key == std::string_view("bonusReadyTime"))
            deltas[field.key] = field.first;  // empty, but there
    }
    return deltas;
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

Json newMachineRecord() { return firstValues(machineFields); }
Json newMachineDeltas() {
    Json deltas = {{"deltaBonusPool", 0.0}, {"claimedBonusPool", false}};
    addMissing(deltas, firstDeltas(machineFields));
    return deltas;
}

Json newPlayerRecord(double initialChips, const std::vector<std::string>& machineKeys) {
    Json record = firstValues(playerFields);
    record["chips"] = static_cast<std::int64_t>(initialChips);
    record["slotMachines"] = machines(machineKeys, newMachineRecord);
    return record;
}
Json newPlayerDeltas(const std::vector<std::string>& machineKeys) {
    Json deltas = firstDeltas(playerFields);
    deltas["slotMachines"] = machines(machineKeys, newMachineDeltas);
    return deltas;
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
    for (const PlayerField& field : playerFields) {
        const Json* own = findMember(local, field.key);
        const bool isOwn = field.keeper == Keeper::deviceOnly || field.keeper == Keeper::deviceDecides;
        if (own && isOwn) record[field.key] = *own;
    }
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
    addChanges(playerFields, record, Side::record, deltas, 1);
    forEachMachine(record["slotMachines"], deltas,
                   [](const std::string&, Json& machine, const Json& changes) {
                       addChanges(machineFields, machine, Side::record, changes, 1);
                   });
}

void returnDeltas(Json& deltas, const Json& sent) {
    if (const Json* exchange = findMember(sent, "exchange")) deltas["exchange"] = *exchange;
    addChanges(playerFields, deltas, Side::deltas, sent, 1);
    forEachMachine(deltas["slotMachines"], sent, [](const std::string&, Json& machine, const Json& changes) {
        addMachineChanges(machine, Side::deltas, changes, 1, poolOf(&machine));
        if (wasClaimed(changes)) machine["claimedBonusPool"] = true;
    });
}

void revertDeltas(Json& record, Json& deltas, const Json& sent) {
    addChanges(playerFields, record, Side::record, sent, -1);
    const Json& since = deltas["slotMachines"];
    std::size_t position = 0;
    forEachMachine(
        record["slotMachines"], sent, [&](const std::string& key, Json& machine, const Json& changes) {
            addMachineChanges(machine, Side::record, changes, -1, poolOf(machineIn(since, key, position++)));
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
    const Json* known = findMember(record, "slotMachines");
    Json table = Json::object();
    auto& rows = table.get_ref<Json::object_t&>();
    rows.reserve(machineKeys.size());
    for (const std::string& key : machineKeys) {
        const Json* machine = known ? machineIn(*known, key, rows.size()) : nullptr;
        rows.emplace_back(
            key, machine && machine->contains("bonuses") ? machineToSend(*machine) : newMachineRecord());
    }
    Json sent = {{"spinsSinceBonusWheel", memberOrNull(record, "spinsSinceBonusWheel")},
                 {"bonusReadyTime", nullptr},
                 {"slotMachines", std::move(table)}};
    for (const PlayerField& field : playerFields) {
        if (isToldByDevice(field)) sent[field.key] = memberOrNull(record, field.key);
    }
    return sent;
}

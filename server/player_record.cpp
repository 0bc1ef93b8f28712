#include "server/player_record.h"

#include <algorithm>
#include <set>

#include "data/record/player_fields.h"

namespace {

void add(Json& object, std::string_view key, double change) {
    if (change == 0 && object.contains(key)) return;
    object[std::string(key)] = jsonNumber(std::max(0.0, readDouble(object, key, 0) + change));
}

void subtract(Json& changes, const Json& taken, std::string_view key) {
    const double before = readDouble(taken, key, 0);
    if (before != 0) changes[std::string(key)] = readDouble(changes, key, 0) - before;
}

void addChanges(const std::vector<PlayerField>& fields, Json& record, const Json& changes) {
    for (const PlayerField& field : fields) {
        if (field.keeper != Keeper::serverAdds) continue;
        if (!field.first.is_object()) {
            add(record, field.key, readDouble(changes, field.deltaKey(), 0));
            continue;
        }
        const Json counts = readObject(changes, field.deltaKey(), Json::object());
        for (const auto& [id, count] : counts.items()) add(record[field.key], id, toDouble(count, id));
    }
}

void subtractTaken(const std::vector<PlayerField>& fields, Json& changes, const Json& taken) {
    for (const PlayerField& field : fields) {
        if (field.keeper != Keeper::serverAdds) continue;
        const std::string key = field.deltaKey();
        if (!field.first.is_object()) {
            subtract(changes, taken, key);
            continue;
        }
        const Json counts = readObject(taken, key, Json::object());
        for (const auto& [id, count] : counts.items()) subtract(changes[key], counts, id);
    }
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

// What either of the two has reached.
Json furthest(const Json& one, const Json& other, const Json& first) {
    const Json values = {{"one", one}, {"other", other}};
    if (first.is_boolean()) return readBool(values, "one", false) || readBool(values, "other", false);
    if (first.is_number())
        return jsonNumber(std::max(readDouble(values, "one", 0), readDouble(values, "other", 0)));
    Json texts = listOfTexts(one);
    addMissing(texts, other);
    return texts;
}

void adoptFields(const std::vector<PlayerField>& fields, Json& record, const Json& sent) {
    for (const PlayerField& field : fields) {
        const Json* value = findMember(sent, field.key);
        if (!value) continue;
        const bool isList = field.first.is_array();
        if (field.keeper == Keeper::deviceDecides && (isList || value->is_primitive()))
            record[field.key] = isList ? listOfTexts(*value) : *value;
        if (field.keeper == Keeper::deviceReaches)
            record[field.key] = furthest(record.value(field.key, field.first), *value, field.first);
    }
}

void adoptMachineRow(Json& row, const Json& sent) {
    Json pool = {{"bonuses", row["bonuses"]}, {"bonusExpireTime", row["bonusExpireTime"]}};
    adoptPool(pool, sent);
    adoptFields(machineFields, row, sent);
    row.update(pool);
}

void foldMachineRow(Json& row, const Json& changes) {
    if (readBool(changes, "claimedBonusPool", false)) {
        row["bonusPool"] = row["bonusExpireTime"] = 0;
        row["bonuses"] = Json::array();
    }
    addChanges(machineFields, row, changes);
}

}  // namespace

Json newPlayerRecord(double initialChips) {
    Json record = firstValues(playerFields);
    record["chips"] = jsonNumber(initialChips);
    record["tutorialComplete"] = true;
    return record;
}

void alignMachines(Json& record, const std::vector<std::string>& machineKeys) {
    Json rows = Json::object();
    Json& old = record["slotMachines"];
    for (const std::string& key : machineKeys) {
        const auto found = old.find(key);
        rows[key] = found == old.end() ? firstValues(machineFields) : std::move(*found);
    }
    old = std::move(rows);
}

void foldChanges(Json& record, const Json& changes) {
    addChanges(playerFields, record, changes);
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
    subtractTaken(playerFields, rest, taken);
    const Json machines = readObject(taken, "slotMachines", Json::object());
    for (auto& [key, row] : rest["slotMachines"].items()) {
        const Json* before = findMember(machines, key);
        if (!before) continue;
        const Json pool = row.value("deltaBonusPool", Json(0));
        subtractTaken(machineFields, row, *before);
        // What a pool holds is counted from its last payout.
        if (readBool(row, "claimedBonusPool", false)) row["deltaBonusPool"] = pool;
    }
    return rest;
}

void adoptDeviceState(Json& record, const Json& deviceRecord) {
    if (!readBool(deviceRecord, "tutorialComplete", false)) return;
    adoptFields(playerFields, record, deviceRecord);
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

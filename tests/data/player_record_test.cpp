// What the device's record and the server's say to each other, row by row of the table both are made from.
#include <gtest/gtest.h>

#include "data/player_records.h"
#include "data/record/player_fields.h"
#include "server/player_record.h"

namespace {

const std::vector<std::string> machines = {"Slots.SlotMachine0"};

Json changed(const Json& first) {
    if (first.is_array()) return Json::array({"x"});
    if (first.is_object()) return {{"x", 3}};
    if (first.is_string()) return "x";
    return first.is_boolean() ? Json(true) : Json(first.get<double>() + 3);
}

// An exchange: the device sends what changed, and adopts what the server makes of it.
Json afterExchange(const Json& record, const Json& deltas) {
    Json known = newPlayerRecord(0);
    alignMachines(known, machines);
    foldChanges(known, deltas);
    adoptDeviceState(known, recordToSend(record, machines));
    return adoptedRecord(known, record);
}

}  // namespace

TEST(PlayerRecord, NothingThatIsKeptIsLostInAnExchange) {
    for (const PlayerField& field : playerFields) {
        if (field.keeper == Keeper::eachMachine) continue;
        Json record = newPlayerRecord(0, machines), deltas = newPlayerDeltas(machines);
        record["tutorialComplete"] = true;
        const bool isAdded = field.keeper == Keeper::serverAdds;
        (isAdded ? deltas[field.deltaKey()] : record[field.key]) = changed(field.first);

        EXPECT_EQ(afterExchange(record, deltas)[field.key], changed(field.first)) << field.key;
        foldDeltas(record, deltas);
        EXPECT_EQ(record[field.key], changed(field.first)) << field.key << " of a guest";
    }
}

TEST(PlayerRecord, NothingOfAMachineIsLostInAnExchange) {
    for (const PlayerField& field : machineFields) {
        Json record = newPlayerRecord(0, machines), deltas = newPlayerDeltas(machines);
        record["tutorialComplete"] = true;
        const bool isAdded = field.keeper == Keeper::serverAdds;
        Json& machine = (isAdded ? deltas : record)["slotMachines"][machines[0]];
        machine[isAdded ? field.deltaKey() : field.key] = changed(field.first);
        EXPECT_EQ(afterExchange(record, deltas)["slotMachines"][machines[0]][field.key], changed(field.first))
            << field.key;
    }
}

TEST(PlayerRecord, OnlyWhatTheServerAddsUpIsACounter) {
    for (const char* name : {"spinz", "deltaSpins", "totalPurchases"})
        EXPECT_THROW(counterNamed(name, playerFields), std::invalid_argument) << name;
}

#include "data/live_ops.h"

#include <algorithm>

#include "base/number_text.h"
#include "data/game_feeds.h"
#include "data/player_clock.h"
#include "data/player_progress.h"

namespace {

// None unless the value is there and a number: one bad event must not stop the good ones.
std::optional<double> seconds(const Json& event, std::string_view key) {
    const Json* value = findMember(event, key);
    if (value && value->is_number()) return value->get<double>();
    return value && value->is_string() ? parseNumber(value->get_ref<const std::string&>()) : std::nullopt;
}

bool isActive(const Json& event, std::string_view name, double now) {
    const Json* itsName = findMember(event, "name");
    if (!itsName || !itsName->is_string() || itsName->get_ref<const std::string&>() != name) return false;
    const auto start = seconds(event, "start"), end = seconds(event, "end");
    return start && end && *start < now && now < *end;
}

bool lists(const Json& event, int machine) {
    const auto machines = LiveOps::GetMachines(event);
    return std::find(machines.begin(), machines.end(), machine) != machines.end();
}

bool unlocksByPurchase(const Json& event) {
    const Json* id = findMember(event, "_id");
    const Json* unlocks = findMember(event, "unlockMachine");
    if (!id || (*id != "PRESERVES" && *id != "PRESERVES_CUSTOM") || !unlocks) return false;
    return *unlocks == true || (unlocks->is_string() && lowered(unlocks->get<std::string>()) == "true");
}

bool isBought(int machine) { return PlayerProgress::instance().unlockPurchasedForSlotMachine(machine); }

}  // namespace

LiveOps& LiveOps::instance() {
    static LiveOps it;
    return it;
}

const Json* LiveOps::findActiveEventWithName(std::string_view name, const EventPass& eventPass) const {
    const Json* events = GameFeeds::instance().liveOpsEvents();
    if (!events) return nullptr;
    const double now = PlayerClock::instance().currentTimeStamp();
    for (const Json& event : *events) {
        if (isActive(event, name, now) && (!eventPass || eventPass(event))) return &event;
    }
    return nullptr;
}

std::vector<int> LiveOps::GetMachines(const Json& event) {
    std::vector<int> machines;
    const Json* list = findMember(event, "machines");
    if (!list || !list->is_array()) return machines;
    for (const Json& machine : *list) {
        if (!machine.is_number_integer()) return {};
        machines.push_back(machine.get<int>());
    }
    return machines;
}

const Json* LiveOps::activeXPEvent() const { return findActiveEventWithName("xp"); }
const Json* LiveOps::activeSuperSpinEvent() const { return findActiveEventWithName("super_spin"); }

// Jackpot promotions are "xp" events that name their machines.
const Json* LiveOps::activeJackpotEventForSlotMachine(int index) const {
    return findActiveEventWithName("xp", [=](const Json& event) { return lists(event, index); });
}
const Json* LiveOps::activeUnlockEventForSlotMachine(int index) const {
    return findActiveEventWithName(
        "unlock", [=](const Json& event) { return GetMachines(event).empty() || lists(event, index); });
}
const Json* LiveOps::activeParsEventForSlotMachine(int index) const {
    return findActiveEventWithName("pars", [=](const Json& event) { return lists(event, index); });
}
const Json* LiveOps::activePurchaseToUnlockEventForSlotMachine(int index) const {
    return findActiveEventWithName("sale", [=](const Json& event) {
        return unlocksByPurchase(event) && lists(event, index) && !isBought(index);
    });
}
const Json* LiveOps::activePurchaseToUnlockEvent() const {
    return findActiveEventWithName("sale", [](const Json& event) {
        const auto machines = GetMachines(event);
        return unlocksByPurchase(event) && !std::ranges::all_of(machines, isBought);
    });
}

#pragma once
// Live events: time-boxed promotions from the server. Holds no state; every question reads the current list.
// A pointer answered here is none when no such event is active, and valid until the next feed reply.
#include <functional>
#include <string_view>
#include <vector>

#include "base/json.h"

class LiveOps {
public:
    static LiveOps& instance();

    using EventPass = std::function<bool(const Json& event)>;
    const Json* findActiveEventWithName(std::string_view name, const EventPass& eventPass = {}) const;
    static std::vector<int> GetMachines(const Json& event);  // empty when the event names none

    const Json* activeXPEvent() const;
    const Json* activeSuperSpinEvent() const;
    const Json* activeJackpotEventForSlotMachine(int index) const;
    const Json* activeUnlockEventForSlotMachine(int index) const;
    const Json* activeParsEventForSlotMachine(int index) const;
    const Json* activePurchaseToUnlockEventForSlotMachine(int index) const;
    const Json* activePurchaseToUnlockEvent() const;
};

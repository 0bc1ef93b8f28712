#include <mutex>

#include "engine/parts.h"
#include "engine/pending.h"

namespace engine {

namespace {

using Calls = std::vector<std::function<void()>>;

struct Deliveries {
    std::mutex mutex;
    Calls calls;
    Calls take() {
        const std::lock_guard lock(mutex);
        return std::exchange(calls, {});
    }
};
Deliveries& deliveries() {
    static auto& it = *new Deliveries;
    return it;
}

}  // namespace

void deliver(std::function<void()> call) {
    const std::lock_guard lock(deliveries().mutex);
    deliveries().calls.push_back(std::move(call));
}

void runDeliveries() {
    for (const auto& call : deliveries().take()) runHandler("reply", call);
}

void dropDeliveries() {
    while (!deliveries().take().empty()) {
    }
}

}  // namespace engine

#pragma once
// Events with owners, and the message bus. A subscription ends with its owner. Handlers run inside the raise,
// in subscription order, over the list as it stood when the raise began; one added or removed meanwhile
// counts from the next raise on, but one whose owner is gone is skipped at once. An error in a handler ends
// that call only.
#include <algorithm>
#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

#include "engine/errors.h"
#include "engine/scope.h"

namespace engine {

using Subscription = std::uint64_t;  // 0 = none
Subscription newSubscription();
namespace detail {
void countSubscription(Weak<Scope> owner, std::weak_ptr<const void> handler);  // for livingCounts
}

template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Subscription subscribe(Owner owner, Handler handler) {
        if (handlers_.size() >= cleanAt_) clean();
        const Subscription id = newSubscription();
        handlers_.push_back(std::make_shared<Entry>(Entry{id, owner.scope(), std::move(handler)}));
        detail::countSubscription(owner.scope(), handlers_.back());
        return id;
    }
    void unsubscribe(Subscription id) {
        std::erase_if(handlers_, [&](const auto& entry) { return entry->id == id; });
    }
    void raise(Args... args) const {
        const auto now = handlers_;  // the list may change, and this event may go, while it runs
        for (const auto& entry : now) {
            if (entry->owner) runHandler("event handler", [&] { entry->handler(args...); });
        }
    }
    bool any() const {
        return std::any_of(handlers_.begin(), handlers_.end(),
                           [](const auto& entry) { return bool(entry->owner); });
    }
    void clear() { handlers_.clear(); }

private:
    struct Entry {
        Subscription id;
        Weak<Scope> owner;
        Handler handler;
    };
    void clean() {
        std::erase_if(handlers_, [](const auto& entry) { return !entry->owner; });
        cleanAt_ = std::max<std::size_t>(16, handlers_.size() * 2);
    }
    std::vector<std::shared_ptr<Entry>> handlers_;
    std::size_t cleanAt_ = 16;
};

// The bus: delivered inside `publish` to all who asked for that type of record.
template <class Record>
Event<const Record&>& bus() {
    static Event<const Record&> it;
    return it;
}
template <class Record>
void publish(const Record& record) {
    bus<Record>().raise(record);
}
template <class Record>
Subscription onMessage(Owner owner, std::function<void(const Record&)> handler) {
    return bus<Record>().subscribe(owner, std::move(handler));
}

}  // namespace engine

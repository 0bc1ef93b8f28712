#include "engine/event.h"

#include "engine/parts.h"

namespace engine {

namespace {

struct Counted {
    Weak<Scope> owner;
    std::weak_ptr<const void> handler;
    bool isLive() const { return owner && !handler.expired(); }
};
std::vector<Counted>& counted() {
    static auto& it = *new std::vector<Counted>;
    return it;
}

void forgetEnded() {
    std::erase_if(counted(), [](const Counted& one) { return !one.isLive(); });
}

}  // namespace

Subscription newSubscription() {
    static Subscription last = 0;
    return ++last;
}

void detail::countSubscription(Weak<Scope> owner, std::weak_ptr<const void> handler) {
    static std::size_t cleanAt = 64;
    if (counted().size() >= cleanAt) {
        forgetEnded();
        cleanAt = std::max<std::size_t>(64, counted().size() * 2);
    }
    counted().push_back({owner, std::move(handler)});
}

int subscriptionCount() {
    forgetEnded();
    return static_cast<int>(counted().size());
}

}  // namespace engine

#pragma once
// A lifetime that routines, subscriptions, tweens, loads and reply callbacks are tied to. Every component has
// one; machine visits, spins and dialogs own further ones. When it closes or dies, nothing calls back any
// more. Never tie a reply that credits goods to a screen's scope.
#include "engine/weak.h"

namespace engine {

class Component;

class Scope : public Object {
public:
    void close() { markGone(); }
    bool isOpen() const { return !isGone(); }
};

// Whoever subscribes, starts or waits names an owner: a component or a scope.
class Owner {
public:
    Owner(Scope& scope) : scope_(scope) {}
    Owner(Component& component);
    Weak<Scope> scope() const { return scope_; }

private:
    Weak<Scope> scope_;
};

}  // namespace engine

#pragma once
// Behaviour and looks of a node. A screen, a widget, a picture are components; the engine calls their hooks.
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "engine/node.h"
#include "engine/scope.h"

namespace engine {

class Painter;

class Component : public Object {
public:
    Node& node() const { return *node_; }
    Scope& scope() { return scope_; }
    bool isEnabled() const { return enabled_; }
    bool isActive() const { return enabled_ && !isGone() && node_->isActiveInTree(); }

protected:
    // What drawing and layouts look for; `attach` adds them to the node's, so that asking costs nothing.
    enum Role : std::uint8_t {
        plainRole = 0,
        canvasRole = 1,
        clipRole = 2,
        faderRole = 4,
        layoutRole = 8,
        widgetRole = 16
    };
    Component() = default;
    explicit Component(Role role) : role_(role) {}

    // Once, inside the call that made the component; in a template when its builder has returned and all
    // fields are set. Children before parents.
    virtual void created() {}
    virtual void enabled() {}
    virtual void disabled() {}
    // Once, in the first frame in which the component is active: after the code that made it has set its
    // fields.
    virtual void started() {}
    virtual void update(double /*seconds*/) {}
    virtual void lateUpdate(double /*seconds*/) {}
    // Once, at the end of the frame in which it was destroyed, memory still valid. Also at scene change and
    // exit.
    virtual void destroyed() {}
    // The app leaves the foreground; it returns (also once right after `started`); the window was closed.
    virtual void paused() {}
    virtual void resumed() {}
    virtual void quitting() {}
    // Looks. `draw` before the children, `drawOver` after them.
    virtual void draw(Painter&) {}
    virtual void drawOver(Painter&) {}

private:
    friend class World;
    friend struct NodeAccess;
    Node* node_ = nullptr;
    Role role_ = plainRole;
    Scope scope_;
    std::uint32_t timesHidden_ = 0;  // routines started before the last time have ended
    double shownAt_ = 0;             // by the real clock
    bool enabled_ = true, created_ = false, started_ = false;
    bool wasActive_ = false;     // what the last `enabled` or `disabled` said
    bool holdsDrawing_ = false;  // made by a template: its node is not drawn until it has started
};

inline Owner::Owner(Component& component) : scope_(component.scope()) {}

namespace detail {
void attach(Node& node,
            std::unique_ptr<Component> component);  // calls `created`, or queues it inside a template
void forEachComponent(const std::function<bool(Component&)>& visit);  // active ones, until it answers true
}  // namespace detail

template <std::derived_from<Component> T, class... Args>
T& add(Node& node, Args&&... args) {
    auto owned = std::make_unique<T>(std::forward<Args>(args)...);
    T& component = *owned;
    detail::attach(node, std::move(owned));
    return component;
}

// The component only, at the end of the frame; the node stays.
void remove(Component* component);
// Off: no `started`, no updates, no taps on it, it draws nothing; the node stays.
void setEnabled(Component& component, bool on);

// A component of that type or derived from it; destroyed ones are never found.
template <class T>
T* get(const Node& node) {
    for (const auto& component : node.components()) {
        if (component->isGone()) continue;
        if (auto* found = dynamic_cast<T*>(component.get())) return found;
    }
    return nullptr;
}
template <class T>
T* getBelow(const Node& node) {  // the node itself, then its descendants, depth first
    if (auto* found = get<T>(node)) return found;
    for (Node* child : node.children()) {
        if (auto* found = getBelow<T>(*child)) return found;
    }
    return nullptr;
}
template <class T>
T* findFirst() {  // the first active one loaded
    T* found = nullptr;
    detail::forEachComponent(
        [&](Component& component) { return (found = dynamic_cast<T*>(&component)) != nullptr; });
    return found;
}

// First component of the type wins, a later one destroys its own node. Asking never creates.
template <class T>
class Single : public Component {
public:
    static bool exists() { return instance() != nullptr; }
    static T* instance() { return current().get(); }

protected:
    void created() override {
        if (instance()) return destroy(node());
        current() = Weak<T>(static_cast<T*>(this));
    }
    bool isTheOne() const { return instance() == this; }
    static void forget() { current() = {}; }

private:
    static Weak<T>& current() {
        static Weak<T> it;
        return it;
    }
};

}  // namespace engine

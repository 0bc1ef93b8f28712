#include <cmath>

#include "engine/clock.h"
#include "engine/display_parts.h"
#include "engine/errors.h"
#include "engine/node_access.h"

namespace engine {

namespace {

constexpr float scrollsAfter = 12;  // canvas units
// The second tap of a double click is not for what the first one has opened.
constexpr double takesNoTapFor = .3;
constexpr float restsWithin = .04f;  // of the screen's height

// The nearest node upwards with a handler. None while it, or anything above, waits for its `started`: the tap
// is caught, but nobody uses a half-filled screen.
Node* handlerNode(Node* hit) {
    Node* found = nullptr;
    for (Node* node = hit; node; node = node->parent()) {
        if (!NodeAccess::isReady(*node)) return nullptr;
        if (!found && activeOn<PointerHandler>(*node)) found = node;
    }
    return found;
}

// Handlers may destroy each other, and the node.
template <class Call>
void tellAll(const Weak<Node>& node, Call call) {
    if (!node) return;
    std::vector<Weak<Component>> handlers;
    for (const auto& component : node->components()) {
        if (dynamic_cast<PointerHandler*>(component.get())) handlers.emplace_back(component.get());
    }
    for (const auto& handler : handlers) {
        if (!handler || !NodeAccess::isOn(*handler)) continue;
        runHandler("pointer", [&] { call(*dynamic_cast<PointerHandler*>(handler.get())); });
    }
}

}  // namespace

void PointerState::hover(Node* over) {
    if (over_ == over) return;
    const Weak<Node> left = std::exchange(over_, Weak<Node>(over));
    tellAll(left, [](PointerHandler& handler) { handler.pointerExit(); });
    tellAll(over_, [](PointerHandler& handler) { handler.pointerEnter(); });
}

void PointerState::follow(Vec2 screen) {
    const Vec2 way = screen - restsAt_;
    if (std::hypot(way.x, way.y) <= restsWithin * screenSize().y) return;
    restsAt_ = screen;
    restsSince_ = realTime();
}

bool PointerState::openedBelow(const Node& node) const {
    if (node.parent() && pressedIn_ == node.parent())
        return false;  // a list that a tap moves on, not a screen
    const auto* handler = dynamic_cast<const Component*>(activeOn<PointerHandler>(node));
    const double shownAt = handler ? NodeAccess::shownAt(*handler) : 0;
    return shownAt > restsSince_ && realTime() - shownAt < takesNoTapFor;
}

void PointerState::press(Vec2 screen) {
    if (isDown_) return;
    isDown_ = true;
    start_ = screen;
    follow(screen);
    held_ = handlerNode(hitTest(screen));
    hover(held_.get());
    if (held_ && openedBelow(*held_)) held_ = {};
    pressedIn_ = held_ ? held_->parent() : nullptr;
    tellAll(held_, [&](PointerHandler& handler) { handler.pointerDown({screen}); });
}

void PointerState::move(Vec2 screen) {
    follow(screen);
    if (isDown_) turnIntoScrolling(screen);
    hover(handlerNode(hitTest(screen)));
    if (isDown_) tellAll(held_, [&](PointerHandler& handler) { handler.pointerMove({screen}); });
}

// A press on something inside a scroll area that moves its way becomes the area's.
void PointerState::turnIntoScrolling(Vec2 screen) {
    if (!held_ || activeOn<ScrollArea>(*held_) || activeOn<ScrollBar>(*held_)) return;
    for (Node* node = held_->parent(); node; node = node->parent()) {
        const auto* area = activeOn<ScrollArea>(*node);
        if (!area) continue;
        const Vec2 way = (screen - start_) / canvasOf(*node).scale;
        const bool scrolls = (area->horizontal && std::abs(way.x) > scrollsAfter) ||
                             (area->vertical && std::abs(way.y) > scrollsAfter);
        if (!scrolls) continue;
        tellAll(held_, [](PointerHandler& handler) { handler.pointerCancel(); });
        held_ = node;
        tellAll(held_, [&](PointerHandler& handler) { handler.pointerDown({start_}); });
        return;
    }
}

void PointerState::release(Vec2 screen) {
    if (!std::exchange(isDown_, false)) return;
    const Weak<Node> held = std::exchange(held_, {});
    hover(handlerNode(hitTest(screen)));
    tellAll(held, [&](PointerHandler& handler) { handler.pointerUp({screen}); });
}

void PointerState::cancel() {
    const Weak<Node> held = std::exchange(held_, {});
    tellAll(held, [](PointerHandler& handler) { handler.pointerCancel(); });
}

void PointerState::cancelOn(const Node& node) {
    if (held_ == &node) cancel();
}

void PointerState::checkHeld() {
    if (held_ && !held_->isActiveInTree()) cancel();
    if (over_ && !over_->isActiveInTree()) hover(nullptr);
}

}  // namespace engine

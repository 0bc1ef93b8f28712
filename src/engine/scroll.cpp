#include <algorithm>
#include <cmath>

#include "engine/display.h"
#include "engine/widgets.h"

namespace engine {

namespace {

constexpr float wheelStep = 90, slowest = 5;  // canvas units, and a second

Vec2 clamped(Vec2 v) { return {std::clamp(v.x, 0.f, 1.f), std::clamp(v.y, 0.f, 1.f)}; }
bool isNear(float a, float b) { return std::abs(a - b) < 1e-4f; }

// A place on the screen in the node's rectangle, as fractions from the left and from the top.
Vec2 fractionAt(const Node& node, Vec2 screen) {
    const Vec2 size = node.size(), pivot = node.place().pivot;
    const Vec2 at = toScreen(node).inverse()(screen) + pivot * size;
    return {at.x / std::max(size.x, 1.f), 1 - at.y / std::max(size.y, 1.f)};
}

}  // namespace

Vec2 ScrollArea::hidden() const {
    if (!content || !content->parent()) return {};
    const Vec2 more = content->size() * content->scale() - content->parent()->size();
    return {horizontal ? std::max(0.f, more.x) : 0, vertical ? std::max(0.f, more.y) : 0};
}

// How far the content's upper left corner lies beyond the window's, left and up.
Vec2 ScrollArea::shownFrom() const {
    if (!content || !content->parent()) return {};
    const Place& place = content->place();
    const Vec2 parent = content->parent()->size(), size = content->size() * content->scale();
    const Vec2 anchor = (place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot) * parent;
    const Vec2 corner = anchor + place.anchoredPosition - place.pivot * size;
    return {-corner.x, corner.y + size.y - parent.y};
}

void ScrollArea::showFrom(Vec2 start) {
    const Vec2 room = hidden(), now = shownFrom();
    const Vec2 wanted{std::clamp(start.x, 0.f, room.x), std::clamp(start.y, 0.f, room.y)};
    const Vec2 way{horizontal ? now.x - wanted.x : 0, vertical ? wanted.y - now.y : 0};
    if (content && (way.x != 0 || way.y != 0))
        content->setAnchoredPosition(content->anchoredPosition() + way);
    noticeChange();
}

bool ScrollArea::isAtRest() const { return !dragging_ && std::hypot(velocity_.x, velocity_.y) <= slowest; }

void ScrollArea::setPosition(Vec2 position) { showFrom(clamped(position) * hidden()); }

// The content's place is the truth: the game may move it with a tween.
void ScrollArea::noticeChange() {
    const Vec2 room = hidden(), from = shownFrom();
    const Vec2 now = clamped({room.x > 0 ? from.x / room.x : 0, room.y > 0 ? from.y / room.y : 0});
    if (isNear(now.x, position_.x) && isNear(now.y, position_.y)) return;
    position_ = now;
    if (horizontalBar) horizontalBar->setValue(now.x);
    if (verticalBar) verticalBar->setValue(now.y);
    changed.raise(now);
}

void ScrollArea::pointerDown(const Pointer& pointer) {
    dragging_ = true;
    velocity_ = {};
    last_ = pointer.screen;
    sinceMove_ = 0;
}

void ScrollArea::pointerMove(const Pointer& pointer) {
    if (!dragging_) return;
    const Vec2 way = (pointer.screen - last_) / canvasOf(node()).scale;
    last_ = pointer.screen;
    const Vec2 step{-way.x, way.y};
    velocity_ = velocity_ * .6f + step * (.4f / std::max(float(sinceMove_), 1 / 120.f));
    sinceMove_ = 0;
    showFrom(shownFrom() + step);
}

void ScrollArea::pointerUp(const Pointer&) {
    dragging_ = false;
    if (sinceMove_ > .08) velocity_ = {};  // the finger rested before it let go
}

void ScrollArea::pointerCancel() {
    dragging_ = false;
    velocity_ = {};
}

void ScrollArea::wheel(float steps) {
    const float way = -steps * wheelStep;
    velocity_ = {};
    showFrom(shownFrom() + (vertical ? Vec2{0, way} : Vec2{way, 0}));
}

void ScrollArea::link(ScrollBar* bar, Weak<ScrollBar>& linked, bool isVertical) {
    if (!bar) return;
    const Vec2 shown = node().size(), all = shown + hidden();
    bar->setShownPart(isVertical ? shown.y / std::max(all.y, 1.f) : shown.x / std::max(all.x, 1.f));
    if (linked == bar) return;
    linked = *bar;
    bar->changed.subscribe(*this, [this, isVertical](float value) {
        setPosition(isVertical ? Vec2{position_.x, value} : Vec2{value, position_.y});
    });
}

void ScrollArea::update(double seconds) {
    sinceMove_ += seconds;
    link(horizontalBar.get(), linkedHorizontal_, false);
    link(verticalBar.get(), linkedVertical_, true);
    if (!dragging_ && !isAtRest()) {
        showFrom(shownFrom() + velocity_ * float(seconds));
        velocity_ = velocity_ * std::exp(-float(seconds) * 5);
        return;
    }
    // A larger window or a shorter content would leave it scrolled out of sight.
    const Vec2 beyond = shownFrom() - hidden();
    const bool isTooFar = (horizontal && beyond.x > .5f) || (vertical && beyond.y > .5f);
    isTooFar ? showFrom(shownFrom()) : noticeChange();
}

void ScrollBar::setValue(float value) {
    value = std::clamp(value, 0.f, 1.f);
    if (isNear(value, value_)) return;
    value_ = value;
    place();
    changed.raise(value);
}

void ScrollBar::setShownPart(float part) {
    part = std::clamp(part, .05f, 1.f);
    if (isNear(part, part_)) return;
    part_ = part;
    place();
}

// The handle is anchored to its share of the bar.
void ScrollBar::place() {
    if (!handle) return;
    const float start = value_ * (1 - part_), end = start + part_;
    Place at = handle->place();
    if (vertical) {
        at.anchorMin.y = 1 - end, at.anchorMax.y = 1 - start;
        at.anchoredPosition.y = at.sizeDelta.y = 0;
    } else {
        at.anchorMin.x = start, at.anchorMax.x = end;
        at.anchoredPosition.x = at.sizeDelta.x = 0;
    }
    handle->setPlace(at);
}

void ScrollBar::pointerDown(const Pointer& pointer) { pointerMove(pointer); }

void ScrollBar::pointerMove(const Pointer& pointer) {
    const Vec2 at = fractionAt(node(), pointer.screen);
    if (part_ < 1) setValue(((vertical ? at.y : at.x) - part_ / 2) / (1 - part_));
}

}  // namespace engine

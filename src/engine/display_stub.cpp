// Stands in until the display is there; goes with the change that brings it.
#include "engine/component.h"
#include "engine/display.h"
#include "engine/sprite.h"

namespace engine {

struct Display::Parts {};
Display::Display(const Setup&) : parts_(std::make_unique<Parts>()) {}
Display::~Display() = default;
Display::News Display::readInput() { return {}; }
void Display::answerBackKey() {}
void Display::draw() {}
void Display::cancelPress() {}

__attribute__((weak)) Sprite Sprite::decode(std::string_view, Look) { return {}; }

void settle(const Node&) {}
void placesChanged() {}
CanvasFrame canvasOf(const Node&) { return {nullptr, {1024, 768}, 1, false}; }

Transform Transform::operator*(const Transform& i) const {
    const Vec2 at = (*this)(Vec2{i.x0, i.y0});
    return {a * i.a + c * i.b, b * i.a + d * i.b, a * i.c + c * i.d, b * i.c + d * i.d, at.x, at.y};
}
Transform Transform::inverse() const {
    const float det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    Transform result{d / det, -b / det, -c / det, a / det, 0, 0};
    const Vec2 at = result({x0, y0});
    result.x0 = -at.x;
    result.y0 = -at.y;
    return result;
}
Transform toCanvas(const Node& node) {
    const Vec2 at = node.localPosition(), scale = node.scale();
    const Transform own{scale.x, 0, 0, scale.y, at.x, at.y};
    return node.parent() ? toCanvas(*node.parent()) * own : own;
}
Transform toScreen(const Node& node) { return toCanvas(node); }

}  // namespace engine

#pragma once
// Places of the code-built screens: from the upper left corner of the parent, y upwards, so that what lies
// below that corner has a negative y.
#include <string>

#include "core/common.h"
#include "core/screen_parts.h"

// The two coarser measures in which offsets of these screens are given.
inline float W(float n) { return Common::SCALE_WIDTH(n); }
inline float H(float n) { return Common::SCALE_HEIGHT(n); }

inline Place cornerPlace(Vec2 corner, Vec2 size = {}) { return fixed(size, corner, {0, 1}, {0, 1}); }
inline Node& cornerNode(Node* parent, std::string name, Vec2 size = {}) {
    return Node::create(std::move(name), parent, cornerPlace({}, size));
}
// With the size it has.
inline Node& putAt(Node& node, Vec2 corner) {
    node.setPlace(cornerPlace(corner, node.size()));
    return node;
}
// Centred across its parent, `below` its upper edge; or `above` its lower one.
inline Node& putBelow(Node& node, float below) {
    node.setPlace(fixed(node.size(), {0, -below}, {.5f, 1}, {.5f, 1}));
    return node;
}
inline Node& putAbove(Node& node, float above) {
    node.setPlace(fixed(node.size(), {0, above}, {.5f, 0}, {.5f, 0}));
    return node;
}

// A frame of the older screens, at its own size in the parent's upper left corner. One that is missing draws
// nothing.
Image& addFrame(Node& parent, std::string name, const std::string& frame);
// A button of such frames.
Button& addFrameButton(Node& parent, std::string name, const std::string& key, std::function<void()> clicked);

// A text that stays legible: it shrinks to fit its place, but never below 16 units.
Text& addLabel(Node& parent, std::string name, std::string text, const Place& place,
               const Lettering& how = {});

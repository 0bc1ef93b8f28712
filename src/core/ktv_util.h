#pragma once
// Places as effect files give them: measured upwards from the parent's lower left corner, in units of twice
// the size.
#include <string_view>

#include "engine/names.h"
#include "engine/node.h"

enum KVT_ReferencePoint {
    KVT_TOP_LEFT,
    KVT_TOP_CENTER,
    KVT_TOP_RIGHT,
    KVT_CENTER_RIGHT,
    KVT_BOTTOM_RIGHT,
    KVT_BOTTOM_CENTER,
    KVT_BOTTOM_LEFT,
    KVT_CENTER_LEFT,
    KVT_CENTER
};

struct KTV_Util {
    inline static float KVT_ScaleFactor = .5f;
    static void KVT_SetScaleFactor(float scaleFactor) { KVT_ScaleFactor = scaleFactor; }
    static Vec2 KVT_ScaledPoint(float x, float y) { return Vec2{x, y} * KVT_ScaleFactor; }
    static Vec2 KVT_ScaledSize(float width, float height) { return KVT_ScaledPoint(width, height); }
    static float KVT_ScaledCoord(float coord) { return coord * KVT_ScaleFactor; }
    static Vec2 Vector2MakeWithStringRepresentation(std::string_view text);  // "12.5,-4"; else an error

    // A point of the node's rectangle; its place counts as the lower left corner.
    static Vec2 getRelativePosition(KVT_ReferencePoint point, const Node& node);
    static Vec2 getRelativePositionOtherNode(KVT_ReferencePoint point, const Node& node);  // less that place
    static void setPositionRespectAnchor(Vec2 relativePosition, KVT_ReferencePoint point, const Node& parent,
                                         Node& node);
    static void addChildRespectAnchor(Node& child, Node& parent, Vec2 relativePosition,
                                      KVT_ReferencePoint point);
    static void addChildRespectAnchor(Node& child, Node& parent, KVT_ReferencePoint point) {
        addChildRespectAnchor(child, parent, {}, point);
    }
};

#pragma once
// Private to the engine: where in the tree the painter stands.
#include "engine/compositor.h"

namespace engine {

struct PaintState {
    Compositor& compositor;
    float canvasScale = 1;
    // From the node's lower left corner to the screen, lines counted from the top.
    Transform toScreen;
    Vec2 size;
    Colour tint;    // of all that is drawn at and below the node
    PixelBox clip;  // what the clips above leave
    std::shared_ptr<const Shape> cutBy;
    bool maskable = true;

    void add(Quad quad) const {
        quad.visible = quad.visible.cut(limits());
        if (maskable) quad.cutBy = cutBy;
        compositor.add(std::move(quad));
    }
    PixelBox limits() const { return maskable ? clip : compositor.screen(); }
};

bool isUpright(const Transform& toScreen);
// From the upper left corner of a place, downwards, `units` to a canvas unit, to the screen.
Transform fromTop(const Transform& toScreen, const Box& where, Vec2 units);
// The smallest box of whole pixels around a place.
PixelBox pixelsAround(const Transform& toScreen, const Box& where);

}  // namespace engine

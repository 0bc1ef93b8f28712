#pragma once
// What a component draws with. Places are in the node's own rectangle: its lower left corner is 0, 0.
#include <memory>

#include "engine/geometry.h"
#include "engine/sprite.h"

namespace engine {

struct Bitmap;
struct LastScale;
struct PaintState;

class Painter {
public:
    explicit Painter(PaintState& state) : state_(state) {}

    Vec2 size() const;
    void box(const Box& where, const Colour& colour);
    void picture(const Sprite& sprite, const Box& where, const Colour& colour = {});
    void line(Vec2 from, Vec2 to, float thickness, const Colour& colour);

    void shift(Vec2 by);  // what follows

    // Clips above the node cut what follows; on at the start of each `draw`.
    void setMaskable(bool on);
    bool isVisible(const Box& where) const;  // not cut away whole

    // For the engine's own graphics: pixels to a canvas unit in which to prepare a bitmap of that size. The
    // graphic keeps `last`. While the scale changes from frame to frame this answers a step near it, so that
    // a growing dialog isn't prepared anew in each frame; as soon as the scale rests, the exact one. A bitmap
    // much larger than the screen is never asked for.
    Vec2 scaleFor(Vec2 size, LastScale& last) const;
    bool isExact(Vec2 scale) const;  // not a step near the real one
    bool isTurned() const;
    // A bitmap that fills the place; `shown` of it, from the left.
    void bitmap(std::shared_ptr<const Bitmap> bitmap, const Box& where, const Colour& colour,
                float shown = 1);

private:
    PaintState& state_;
};

}  // namespace engine

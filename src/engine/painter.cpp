#include "engine/painter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/bitmap.h"
#include "engine/graphics.h"
#include "engine/paint_state.h"

namespace engine {

namespace {

bool isNear(Vec2 a, Vec2 b) {
    return std::abs(a.x - b.x) <= 1e-4f * std::abs(b.x) && std::abs(a.y - b.y) <= 1e-4f * std::abs(b.y);
}

PixelBox grown(PixelBox box) { return {box.left - 1, box.top - 1, box.right + 1, box.bottom + 1}; }

int pixel(float value) { return int(std::lround(std::clamp(value, -1e6f, 1e6f))); }

// With edges that cover pixels in part: turned boxes, and lines thinner than a pixel.
void softBox(PaintState& state, const Box& where, const Colour& colour) {
    const Vec2 units = lengthsOf(state.toScreen);
    if (units.x <= 0 || units.y <= 0) return;
    Quad quad{.kind = Quad::Kind::warp, .tint = Tint::of(colour * state.tint)};
    quad.size = where.size * units;
    quad.toSource = fromTop(state.toScreen, where, units).inverse();
    quad.visible = grown(pixelsAround(state.toScreen, where));
    state.add(std::move(quad));
}

}  // namespace

bool isUpright(const Transform& t) {
    return std::abs(t.b) < 1e-4f && std::abs(t.c) < 1e-4f && t.a > 0 && t.d < 0;
}

Vec2 lengthsOf(const Transform& t) { return {std::hypot(t.a, t.b), std::hypot(t.c, t.d)}; }

Transform fromTop(const Transform& toScreen, const Box& where, Vec2 units) {
    const Vec2 corner = toScreen({where.corner.x, where.corner.y + where.size.y});
    return {toScreen.a / units.x,
            toScreen.b / units.x,
            -toScreen.c / units.y,
            -toScreen.d / units.y,
            corner.x,
            corner.y};
}

PixelBox pixelsAround(const Transform& toScreen, const Box& where) {
    const Vec2 far = where.corner + where.size;
    Vec2 low{1e6f, 1e6f}, high{-1e6f, -1e6f};
    for (const Vec2 corner : {where.corner, far, Vec2{where.corner.x, far.y}, Vec2{far.x, where.corner.y}}) {
        const Vec2 p = toScreen(corner);
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {pixel(low.x), pixel(low.y), pixel(high.x), pixel(high.y)};
}

Vec2 Painter::size() const { return state_.size; }

void Painter::shift(Vec2 by) { state_.toScreen = state_.toScreen * Transform{1, 0, 0, 1, by.x, by.y}; }

void Painter::setMaskable(bool on) { state_.maskable = on; }

bool Painter::isVisible(const Box& where) const {
    return !grown(pixelsAround(state_.toScreen, where)).cut(state_.limits()).isEmpty();
}

void Painter::box(const Box& where, const Colour& colour) {
    if (!isUpright(state_.toScreen)) return softBox(state_, where, colour);
    Quad quad{.kind = Quad::Kind::fill, .tint = Tint::of(colour * state_.tint)};
    quad.visible = pixelsAround(state_.toScreen, where);
    state_.add(std::move(quad));
}

void Painter::picture(const Sprite& sprite, const Box& where, const Colour& colour) {
    if (!sprite || !isVisible(where)) return;
    const Vec2 scale = lengthsOf(state_.toScreen), size = where.size * scale;
    if (size.x < .5f || size.y < .5f) return;
    bitmap(scaledTo(sprite, pixelsFor(size.x), pixelsFor(size.y), scale), where, colour);
}

void Painter::line(Vec2 from, Vec2 to, float thickness, const Colour& colour) {
    const Vec2 way = to - from;
    const float length = std::hypot(way.x, way.y);
    if (length <= 0 || thickness <= 0) return;
    const Vec2 along = way / length;
    const Transform before = state_.toScreen;
    state_.toScreen = before * Transform{along.x, along.y, -along.y, along.x, from.x, from.y};
    softBox(state_, {{0, -thickness / 2}, {length, thickness}}, colour);
    state_.toScreen = before;
}

Vec2 Painter::scaleFor(Vec2 size, LastScale& last) const {
    const Vec2 wanted = lengthsOf(state_.toScreen);
    const auto step = [this](float scale) {
        const float times = std::max(scale / state_.canvasScale, 1.f / 16);
        return state_.canvasScale * std::exp2(std::round(std::log2(times)));
    };
    constexpr int still = 3;  // frames: what pulses seems to rest where it turns
    const bool isFirst = last.scale == Vec2{};
    last.framesLeft = isFirst ? 0 : isNear(wanted, last.scale) ? std::max(0, last.framesLeft - 1) : still;
    last.scale = wanted;
    const bool rests = last.framesLeft == 0;
    const Vec2 scale = rests ? wanted : Vec2{step(wanted.x), step(wanted.y)};
    const float screen = 1.5f * float(std::max(state_.compositor.width(), state_.compositor.height()));
    const float largest = std::max(size.x * scale.x, size.y * scale.y);
    return largest > screen ? scale * (screen / largest) : scale;
}

bool Painter::isExact(Vec2 scale) const { return isNear(scale, lengthsOf(state_.toScreen)); }
bool Painter::isTurned() const { return !isUpright(state_.toScreen); }

void Painter::bitmap(std::shared_ptr<const Bitmap> bitmap, const Box& where, const Colour& colour,
                     float shown) {
    const Vec2 pixels{float(bitmap->width), float(bitmap->height)};
    const Vec2 size = where.size * lengthsOf(state_.toScreen);
    Quad quad{.tint = Tint::of(colour * state_.tint)};
    const Transform toScreen =
        fromTop(state_.toScreen, where, pixels * Vec2{1 / where.size.x, 1 / where.size.y});
    if (isUpright(state_.toScreen) && std::abs(size.x - pixels.x) <= 1 && std::abs(size.y - pixels.y) <= 1) {
        quad.kind = Quad::Kind::copy;
        quad.x = pixel(toScreen.x0);
        quad.y = pixel(toScreen.y0);
        const int width = pixel(pixels.x * shown);
        quad.visible = PixelBox{quad.x, quad.y, quad.x + width, quad.y + bitmap->height};
    } else {
        quad.kind = Quad::Kind::warp;
        quad.size = {pixels.x * shown, pixels.y};
        quad.toSource = toScreen.inverse();
        const Box part{where.corner, {where.size.x * shown, where.size.y}};
        quad.visible = grown(pixelsAround(state_.toScreen, part));
    }
    quad.bitmap = std::move(bitmap);
    state_.add(std::move(quad));
}

}  // namespace engine

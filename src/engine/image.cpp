#include <algorithm>
#include <cmath>

#include "engine/bitmap.h"
#include "engine/graphics.h"
#include "engine/painter.h"

namespace engine {

void Image::setSprite(Sprite sprite) {
    sprite_ = std::move(sprite);
    plain_ = false;
}

void Image::clearSprite() {
    sprite_ = {};
    plain_ = true;
}

void Image::setNativeSize() {
    if (sprite_) node().setSize(sprite_.size());
}

Box Image::boxIn(Vec2 size) const {
    const Vec2 native = sprite_.size();
    if (!keepsAspect || native.x <= 0 || native.y <= 0) return {{}, size};
    const Vec2 shown = native * std::min(size.x / native.x, size.y / native.y);
    return {(size - shown) / 2, shown};
}

void Image::draw(Painter& painter) {
    const float part = std::clamp(fill, 0.f, 1.f);
    const Colour tint = colour.withAlpha(std::clamp(colour.alpha, 0.f, 1.f) * renderAlpha);
    if (part <= 0 || tint.alpha <= 0 || (!plain_ && !sprite_)) return;
    painter.setMaskable(maskable);
    if (plain_) return painter.box({{}, {painter.size().x * part, painter.size().y}}, tint);

    const Box where = boxIn(painter.size());
    if (where.size.x <= 0 || where.size.y <= 0 || !painter.isVisible(where)) return;
    const Vec2 scale = painter.scaleFor(where.size, lastScale_);
    int width = pixelsFor(where.size.x * scale.x), height = pixelsFor(where.size.y * scale.y);
    // While it turns, grows or is far larger than the screen it gains nothing from more pixels than the
    // picture has, unless these are so few that its edges would become soft. Nor does a soft light that is
    // drawn in many times its size.
    const Vec2 own = sprite_.pixelSize();
    const bool isLight = float(width) * float(height) > 6 * own.x * own.y;
    if (!sprite_.look().borders.any() && (isLight || painter.isTurned() || !painter.isExact(scale))) {
        constexpr int few = 256;
        width = std::min(width, std::max({int(own.x), width / 4, few}));
        height = std::min(height, std::max({int(own.y), height / 4, few}));
    }
    if (width > 0 && height > 0) painter.bitmap(scaledTo(sprite_, width, height, scale), where, tint, part);
}

void Polyline::draw(Painter& painter) {
    painter.setMaskable(false);
    const Colour tint = colour.withAlpha(colour.alpha * renderAlpha);
    const Vec2 corner{0, painter.size().y};
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vec2 way = points[i] - points[i - 1];
        const float length = std::hypot(way.x, way.y);
        if (length <= 0) continue;
        const Vec2 reach = way * (thickness / 2 / length);
        painter.line(corner + points[i - 1] - reach, corner + points[i] + reach, thickness, tint);
    }
}

}  // namespace engine

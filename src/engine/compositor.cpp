#include "engine/compositor.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/blend.h"
#include "engine/parallel.h"

namespace engine {

namespace {

constexpr int tileWidth = 128, tileHeight = 32;  // wide, as memory is quickest in long rows

std::uint64_t mixed(std::uint64_t hash, std::uint64_t value) {
    hash = (hash ^ value) * 0x9e3779b97f4a7c15;
    return hash ^ hash >> 32;
}
template <class T>
std::uint64_t bitsOf(const T& value) {
    static_assert(sizeof value <= 8);
    std::uint64_t bits = 0;
    std::memcpy(&bits, &value, sizeof value);
    return bits;
}

std::uint64_t mixed(std::uint64_t hash, const Transform& t, Vec2 size) {
    for (const Vec2 part : {Vec2{t.a, t.b}, Vec2{t.c, t.d}, Vec2{t.x0, t.y0}, size})
        hash = mixed(hash, bitsOf(part));
    return hash;
}

std::uint64_t lookOf(const Quad& quad) {
    std::uint64_t hash =
        mixed(quad.bitmap ? quad.bitmap->id : 0, std::uint64_t(quad.kind) << 32 | bitsOf(quad.tint));
    hash = mixed(hash, bitsOf(Vec2{float(quad.visible.left), float(quad.visible.top)}));
    hash = mixed(hash, bitsOf(Vec2{float(quad.visible.right), float(quad.visible.bottom)}));
    for (const Shape* shape = quad.cutBy.get(); shape; shape = shape->next.get()) {
        hash = mixed(mixed(hash, shape->bitmap ? shape->bitmap->id : 0), shape->toSource, shape->size);
    }
    if (quad.kind == Quad::Kind::warp) return mixed(hash, quad.toSource, quad.size);
    return mixed(hash, bitsOf(Vec2{float(quad.x), float(quad.y)}));
}

bool contains(const PixelBox& outer, const PixelBox& inner) { return outer.cut(inner) == inner; }

bool hides(const Quad& quad, const PixelBox& box) {
    if (!contains(quad.visible, box) || quad.tint.alpha != 255 || quad.cutBy) return false;
    if (quad.kind == Quad::Kind::fill) return true;
    return quad.kind == Quad::Kind::copy &&
           quad.bitmap->isSolid(box.left - quad.x, box.top - quad.y, box.right - quad.x, box.bottom - quad.y);
}

int nextBlock(int at) { return (at / Bitmap::blockSize + 1) * Bitmap::blockSize; }

// Where the run of equal blocks ends that holds this pixel.
int endOfRun(const Bitmap& bitmap, int x, int y, int last) {
    const auto state = bitmap.blockAt(x, y);
    do x = nextBlock(x);
    while (x < last && bitmap.blockAt(x, y) == state);
    return std::min(x, last);
}

void copyRun(Pixel* to, int pitch, const Bitmap& bitmap, const PixelBox& run, Tint tint) {
    const auto state = bitmap.blockAt(run.left, run.top);
    if (state == Bitmap::clear) return;
    const bool isPlain = state == Bitmap::solid && tint.isNone();
    for (int y = run.top; y < run.bottom; ++y, to += pitch) {
        const Pixel* from = bitmap.row(y) + run.left;
        isPlain ? void(std::copy_n(from, run.width(), to)) : blendRow(to, from, run.width(), tint);
    }
}

// Runs of equal blocks: clear ones are skipped, solid ones copied, the others blended.
void copyPart(Pixel* to, int pitch, const Bitmap& bitmap, const PixelBox& part, Tint tint) {
    PixelBox run;
    for (run.top = part.top; run.top < part.bottom; run.top = run.bottom) {
        run.bottom = std::min(nextBlock(run.top), part.bottom);
        for (run.left = part.left; run.left < part.right; run.left = run.right) {
            run.right = endOfRun(bitmap, run.left, run.top, part.right);
            copyRun(to + (run.left - part.left), pitch, bitmap, run, tint);
        }
        to += std::ptrdiff_t(run.bottom - run.top) * pitch;
    }
}

// `to` is where the box's upper left pixel goes.
void drawPart(Pixel* to, int pitch, const Quad& quad, const PixelBox& box) {
    if (quad.kind == Quad::Kind::copy)
        return copyPart(to, pitch, *quad.bitmap, box.moved(-quad.x, -quad.y), quad.tint);
    for (int y = box.top; y < box.bottom; ++y, to += pitch) {
        quad.kind == Quad::Kind::fill ? fillRow(to, box.width(), quad.tint)
                                      : warpRow(to - box.left, y, box.left, box.right, quad);
    }
}

void drawQuad(Pixel* to, int pitch, const Quad& quad, const PixelBox& box) {
    if (!quad.cutBy) return drawPart(to, pitch, quad, box);
    for (int y = box.top; y < box.bottom; ++y, to += pitch) {
        Pixel made[tileWidth] = {};
        drawPart(made, tileWidth, quad, {box.left, y, box.right, y + 1});
        for (const Shape* shape = quad.cutBy.get(); shape; shape = shape->next.get()) {
            cutRow(made, y, box.left, box.right, *shape);
        }
        blendRow(to, made, box.width(), {});
    }
}

std::uint8_t byteOf(float value) { return std::uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); }

}  // namespace

Tint Tint::of(const Colour& colour) {
    const float alpha = std::clamp(colour.alpha, 0.f, 1.f);
    const auto part = [alpha](float value) { return byteOf(std::clamp(value, 0.f, 1.f) * alpha); };
    return {part(colour.blue), part(colour.green), part(colour.red), byteOf(alpha)};
}

void Compositor::resize(int width, int height) {
    if (width == width_ && height == height_) return;
    width_ = width;
    height_ = height;
    across_ = (width + tileWidth - 1) / tileWidth;
    pixels_.assign(std::size_t(width) * height, 0);
    kept_ = pixels_;
    tiles_.assign(std::size_t(across_) * ((height + tileHeight - 1) / tileHeight), {});
}

PixelBox Compositor::boxOf(int tile) const {
    const int left = tile % across_ * tileWidth, top = tile / across_ * tileHeight;
    return PixelBox{left, top, left + tileWidth, top + tileHeight}.cut(screen());
}

void Compositor::begin(Pixel background) {
    background_ = background | 0xff000000;
    quads_.clear();
    for (Tile& tile : tiles_) {
        tile.quads.clear();
        tile.looks.assign(1, mixed(1, background_));
    }
}

void Compositor::add(Quad quad) {
    quad.visible = quad.visible.cut(screen());
    if (quad.visible.isEmpty() || quad.tint == Tint{0, 0, 0, 0}) return;
    const auto number = std::uint32_t(quads_.size());
    const std::uint64_t look = lookOf(quad);
    for (int y = quad.visible.top / tileHeight; y * tileHeight < quad.visible.bottom; ++y) {
        for (int x = quad.visible.left / tileWidth; x * tileWidth < quad.visible.right; ++x) {
            Tile& tile = tiles_[std::size_t(y) * across_ + x];
            tile.quads.push_back(number);
            tile.looks.push_back(mixed(tile.looks.back(), look));
        }
    }
    quads_.push_back(std::move(quad));
}

bool Compositor::Tile::isKept(std::size_t atLeast) const {
    return keptQuads > atLeast && keptQuads < looks.size() && looks[keptQuads] == keptLook;
}

std::size_t Compositor::Tile::restingQuads() const {
    const auto [now, before] = std::mismatch(looks.begin(), looks.end(), lastLooks.begin(), lastLooks.end());
    return now == looks.begin() ? 0 : std::size_t(now - looks.begin()) - 1;
}

void Compositor::clear(const PixelBox& box) {
    for (int y = box.top; y < box.bottom; ++y) {
        Pixel* row = pixels_.data() + std::size_t(y) * width_;
        std::fill(row + box.left, row + box.right, background_);
    }
}

void Compositor::copy(std::vector<Pixel>& to, const std::vector<Pixel>& from, const PixelBox& box) const {
    for (int y = box.top; y < box.bottom; ++y) {
        const std::size_t at = std::size_t(y) * width_ + box.left;
        std::memcpy(&to[at], &from[at], std::size_t(box.width()) * sizeof(Pixel));
    }
}

void Compositor::drawQuads(const Tile& tile, const PixelBox& box, std::size_t first, std::size_t end) {
    for (; first < end; ++first) {
        const Quad& quad = quads_[tile.quads[first]];
        const PixelBox part = quad.visible.cut(box);
        drawQuad(pixels_.data() + std::size_t(part.top) * width_ + part.left, width_, quad, part);
    }
}

double Compositor::prepareTile(int number) {
    Tile& tile = tiles_[number];
    const PixelBox box = boxOf(number);
    double work = 0;
    for (tile.hiding = tile.quads.size(); tile.hiding > 0; --tile.hiding) {
        const Quad& quad = quads_[tile.quads[tile.hiding - 1]];
        const PixelBox part = quad.visible.cut(box);
        const int effort = quad.kind == Quad::Kind::warp || quad.cutBy ? 8 : 1;
        work += effort * part.width() * part.height();
        if (hides(quad, box)) break;
    }
    return work;
}

void Compositor::drawTile(int number) {
    Tile& tile = tiles_[number];
    const PixelBox box = boxOf(number);
    const std::size_t resting = tile.restingQuads();
    std::size_t first = tile.hiding;
    if (tile.isKept(first)) {
        copy(pixels_, kept_, box);
        first = tile.keptQuads;
    } else {
        first > 0 ? void(--first) : clear(box);
    }
    // Less than two are drawn as quickly as they are copied.
    if (resting >= first + 2) {
        drawQuads(tile, box, first, resting);
        copy(kept_, pixels_, box);
        tile.keptQuads = first = resting;
        tile.keptLook = tile.looks[resting];
    }
    drawQuads(tile, box, first, tile.quads.size());
    std::swap(tile.looks, tile.lastLooks);
}

const std::vector<PixelBox>& Compositor::finish() {
    changed_.clear();
    changedBoxes_.clear();
    double work = 0;
    for (std::size_t i = 0; i < tiles_.size(); ++i) {
        const Looks &looks = tiles_[i].looks, &last = tiles_[i].lastLooks;
        if (!last.empty() && looks.back() == last.back()) continue;
        changed_.push_back(int(i));
        changedBoxes_.push_back(boxOf(int(i)));
        work += prepareTile(int(i));
    }
    inParallel(int(changed_.size()), work, [this](int i) { drawTile(changed_[i]); });
    return changedBoxes_;
}

}  // namespace engine

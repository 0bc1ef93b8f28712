#pragma once
// Private to the engine: pixels as the compositor wants them.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/sprite.h"

namespace engine {

using Pixel = std::uint32_t;  // 0xAARRGGBB, colours multiplied with alpha

inline Pixel multiplied(unsigned red, unsigned green, unsigned blue, unsigned alpha) {
    const auto part = [alpha](unsigned value) { return (value * alpha + 127) / 255; };
    return alpha << 24 | part(red) << 16 | part(green) << 8 | part(blue);
}

// Rows from the top. Never changed once it is drawn: the compositor knows it by its id.
struct Bitmap {
    Bitmap(int width, int height);
    ~Bitmap();
    Bitmap(const Bitmap&) = delete;
    Bitmap& operator=(const Bitmap&) = delete;
    const int width, height;
    const std::uint64_t id;
    std::vector<Pixel> pixels;

    // What the squares of `blockSize` pixels hold, so that drawing copies or skips most of a picture instead
    // of blending it. Empty: not known, everything is mixed.
    enum Block : std::uint8_t { mixed, clear, solid };
    static constexpr int blockSize = 16;
    std::vector<std::uint8_t> blocks;
    void classify();
    bool isSolid(int left, int top, int right, int bottom) const;
    int blocksAcross() const { return (width + blockSize - 1) / blockSize; }
    Block blockAt(int x, int y) const {
        return blocks.empty() ? mixed
                              : Block(blocks[std::size_t(y / blockSize) * blocksAcross() + x / blockSize]);
    }

    std::size_t bytes() const { return pixels.size() * sizeof(Pixel); }
    static std::size_t totalBytes();    // of all there are
    static std::uint64_t freedBytes();  // of all there ever were

    Pixel* row(int y) { return pixels.data() + std::size_t(y) * width; }
    const Pixel* row(int y) const { return pixels.data() + std::size_t(y) * width; }
};

struct PixelBox {
    int left = 0, top = 0, right = 0, bottom = 0;
    int width() const { return right - left; }
    int height() const { return bottom - top; }
    bool isEmpty() const { return right <= left || bottom <= top; }
    PixelBox cut(const PixelBox& o) const {
        return {std::max(left, o.left), std::max(top, o.top), std::min(right, o.right),
                std::min(bottom, o.bottom)};
    }
    PixelBox joined(const PixelBox& o) const {
        return {std::min(left, o.left), std::min(top, o.top), std::max(right, o.right),
                std::max(bottom, o.bottom)};
    }
    PixelBox moved(int x, int y) const { return {left + x, top + y, right + x, bottom + y}; }
    bool operator==(const PixelBox&) const = default;
};

// The part `from` of a bitmap in a new size: averages when it shrinks, blends neighbours when it grows.
void scaleInto(Bitmap& target, const PixelBox& to, const Bitmap& source, const PixelBox& from);

// As many pixels as a picture of that length touches: neighbours that round theirs leave lines between them.
int pixelsFor(float length);

// The sprite in a size in pixels; its borders keep theirs, at `scale` pixels to a canvas unit.
std::shared_ptr<const Bitmap> scaledTo(const Sprite& sprite, int width, int height, Vec2 scale);
PixelBox regionFromTop(const Sprite& sprite);
// All that a sprite shows, in its own pixels: its margins too, and nothing lying on its side.
std::shared_ptr<const Bitmap> uprightBitmap(const Sprite& sprite);

}  // namespace engine

#pragma once
// Private to the engine: puts a frame together from rectangles, on the processor alone. It keeps the last
// frame and knows, for each tile of the screen, what lies on it: only tiles whose list changed are drawn
// again, from the topmost rectangle on that hides all below it, on several threads. Where the lower
// rectangles rest while upper ones move, it keeps the lower ones put together.
#include <array>
#include <memory>
#include <vector>

#include "engine/bitmap.h"
#include "engine/display.h"

namespace engine {

struct Tint {  // 0..255, colours multiplied with alpha
    std::uint8_t blue = 255, green = 255, red = 255, alpha = 255;
    bool operator==(const Tint&) const = default;
    bool isNone() const { return *this == Tint{}; }
    static Tint of(const Colour& colour);
    Pixel pixel() const { return Pixel(alpha) << 24 | red << 16 | green << 8 | blue; }
};

// A shape that cuts what is drawn below a node: that of a bitmap, or a turned box of `size`.
struct Shape {
    std::shared_ptr<const Bitmap> bitmap;
    Transform toSource;  // from the screen
    Vec2 size;
    std::shared_ptr<const Shape> next;  // cuts as well
};

// One rectangle of a frame. Lines on the screen count from the top here.
struct Quad {
    enum class Kind : std::uint8_t {
        fill,  // `visible` in the colour `tint`
        copy,  // the bitmap, its upper left pixel at x, y
        warp   // the bitmap turned or scaled; without a bitmap a box of `size` in the colour `tint`
    } kind = Kind::fill;
    PixelBox visible;
    Tint tint;
    int x = 0, y = 0;
    Transform toSource;  // warp: from the screen to the bitmap's pixels or to the box
    Vec2 size;
    std::shared_ptr<const Bitmap> bitmap;
    std::shared_ptr<const Shape> cutBy;
};

class Compositor {
public:
    void resize(int width, int height);
    int width() const { return width_; }
    int height() const { return height_; }
    PixelBox screen() const { return {0, 0, width_, height_}; }

    void begin(Pixel background);
    void add(Quad quad);
    // Draws what changed and answers the rectangles that did.
    const std::vector<PixelBox>& finish();
    const Pixel* pixels() const { return pixels_.data(); }
    const std::vector<Quad>& quads() const { return quads_; }  // of the frame drawn last

private:
    using Looks = std::vector<std::uint64_t>;
    struct Tile {
        std::vector<std::uint32_t> quads;
        std::size_t hiding = 0;     // up to the topmost that hides all below it
        Looks looks, lastLooks;     // of the background, with the first quad, with the first two ...
        std::size_t keptQuads = 0;  // that `kept_` holds here, put together
        std::uint64_t keptLook = 0;
        bool isKept(std::size_t atLeast) const;
        std::size_t restingQuads() const;  // the same as in the last frame, from the lowest on
    };
    PixelBox boxOf(int tile) const;
    double prepareTile(int tile);  // answers how many pixels there are to draw
    void drawTile(int tile);
    void drawQuads(const Tile& tile, const PixelBox& box, std::size_t first, std::size_t end);
    void clear(const PixelBox& box);
    void copy(std::vector<Pixel>& to, const std::vector<Pixel>& from, const PixelBox& box) const;

    int width_ = 0, height_ = 0, across_ = 0;
    Pixel background_ = 0;
    std::vector<Pixel> pixels_, kept_;
    std::vector<Quad> quads_;
    std::vector<Tile> tiles_;
    std::vector<int> changed_;
    std::vector<PixelBox> changedBoxes_;
};

}  // namespace engine

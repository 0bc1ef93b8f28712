#include <algorithm>
#include <cmath>

#include "engine/compositor.h"
#include "engine/text_layout.h"

namespace engine {

namespace {

// How much of each pixel some layer of a text covers.
struct Plane {
    int width, height;
    std::vector<std::uint8_t> values;
    Plane(int width, int height) : width(width), height(height), values(std::size_t(width) * height) {}

    void add(const GlyphMask& mask, int penX, int penY) {
        const int left = penX + mask.left, top = penY - mask.top;
        const int first = std::max(0, -left), last = std::min(mask.width, width - left);
        for (int y = std::max(0, -top); y < std::min(mask.height, height - top); ++y) {
            const std::uint8_t* from = mask.coverage.data() + std::size_t(y) * mask.width;
            std::uint8_t* to = values.data() + std::size_t(top + y) * width + left;
            for (int x = first; x < last; ++x) to[x] = std::max(to[x], from[x]);
        }
    }
    unsigned at(int x, int y) const {
        return x < 0 || y < 0 || x >= width || y >= height ? 0 : values[std::size_t(y) * width + x];
    }
};

Pixel part(Pixel pixel, unsigned coverage) {
    if (coverage == 255) return pixel;
    const unsigned f = coverage + (coverage >> 7);  // 0..256
    const Pixel low = (pixel & 0x00ff00ff) * f >> 8 & 0x00ff00ff;
    return low | ((pixel >> 8 & 0x00ff00ff) * f & 0xff00ff00);
}
Pixel over(Pixel source, Pixel target) { return source + part(target, 255 - (source >> 24)); }
Pixel pixelOf(const Colour& colour) { return Tint::of(colour).pixel(); }

class TextDrawing {
public:
    TextDrawing(const TextLayout& layout, const TextStyle& style, Vec2 scale)
        : layout_(layout),
          look_(*style.look),
          bold_(style.bold),
          size_(layout.size * scale.y),
          scale_(scale) {
        const float reach = look_.outlineWidth * size_;
        shadowX_ = int(std::lround(look_.shadowOffset.x * size_));
        shadowY_ = int(std::lround(-look_.shadowOffset.y * size_));
        const int slant = int(size_ * .3f);  // letters may reach beyond their places
        marginX_ = int(std::ceil(reach)) + std::abs(shadowX_) + slant + 2;
        marginY_ = int(std::ceil(reach)) + std::abs(shadowY_) + slant + 2;
    }

    TextPicture make(float across, const Colour& colour) {
        const int width = int(std::ceil(layout_.extent.x * scale_.x)) + 2 * marginX_;
        const int height = int(std::ceil(layout_.extent.y * scale_.y)) + 2 * marginY_;
        Plane letters(width, height), edges(width, height);
        for (std::size_t i = 0; i < layout_.lines.size(); ++i) addLine(int(i), across, letters, edges);
        auto bitmap = std::make_shared<Bitmap>(width, height);
        const Plane& under = look_.outlineWidth > 0 ? edges : letters;
        for (int y = 0; y < height; ++y) colourRow(*bitmap, y, letters, under, colour);
        return {bitmap, {-float(marginX_), -float(marginY_)}};
    }

private:
    float lineHeight() const { return size_ * look_.face->lineHeight; }
    int baseline(int line) const {  // the capitals stand in the middle of the line
        const float middle = (float(line) + .5f) * lineHeight();
        return marginY_ + int(std::lround(middle + size_ * look_.face->capitalHeight / 2));
    }

    void addLine(int number, float across, Plane& letters, Plane& edges) const {
        const TextLine& line = layout_.lines[number];
        const float start = (layout_.extent.x - line.width) * across;
        for (std::size_t i = 0; i < line.letters.size(); ++i) {
            if (line.letters[i] == U' ') continue;
            const float pen = (start + line.places[i]) * scale_.x;
            const bool small = size_ < 32;  // where half a pixel shows
            const int quarters = small ? int(std::lround(pen * 4)) : int(std::lround(pen)) * 4;
            Typeface& face = look_.faceFor(line.letters[i]);
            const int x = marginX_ + quarters / 4, y = baseline(number);
            letters.add(face.mask(line.letters[i], {size_, 0, bold_, quarters % 4}), x, y);
            if (look_.outlineWidth <= 0) continue;
            edges.add(face.mask(line.letters[i], {size_, look_.outlineWidth * size_, bold_, quarters % 4}), x,
                      y);
        }
    }

    Pixel fillAt(int y, const Colour& colour) const {
        const int line =
            std::clamp(int(float(y - marginY_) / lineHeight()), 0, int(layout_.lines.size()) - 1);
        const float capital = size_ * look_.face->capitalHeight;
        return pixelOf(look_.colourAt(1 - (float(baseline(line) - y) - .5f) / capital) * colour);
    }

    void colourRow(Bitmap& bitmap, int y, const Plane& letters, const Plane& under,
                   const Colour& colour) const {
        const Pixel fill = fillAt(y, colour), outline = pixelOf(look_.outline),
                    shadow = pixelOf(look_.shadow);
        const std::uint8_t *letter = letters.values.data() + std::size_t(y) * letters.width,
                           *edge = under.values.data() + std::size_t(y) * under.width;
        const bool hasOutline = look_.outlineWidth > 0;
        Pixel* row = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x) {
            if (letter[x] == 255 && fill >> 24 == 255) {
                row[x] = fill;
                continue;
            }
            const unsigned shade = look_.hasShadow ? under.at(x - shadowX_, y - shadowY_) : 0;
            if (!(letter[x] | edge[x] | shade)) continue;
            Pixel made = part(shadow, shade);
            if (hasOutline) made = over(part(outline, edge[x]), made);
            row[x] = over(part(fill, letter[x]), made);
        }
    }

    const TextLayout& layout_;
    const FontLook& look_;
    bool bold_;
    float size_;  // pixels
    Vec2 scale_;
    int marginX_, marginY_, shadowX_, shadowY_;
};

}  // namespace

TextPicture drawText(const TextLayout& layout, const TextStyle& style, Vec2 scale, float across,
                     const Colour& colour) {
    return TextDrawing(layout, style, scale).make(across, colour);
}

}  // namespace engine

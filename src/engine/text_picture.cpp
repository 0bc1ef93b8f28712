/*
 * Turns a finished layout into one bitmap. TextDrawing collects the glyph masks in two planes of
 * coverage, letters and outlines, with a margin around the layout for what reaches beyond it. It
 * then trims to the box that is covered and colours shadow, outline and letters from back to
 * front. The origin returned with the bitmap says where the trimmed picture lies against the
 * layout's corner. All positions are pixels, with rows counted downwards.
 */
#include <algorithm>
#include <cmath>

#include "engine/blend.h"
#include "engine/text_layout.h"

namespace engine {

namespace {

// How much of each pixel some layer of a text covers.
struct Plane {
    int width, height;
    std::vector<std::uint8_t> values;
    PixelBox ink;  // around all that is covered
    // The ink box starts inside out, with its top at the height and its bottom at 0, so a plane
    // that got no glyph colours no rows.
    Plane(int width, int height)
        : width(width), height(height), values(std::size_t(width) * height), ink{width, height, 0, 0} {}
    const std::uint8_t* row(int y) const { return values.data() + std::size_t(y) * width; }

    void add(const GlyphMask& mask, int penX, int penY) {
        // The mask's top is counted upwards from the baseline, rows downwards, hence the minus.
        const int left = penX + mask.left, top = penY - mask.top;
        const PixelBox part =
            PixelBox{left, top, left + mask.width, top + mask.height}.cut({0, 0, width, height});
        if (part.isEmpty()) return;
        ink = ink.joined(part);
        for (int y = part.top; y < part.bottom; ++y) {
            // Skips the rows and columns of the mask that were cut off at the top and left of the
            // plane.
            const std::uint8_t* from =
                mask.coverage.data() + std::size_t(y - top) * mask.width + (part.left - left);
            std::uint8_t* to = values.data() + std::size_t(y) * width + part.left;
            // Where glyphs overlap the stronger coverage stays; a sum could pass 255 and wrap
            // round to a hole.
            for (int x = 0; x < part.width(); ++x) to[x] = std::max(to[x], from[x]);
        }
    }
};

// Colours what a plane covers, each row in its own tint.
template <class TintAt>
void lay(Bitmap& on, const Plane& plane, int right, int down, const TintAt& tintAt) {
    const PixelBox& ink = plane.ink;
    for (int y = ink.top; y < ink.bottom; ++y) {
        colourRow(on.row(y + down) + ink.left + right, plane.row(y) + ink.left, ink.width(), tintAt(y));
    }
}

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
        // The offset counts upwards and rows count downwards, so the sign turns.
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
        // With an outline the shadow is cast by the wider, outlined shape; without one the edges
        // stay empty and the letters cast it.
        const Plane& under = look_.outlineWidth > 0 ? edges : letters;
        PixelBox box = letters.ink.joined(under.ink);
        if (look_.hasShadow) box = box.joined(under.ink.moved(shadowX_, shadowY_));
        // With a margin of 5 and ink starting at column 3, the origin is -2: the picture begins
        // two pixels left of the layout.
        return {coloured(letters, under, box, colour),
                {float(box.left - marginX_), float(box.top - marginY_)}};
    }

private:
    std::shared_ptr<const Bitmap> coloured(const Plane& letters, const Plane& under, const PixelBox& box,
                                           const Colour& colour) const {
        // A text of blanks leaves the box inside out; the limits at 0 turn that into an empty
        // bitmap, which Text::drawAt checks for.
        auto bitmap = std::make_shared<Bitmap>(std::max(0, box.width()), std::max(0, box.height()));
        const auto always = [](const Colour& c) { return [tint = Tint::of(c)](int) { return tint; }; };
        // The order matters, as later layers cover earlier ones. Taking off box.left and box.top
        // turns plane positions into bitmap positions.
        if (look_.hasShadow)
            lay(*bitmap, under, shadowX_ - box.left, shadowY_ - box.top, always(look_.shadow));
        if (look_.outlineWidth > 0) lay(*bitmap, under, -box.left, -box.top, always(look_.outline));
        lay(*bitmap, letters, -box.left, -box.top, [&](int y) { return fillAt(y, colour); });
        return bitmap;
    }

    float lineHeight() const { return size_ * look_.face->lineHeight; }
    int baseline(int line) const {  // the capitals stand in the middle of the line
        // At size 20, with a line height of 1.2 and capitals of .7, the first line's middle is at
        // 12 and its baseline 7 lower, at 19 plus the margin.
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
            // A small letter is placed to a quarter of a pixel: a pen at 10.3 gives 41 quarters,
            // so column 10 and the mask shifted by one quarter. Larger letters go to whole pixels
            // and need one mask instead of up to four.
            const int quarters = small ? int(std::lround(pen * 4)) : int(std::lround(pen)) * 4;
            Typeface& face = look_.faceFor(line.letters[i]);
            const int x = marginX_ + quarters / 4, y = baseline(number);
            letters.add(face.mask(line.letters[i], {size_, 0, bold_, quarters % 4}), x, y);
            if (look_.outlineWidth <= 0) continue;
            edges.add(face.mask(line.letters[i], {size_, look_.outlineWidth * size_, bold_, quarters % 4}), x,
                      y);
        }
    }

    Tint fillAt(int y, const Colour& colour) const {
        // Rows in the margins lie above the first line or below the last; the clamp gives them the
        // nearest line's colours.
        const int line =
            std::clamp(int(float(y - marginY_) / lineHeight()), 0, int(layout_.lines.size()) - 1);
        const float capital = size_ * look_.face->capitalHeight;
        // The place in the fill runs from about 0 at the top of the capitals to about 1 at the
        // baseline. With capitals of 14 pixels, the highest row gets .5 / 14 and the lowest 13.5 /
        // 14; descenders go beyond 1.
        return Tint::of(look_.colourAt(1 - (float(baseline(line) - y) - .5f) / capital) * colour);
    }

    // Held by reference, as is the look, so a drawing must not outlive the call that made it.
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

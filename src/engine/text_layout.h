#pragma once
// Private to the engine: where the letters of a text stand, and the picture that is made of them.
#include <memory>
#include <string>
#include <vector>

#include "engine/bitmap.h"
#include "engine/fonts.h"
#include "engine/graphics.h"

namespace engine {

std::u32string lettersOf(std::string_view utf8);

struct TextLine {
    std::u32string letters;
    std::vector<float> places;  // of the pens, canvas units
    float width = 0;
};
struct TextLayout {
    std::vector<TextLine> lines;
    float size = 0;  // of the font
    Vec2 extent;
};
struct TextStyle {
    const FontLook* look;
    bool bold = false;
    float wrapWidth = 0;  // 0: lines end only at line breaks
};
TextLayout layOut(const std::u32string& letters, const TextStyle& style, float size);
// The largest whole size between the two that fits.
float fittingSize(const std::u32string& letters, const TextStyle& style, int from, int to, Vec2 room);

struct TextPicture {
    std::shared_ptr<const Bitmap> bitmap;
    Vec2 origin;  // of its upper left pixel, in pixels from the layout's upper left corner, downwards
};
// `across`: where lines shorter than the widest stand, 0 = left. `scale` is pixels to a canvas unit.
TextPicture drawText(const TextLayout& layout, const TextStyle& style, Vec2 scale, float across,
                     const Colour& colour);

}  // namespace engine

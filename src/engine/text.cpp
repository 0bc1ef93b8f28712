/*
 * Measures and draws one piece of text through a cache with two stages. The letters are laid out
 * again when something they depend on has changed, and the picture is made again when the layout,
 * scale, colour or horizontal alignment has. draw settles the first stage and hands over to
 * drawAt, which relies on the layout being ready. Opacity stays out of the picture and is applied
 * while painting, so a fade costs no new picture. preferredSize makes layouts of its own and
 * leaves the cache alone.
 */
#include <algorithm>

#include "engine/display_parts.h"
#include "engine/graphics.h"
#include "engine/painter.h"
#include "engine/text_layout.h"

namespace engine {

// Laid out once for a text and its room, drawn once for a scale and a colour.
struct Text::Drawn {
    // The inputs of the layout, compared as a whole. A new setting that moves letters has to be
    // added here, or draw keeps showing the old layout.
    struct Wish {
        std::string text, font;
        int size, from, to;
        bool bold, wraps;
        Vec2 room;
        bool operator==(const Wish&) const = default;
    };
    Wish wish;
    TextStyle style;
    TextLayout layout;

    Vec2 scale;
    Colour colour;
    float across = 0;
    TextPicture picture;
};

Text::Text(std::string text, std::string font, int size, Align align)
    : align(align), text_(std::move(text)), font_(std::move(font)), size_(size) {}

void Text::setText(std::string text) {
    // The same text again leaves the places as they are; a text field being edited sets its label
    // on every update.
    if (text == text_) return;
    text_ = std::move(text);
    placesChanged();
}

void Text::setFont(std::string font) {
    font_ = std::move(font);
    placesChanged();
}

void Text::setFontSize(int size) {
    size_ = size;
    placesChanged();
}

Vec2 Text::preferredSize() const {
    const FontLook* look = Display::current().parts().fonts.look(font_);
    if (!look) return {};
    const std::u32string letters = lettersOf(text_);
    Vec2 size = layOut(letters, {look, bold}, float(size_)).extent;
    // The width stays that of the unwrapped text; the height comes from a second layout, wrapped
    // at the node's present width. The least width is 1 because 0 would turn wrapping off.
    if (wraps) size.y = layOut(letters, {look, bold, std::max(1.f, node().size().x)}, float(size_)).extent.y;
    return size;
}

float Text::drawnSize() const { return drawn_ ? drawn_->layout.size : 0; }

void Text::draw(Painter& painter) {
    const float alpha = std::clamp(colour.alpha, 0.f, 1.f) * renderAlpha;
    if (text_.empty() || alpha <= 0 || size_ <= 0) return;
    const FontLook* look = Display::current().parts().fonts.look(font_);
    if (!look) return;
    painter.setMaskable(maskable);

    const Vec2 room = painter.size();
    if (!drawn_) drawn_ = std::make_shared<Drawn>();
    Drawn& drawn = *drawn_;
    Drawn::Wish wish{text_, font_, size_, bestFitFrom, bestFitTo, bold, wraps, room};
    if (wish != drawn.wish) {
        const std::u32string letters = lettersOf(text_);
        const bool fits = bestFitTo > 0;
        drawn.style = {look, bold, wraps ? std::max(1.f, room.x) : 0};
        // With a best fit the size comes from the search and size_ is not used for the layout,
        // though a size_ of 0 or less still stops the drawing above.
        const float size = fits ? fittingSize(letters, drawn.style, std::max(1, bestFitFrom), bestFitTo, room)
                                : float(size_);
        drawn.layout = layOut(letters, drawn.style, size);
        drawn.wish = std::move(wish);
        // Dropping the picture makes drawAt draw it anew: scale, colour and alignment may all be
        // unchanged although the letters have moved.
        drawn.picture = {};
    }
    drawAt(painter, alpha);
}

void Text::drawAt(Painter& painter, float alpha) {
    Drawn& drawn = *drawn_;
    const Vec2 fraction = fractionsOf(align), extent = drawn.layout.extent;
    // With a room 100 wide, a text 60 wide and a fraction of .5, the text starts at 20. A text
    // wider than its room gets a negative start and sticks out on both sides.
    const Vec2 start = (painter.size() - extent) * fraction;  // upper left corner, downwards
    const float reach = drawn.layout.size;                    // outline and shadow
    // The painter's boxes count upwards from the bottom, hence the flip: in a room 50 high, a text
    // 20 high starting 10 from the top has its lower edge at 20, before the reach is taken off.
    const Box whole{{start.x - reach, painter.size().y - start.y - extent.y - reach},
                    extent + Vec2{reach, reach} * 2};
    if (!painter.isVisible(whole)) return;

    const Vec2 scale = painter.scaleFor(extent, lastScale_);
    const Colour solid = colour.withAlpha(1);
    if (!drawn.picture.bitmap || drawn.scale != scale || drawn.colour != solid ||
        drawn.across != fraction.x) {
        drawn.picture = drawText(drawn.layout, drawn.style, scale, fraction.x, solid);
        drawn.scale = scale;
        drawn.colour = solid;
        drawn.across = fraction.x;
    }
    const Bitmap& bitmap = *drawn.picture.bitmap;
    if (bitmap.pixels.empty()) return;  // nothing but blanks
    // The bitmap is measured in pixels, so its size and origin are divided by the scale to get
    // back to canvas units.
    const Vec2 size = Vec2{float(bitmap.width), float(bitmap.height)} * Vec2{1 / scale.x, 1 / scale.y};
    const Vec2 corner = start + drawn.picture.origin * Vec2{1 / scale.x, 1 / scale.y};
    painter.bitmap(drawn.picture.bitmap, {{corner.x, painter.size().y - corner.y - size.y}, size},
                   {1, 1, 1, alpha});
}

}  // namespace engine

#include "engine/sheet_frame.h"

#include <fmt/format.h>

#include <stdexcept>

#include "engine/bitmap.h"

namespace engine {

namespace {

constexpr float largestBox = 8192;

// Red, green, blue, alpha as bytes, the colours no longer multiplied.
std::uint32_t plainColour(Pixel pixel) {
    const unsigned alpha = pixel >> 24;
    if (alpha == 0) return 0;
    const auto part = [&](unsigned shift) {
        return std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha);
    };
    return part(16) | part(8) << 8 | part(0) << 16 | alpha << 24;
}

// The stored block with its margins, rows from the top.
class Framed {
public:
    Framed(const Sprite& block, int width, int height)
        : width(width),
          height(height),
          source_(*block.picture()->source),
          from_(regionFromTop(block)),
          left_(std::max((width - from_.width()) / 2, 0)),
          top_(height - from_.height() - std::max((height - from_.height()) / 2, 0)) {}

    std::uint32_t at(int x, int y) const {
        const int column = x - left_, line = y - top_;
        const bool inside = column >= 0 && line >= 0 && column < from_.width() && line < from_.height();
        return inside ? plainColour(source_.row(from_.top + line)[from_.left + column]) : 0;
    }
    const int width, height;

private:
    const Bitmap& source_;
    PixelBox from_;
    int left_, top_;
};

std::vector<std::uint32_t> uprightPixels(const Framed& stored, StoredAs how) {
    const bool turned = how == StoredAs::turned;
    const int width = turned ? stored.height : stored.width, height = turned ? stored.width : stored.height;
    std::vector<std::uint32_t> pixels;
    pixels.reserve(std::size_t(width) * height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            pixels.push_back(turned ? stored.at(stored.width - 1 - y, x) : stored.at(x, y));
        }
    }
    return pixels;
}

}  // namespace

Sprite sheetFrame(const Sprite& sheet, const Box& region, Vec2 fullSize, StoredAs stored, std::string name) {
    const Sprite block = sheet.part(region, name);
    const Vec2 box = stored == StoredAs::turned ? Vec2{fullSize.y, fullSize.x} : fullSize;
    const Vec2 size{std::max(box.x, region.size.x), std::max(box.y, region.size.y)};
    // Written so that a not-a-number fails, too.
    if (!(size.x <= largestBox && size.y <= largestBox))
        throw std::out_of_range(fmt::format("frame \"{}\" is larger than any sheet", name));
    if (stored == StoredAs::upright && size == region.size) return block;
    const Framed framed(block, int(size.x), int(size.y));
    const bool turned = stored == StoredAs::turned;
    return Sprite::fromPixels(turned ? framed.height : framed.width, turned ? framed.width : framed.height,
                              uprightPixels(framed, stored), {std::move(name), sheet.look().density});
}

}  // namespace engine

#include "engine/sheet_frame.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/picture.h"

namespace engine {

namespace {

constexpr float largestBox = 8192;

// Places a block that is smaller than its box in the middle, as the sheets' makers do: of an odd rest the
// smaller half is left and below.
struct Margins {
    int left, top;
    Margins(const Bitmap& box, const PixelBox& block)
        : left(std::max((box.width - block.width()) / 2, 0)),
          top(box.height - block.height() - std::max((box.height - block.height()) / 2, 0)) {}
};

void copyBlock(Bitmap& to, const Bitmap& from, const PixelBox& block) {
    const Margins margins(to, block);
    for (int y = 0; y < block.height(); ++y) {
        const Pixel* row = from.row(block.top + y) + block.left;
        std::copy(row, row + block.width(), to.row(margins.top + y) + margins.left);
    }
}

std::shared_ptr<Bitmap> turnedBack(const Bitmap& stored) {
    auto upright = std::make_shared<Bitmap>(stored.height, stored.width);
    for (int y = 0; y < upright->height; ++y) {
        for (int x = 0; x < upright->width; ++x) upright->row(y)[x] = stored.row(x)[stored.width - 1 - y];
    }
    return upright;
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
    Sprite::Look look{.name = std::move(name), .density = sheet.look().density};
    look.isTurned = stored == StoredAs::turned;
    look.fullSize = {std::floor(size.x), std::floor(size.y)};
    if (look.isTurned) std::swap(look.fullSize.x, look.fullSize.y);
    return block.with(std::move(look));
}

std::shared_ptr<const Bitmap> uprightBitmap(const Sprite& sprite) {
    const Sprite::Look& look = sprite.look();
    const Picture& picture = *sprite.picture();
    if (look.fullSize == Vec2{} && regionFromTop(sprite) == PixelBox{0, 0, picture.width, picture.height})
        return picture.pixels();
    const auto width = int(sprite.pixelSize().x), height = int(sprite.pixelSize().y);
    auto stored =
        look.isTurned ? std::make_shared<Bitmap>(height, width) : std::make_shared<Bitmap>(width, height);
    copyBlock(*stored, *picture.pixels(), regionFromTop(sprite));
    if (look.isTurned) stored = turnedBack(*stored);
    stored->classify();
    return stored;
}

}  // namespace engine

#include "engine/blur.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/bitmap.h"

namespace engine {

namespace {

using Sum = std::array<unsigned, 4>;  // blue, green, red, alpha; colours multiplied with alpha

void add(Sum& sum, Pixel pixel, int sign) {
    for (unsigned part = 0; part < 4; ++part) {
        const unsigned value = pixel >> (8 * part) & 255;
        sum[part] += sign > 0 ? value : 0U - value;
    }
}

// As `Sprite::fromPixels` takes it: red first, colours not multiplied.
std::uint32_t plainPixel(const Sum& sum, unsigned count) {
    const unsigned alpha = sum[3] / count;
    if (alpha == 0) return 0;
    const auto colour = [&](unsigned part) { return std::min(255U, sum[part] * 255 / std::max(1U, sum[3])); };
    return alpha << 24 | colour(0) << 16 | colour(1) << 8 | colour(2);
}

}  // namespace

Sprite blurredDownwards(const Sprite& sprite, float length) {
    if (!sprite) return {};
    const auto source = uprightBitmap(sprite);
    const int width = source->width / 2, height = source->height / 2;
    if (width < 1 || height < 1) return sprite;
    const int reach = std::max(1, static_cast<int>(std::lround(length * sprite.look().density / 4)));
    const int blurredHeight = height + 2 * reach;
    const auto pixelAt = [&](int x, int y) { return y < 0 || y >= height ? 0 : source->row(2 * y)[2 * x]; };
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(width) *
                                      static_cast<std::size_t>(blurredHeight));
    const auto count = static_cast<unsigned>(2 * reach + 1);
    for (int x = 0; x < width; ++x) {
        Sum sum{};
        auto at = static_cast<std::size_t>(x);
        for (int y = 0; y < blurredHeight; ++y, at += static_cast<std::size_t>(width)) {
            add(sum, pixelAt(x, y), 1);
            add(sum, pixelAt(x, y - 2 * reach - 1), -1);
            pixels[at] = plainPixel(sum, count);
        }
    }
    return Sprite::fromPixels(width, blurredHeight, pixels,
                              {.name = sprite.name(), .density = sprite.look().density / 2});
}

}  // namespace engine

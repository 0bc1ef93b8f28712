#include "engine/blur.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/bitmap.h"

namespace engine {

namespace {

constexpr float unitsPerPixel = 4;  // of the smear

using Colours = std::array<float, 4>;  // blue, green, red, alpha; colours multiplied with alpha
using Column = std::vector<Colours>;

void add(Colours& sum, const Colours& other, float times) {
    for (std::size_t part = 0; part < sum.size(); ++part) sum[part] += times * other[part];
}

Colours meanOf(const Bitmap& source, int left, int top, int side) {
    Colours mean{};
    for (int y = 0; y < side; ++y) {
        const Pixel* row = source.row(top + y) + left;
        for (int x = 0; x < side; ++x)
            for (unsigned part = 0; part < mean.size(); ++part)
                mean[part] +=
                    static_cast<float>(row[x] >> (8 * part) & 255) / static_cast<float>(side * side);
    }
    return mean;
}

// Each pixel the mean of those up to `reach` away, beyond the ends too.
Column smeared(const Column& column, std::size_t reach) {
    const std::size_t across = 2 * reach + 1;
    Column result(column.size() + 2 * reach);
    Colours sum{};
    for (std::size_t y = 0; y < result.size(); ++y) {
        if (y < column.size()) add(sum, column[y], 1);
        if (y >= across) add(sum, column[y - across], -1);
        add(result[y], sum, 1.f / static_cast<float>(across));
    }
    return result;
}

// As `Sprite::fromPixels` takes it: red first, colours not multiplied.
std::uint32_t plainPixel(const Colours& colours) {
    const auto alpha = static_cast<std::uint32_t>(std::lround(std::clamp(colours[3], 0.f, 255.f)));
    if (alpha == 0) return 0;
    const auto colour = [&](std::size_t part) {
        return static_cast<std::uint32_t>(std::clamp(colours[part] * 255 / colours[3], 0.f, 255.f));
    };
    return alpha << 24 | colour(0) << 16 | colour(1) << 8 | colour(2);
}

}  // namespace

// Smeared twice, over half of the way each time: the ends fade softly.
Sprite blurredDownwards(const Sprite& sprite, float length) {
    if (!sprite) return {};
    const auto source = uprightBitmap(sprite);
    const int side = std::max(1, static_cast<int>(std::lround(sprite.look().density * unitsPerPixel)));
    const int width = source->width / side, height = source->height / side;
    if (width < 1 || height < 1) return sprite;
    const auto reach = static_cast<std::size_t>(length / unitsPerPixel / 4);
    const std::size_t tall = static_cast<std::size_t>(height) + 4 * reach;
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(width) * tall);
    for (int x = 0; x < width; ++x) {
        Column column;
        for (int y = 0; y < height; ++y) column.push_back(meanOf(*source, x * side, y * side, side));
        column = smeared(smeared(column, reach), reach);
        for (std::size_t y = 0; y < tall; ++y)
            pixels[y * static_cast<std::size_t>(width) + static_cast<std::size_t>(x)] = plainPixel(column[y]);
    }
    return Sprite::fromPixels(
        width, static_cast<int>(tall), pixels,
        {.name = sprite.name(), .density = sprite.look().density / static_cast<float>(side)});
}

}  // namespace engine

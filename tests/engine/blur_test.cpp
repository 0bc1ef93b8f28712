#include "engine/blur.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/names.h"
#include "engine/picture.h"

namespace {

// A bright line becomes a band as long as the way, brightest in its middle, and its colour stays.
TEST(Blur, smearsALineOverTheWay) {
    std::vector<std::uint32_t> pixels(16 * 80, 0);
    std::fill(pixels.begin() + 40 * 16, pixels.begin() + 48 * 16, 0xff0000ff);  // red
    const Sprite line = Sprite::fromPixels(16, 80, pixels, {.name = "line", .density = 2});
    const Sprite band = blurredDownwards(line, 32);
    EXPECT_EQ(band.size(), line.size() + Vec2(0, 32));
    const auto bitmap = band.picture()->pixels();
    const Bitmap& picture = *bitmap;
    std::vector<int> alphas;
    for (int y = 0; y < picture.height; ++y) {
        const Pixel pixel = picture.row(y)[1];
        if (pixel) alphas.push_back(static_cast<int>(pixel >> 24));
        EXPECT_EQ(pixel & 0xffff, 0U);  // neither green nor blue
    }
    EXPECT_EQ(alphas, (std::vector{10, 20, 31, 41, 51, 41, 31, 20, 10}));
}

}  // namespace

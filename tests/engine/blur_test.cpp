#include "engine/blur.h"

#include <gtest/gtest.h>

#include "engine/bitmap.h"
#include "engine/names.h"

namespace {

// A bright line becomes a band as long as the way, fainter by as much, and its colour stays.
TEST(Blur, smearsALineOverTheWay) {
    std::vector<std::uint32_t> pixels(8 * 40, 0);
    for (int x = 0; x < 8; ++x) pixels[20 * 8 + x] = pixels[21 * 8 + x] = 0xff0000ff;  // red, two rows
    const Sprite line = Sprite::fromPixels(8, 40, pixels, {.name = "line", .density = 2});
    const Sprite band = blurredDownwards(line, 8);
    EXPECT_EQ(band.size(), line.size() + Vec2(0, 8));
    const Bitmap& picture = *band.picture()->source;
    int rows = 0, alpha = 0;
    for (int y = 0; y < picture.height; ++y) {
        const Pixel pixel = picture.row(y)[1];
        rows += pixel != 0;
        alpha += static_cast<int>(pixel >> 24);
        EXPECT_EQ(pixel & 0xffff, 0U);  // neither green nor blue
    }
    EXPECT_EQ(rows, 9);
    EXPECT_NEAR(alpha, 255, 9);
}

}  // namespace

#include "engine/edge_light.h"

#include <gtest/gtest.h>

#include "engine/names.h"
#include "engine/picture.h"

namespace {

// A solid square in haze: the light follows its edge and leaves its middle and the end of the haze dark.
TEST(EdgeLight, followsWhatIsSolid) {
    constexpr std::size_t side = 80, from = 20, to = 60;
    std::vector<std::uint32_t> pixels(side * side, 0x60ffffff);
    for (std::size_t y = from; y < to; ++y)
        for (std::size_t x = from; x < to; ++x) pixels[y * side + x] = 0xffffffff;
    const Sprite picture = Sprite::fromPixels(side, side, pixels, {.name = "square"});
    const Sprite light = edgeLightOf(picture);
    EXPECT_EQ(light.size(), picture.size() + Vec2(edgeLightReach, edgeLightReach) * 2);
    const auto alphaAt = [bitmap = light.picture()->pixels()](std::size_t x) {
        constexpr auto margin = static_cast<int>(edgeLightReach);
        return bitmap->row(side / 2 + margin)[x + margin] >> 24;
    };
    for (const std::size_t edge : {from, to}) EXPECT_GT(alphaAt(edge), 240U);
    for (const std::size_t inside : {std::size_t{0}, side / 2, side - 1}) EXPECT_EQ(alphaAt(inside), 0U);
}

// The light runs along its sides to where it was cut. Only its bright line overlaps that of the slice above:
// it shows no gap in any size, and no half light is seen twice.
TEST(EdgeLight, leavesTheCutOfATallPictureDark) {
    constexpr int width = 80, height = 40, from = 10, to = 70;
    std::vector<std::uint32_t> pixels(std::size_t{width} * height);
    for (std::size_t y = 0; y < height - from; ++y)
        for (std::size_t x = from; x < to; ++x) pixels[std::size_t{width} * y + x] = 0xffffffff;
    const Sprite light = edgeLightOf(Sprite::fromPixels(width, height, pixels, {.name = "slice"}));
    const auto alphaAt = [bitmap = light.picture()->pixels()](int x, int y) {
        constexpr auto margin = static_cast<int>(edgeLightReach);
        return bitmap->row(y + margin)[x + margin] >> 24;
    };
    EXPECT_GT(alphaAt(from, 0), 240U);
    EXPECT_GT(alphaAt(from, -1), 240U);
    EXPECT_EQ(alphaAt(from, -2), 0U);
    EXPECT_GT(alphaAt(from - 4, 0), 0U);
    EXPECT_EQ(alphaAt(from - 4, -1), 0U);
    EXPECT_EQ(alphaAt(width / 2, 0), 0U);
    EXPECT_GT(alphaAt(width / 2, height - from), 240U);
}

}  // namespace

#include "engine/edge_light.h"

#include <gtest/gtest.h>

#include "engine/bitmap.h"
#include "engine/names.h"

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
    const auto alphaAt = [bitmap = light.picture()->source](std::size_t x) {
        constexpr auto margin = static_cast<int>(edgeLightReach);
        return bitmap->row(side / 2 + margin)[x + margin] >> 24;
    };
    for (const std::size_t edge : {from, to}) EXPECT_GT(alphaAt(edge), 240U);
    for (const std::size_t inside : {std::size_t{0}, side / 2, side - 1}) EXPECT_EQ(alphaAt(inside), 0U);
}

}  // namespace

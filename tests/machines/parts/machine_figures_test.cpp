// Who stands beside the reels is seen whole, or not at all.
#include "machines/parts/machine_figures.h"

#include <gtest/gtest.h>

#include "core/screen_parts.h"
#include "engine/stage.h"
#include "machines/parts/machine_bar.h"
#include "tests/machines/drivers/machine_fixture.h"

namespace {

constexpr Box reels{{-521, -264}, {1042, 528}};  // five of them, from the middle of the screen

// One on each side, a pixel for two units: green, with a red edge on the left and a blue one on the right.
Sprite figuresOf(int size) {
    constexpr int width = 683, height = 384;
    std::vector<std::uint32_t> pixels(std::size_t{width} * height);
    for (const int middle : {68, width - 68}) {
        for (int y = 210; y < 330; ++y) {
            const auto first = pixels.begin() + y * width + middle - size / 2;
            std::fill_n(first, size, 0xff00ff00);
            std::fill_n(first, 6, 0xff0000ff);
            std::fill_n(first + size - 6, 6, 0xffff0000);
        }
    }
    return Sprite::fromPixels(width, height, pixels, {.name = "figures", .density = .5f});
}

// How many are seen in that window; a failure where only a part is.
int seenIn(Vec2 window, int size) {
    Stage stage(engine::Setup{.window = window});
    Node& root = Node::create("Root");
    const Canvas& canvas = makeCanvas(root, CanvasOrder::machine);
    add<MachineFigures>(addScenery(root, "Scenery", {}).node(), [] { return reels; }).show(figuresOf(size));
    stage.player.frames(3);
    const Screenshot shot = takeScreenshot();
    const int edge = static_cast<int>(window.x / 2 + reels.corner.x * canvas.scaleFactor());
    int seen = 0;
    for (const auto& [from, to] : {std::pair{0, edge}, std::pair{shot.width - edge, shot.width}}) {
        bool hasLeft = false, hasMiddle = false, hasRight = false;
        for (int x = from; x < to; ++x) {
            const Colour here = shot.at(x, shot.height * 3 / 4);
            hasLeft |= here.red > .5f;
            hasMiddle |= here.green > .5f;
            hasRight |= here.blue > .5f;
        }
        EXPECT_TRUE(hasLeft == hasMiddle && hasMiddle == hasRight) << window.x << " x " << window.y;
        seen += hasMiddle;
    }
    return seen;
}

TEST(MachineFigures, AreWholeOrAbsent) {
    constexpr int person = 75, elephant = 135;
    EXPECT_EQ(seenIn({1366, 768}, person), 2);
    EXPECT_EQ(seenIn({1366, 768}, elephant), 2);
    EXPECT_EQ(seenIn({1440, 900}, person), 2);
    EXPECT_EQ(seenIn({1440, 900}, elephant), 0);
    EXPECT_EQ(seenIn({1024, 768}, person), 0);
}

using FiguresOfAMachine = MachineTest;

TEST_F(FiguresOfAMachine, leaveTheirPlaceToTheTokens) {
    open(egypt);
    getBelow<MachineFigures>(machine->node())->show(figuresOf(60));
    const auto standsOnTheRight = [this] {
        play(.1);
        return machine->screen.scenery->node().children().back()->isActive();
    };
    EXPECT_TRUE(standsOnTheRight());
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    EXPECT_FALSE(standsOnTheRight());
    wallet().deductFreeSpinToken();
    EXPECT_TRUE(standsOnTheRight());
}

}  // namespace

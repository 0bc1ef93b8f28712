// The reels of a machine without the machine: how they stop, and how their symbols win.
#include "machines/parts/reel_window.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "core/sound_controller.h"
#include "engine/outside_fixture.h"
#include "engine/stage.h"

namespace {

class ReelWindowTest : public ::testing::Test {
protected:
    static constexpr int reels = 5;

    ReelWindowTest() {
        const Json parameters =
            parseObject(R"({"moves": {"hop": {"pivot": 0, "poses": [[0.4, 0, 0.5, 0, 1, 1, 1]]}},
                                                "symbolMoves": {"frog": "hop"}})");
        std::vector<Sprite> pictures;
        for (const char* name : {"frog", "stone"})
            pictures.push_back(
                Sprite::fromPixels(8, 8, std::vector<std::uint32_t>(64, 0xff40c080), {.name = name}));
        window.build(reels,
                     {.symbols = std::make_shared<ReelSymbols>(pictures, readSymbolMoves(parameters)),
                      .passing = {0, 1}},
                     8);
    }
    void spin(int symbol, double seconds) {
        window.spin(std::vector(reels, std::vector(3, symbol)), std::vector(reels, seconds));
    }
    const Node& cell(int row) const {
        return *window.reel(0).node().childNamed("Cell " + std::to_string(row));
    }
    float heightOfFigure(int row) const { return cell(row).findBelow("Figure")->anchoredPosition().y; }
    bool isAtRest(int row) const {
        return window.reel(0).symbolAt(row).renderAlpha == 1 && !cell(row).childNamed("Moving")->isActive();
    }

    Stage stage;
    ReelWindow& window = add<ReelWindow>(Node::create("Reels"));
};

TEST_F(ReelWindowTest, stopAlsoStopsReelsThatHaveNotStarted) {
    spin(1, 5);
    stage.player.play(.1);
    window.hurry();
    stage.player.play(.8);
    EXPECT_FALSE(window.isMoving());
    for (int reel = 0; reel < reels; ++reel) EXPECT_EQ(window.reel(reel).shown(), std::vector(3, 1));
}

TEST_F(ReelWindowTest, aWinnerMakesItsMoveAndRests) {
    window.light({{1}});
    stage.player.play(.4);
    EXPECT_NEAR(heightOfFigure(0), window.cellSize().y / 2, 2);
    EXPECT_FALSE(isAtRest(0));
    EXPECT_TRUE(isAtRest(1));
    stage.player.play(.5);
    EXPECT_TRUE(isAtRest(0));
}

TEST_F(ReelWindowTest, aSpinEndsEveryMove) {
    window.light({{1}});
    stage.player.play(.2);
    spin(1, 1);
    EXPECT_TRUE(isAtRest(0));
}

TEST_F(ReelWindowTest, aReelThatIsLitBeforeItRestsIsFramedAsWhatItShows) {
    spin(1, 1);
    stage.player.play(1.1);
    ASSERT_TRUE(window.isMoving());
    window.light({{1}}, false);
    stage.player.play(.5);
    EXPECT_EQ(get<Image>(*cell(0).childNamed("Frame"))->sprite().name(), "stone");
}

TEST_F(ReelWindowTest, reelsStopOnRisingStepsThatDifferFromSpinToSpin) {
    makeFolder(assetFolder() + "Sounds");
    for (char step = 'a'; step <= 'h'; ++step)
        writeFile(assetFolder() + "Sounds/reel_stop_" + step + ".wav", wavFile());
    add<SoundController>(Node::create("Sound"));
    std::set<std::vector<std::string>> melodies;
    for (int i = 0; i < 12; ++i) {
        takePlayedSounds();
        spin(1, .5);
        stage.player.play(1.5);
        const std::vector<std::string> steps = takePlayedSounds();
        ASSERT_EQ(steps.size(), static_cast<std::size_t>(reels));
        EXPECT_TRUE(std::ranges::is_sorted(steps, std::less_equal<>()));
        melodies.insert(steps);
    }
    EXPECT_GE(melodies.size(), 4u);
}

TEST(SymbolMove, aWholeTurnIsNotTurnedBack) {
    const SymbolMove spin{.poses = {{.second = .6, .turn = -365}}};
    EXPECT_EQ(spin.at(0).turn, 0);
    EXPECT_NEAR(spin.at(.6).turn, -365, .1);
    EXPECT_NEAR(spin.at(.79).turn, -360, .1);
}

}  // namespace

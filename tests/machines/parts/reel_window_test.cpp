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

// Ids 0 to 3 and 4 to 7 are tall pictures from the top, 8 to 10 whole symbols.
class TallPictures : public ::testing::Test {
protected:
    ReelShape shape{.rows = 4, .passing = {3, 2, 1, 0, 8, 9, 7, 6, 5, 4, 10}, .firstWhole = 8};
    Stage stage;
};

TEST_F(TallPictures, passByInOnePiece) {
    const std::vector<std::vector<int>> columns{{0, 1, 2, 3}, {2, 3, 8, 9},  {3, 8, 9, 4},
                                                {8, 9, 0, 1}, {1, 2, 3, 10}, {8, 9, 10, 8}};
    for (const auto& before : columns) {
        for (const auto& result : columns) {
            for (int cells = 9; cells < 22; ++cells) {
                ReelStrip strip(shape, before, result);
                const int raised = strip.placeResult(cells);
                EXPECT_GE(raised, cells);
                for (int row = 0; row < 4; ++row) {
                    EXPECT_EQ(strip.symbolAt(row), before[row]);
                    EXPECT_EQ(strip.symbolAt(row - raised), result[row]);
                }
                for (int cell = -raised - 1; cell < 4; ++cell) {
                    const int upper = strip.symbolAt(cell), lower = strip.symbolAt(cell + 1);
                    const bool joins = shape.cellsBelow(upper) > 0 || shape.cellsAbove(lower) > 0;
                    EXPECT_TRUE(!joins || lower == upper + 1) << upper << " over " << lower;
                }
            }
        }
    }
}

TEST_F(TallPictures, areLitAsAWhole) {
    shape.symbols = std::make_shared<ReelSymbols>(
        std::vector(11, Sprite::fromPixels(8, 8, std::vector<std::uint32_t>(64, 0xff40c080), {})));
    auto& column = add<ReelColumn>(Node::create("Reel"));
    column.build(shape);
    const auto framed = [&](const std::vector<int>& symbols, unsigned rows) {
        column.show(symbols);
        column.light(rows, false);
        unsigned lit = 0;
        for (int row = 0; row < 4; ++row) {
            const Node& cell = *column.node().childNamed("Cell " + std::to_string(row));
            lit |= unsigned(cell.childNamed("Frame")->isActive()) << row;
        }
        return lit;
    };
    EXPECT_EQ(framed({0, 1, 2, 3}, 0b0010), 0b1111u);
    EXPECT_EQ(framed({2, 3, 8, 4}, 0b0001), 0b0011u);
    EXPECT_EQ(framed({2, 3, 8, 4}, 0b1100), 0b1100u);
    EXPECT_EQ(framed({8, 9, 10, 8}, 0b0100), 0b0100u);
}

// At 1920 x 1080 a cell is 164.5 pixels high.
TEST(TallPicturesOnALargeScreen, haveNoLinesWhereTheirPartsMeet) {
    Stage stage(engine::Setup{.window = {1920, 1080}});
    Node& root = Node::create("Root");
    add<Canvas>(root).reference = {1366, 768};
    Node& reel = Node::create("Reel", &root, fixed({}));
    auto& column = add<ReelColumn>(reel);
    const Sprite white = Sprite::fromPixels(8, 8, std::vector<std::uint32_t>(64, 0xffffffff), {});
    column.build({.cell = {190, 117},
                  .rows = 4,
                  .symbols = std::make_shared<ReelSymbols>(std::vector(4, white)),
                  .passing = {3, 2, 1, 0},
                  .firstWhole = 4});
    auto& spin = add<ReelSpin>(reel);
    const auto isWhole = [&] {
        stage.player.frames(1);
        const Screenshot shot = takeScreenshot();
        for (int y = shot.height / 2 - 320; y < shot.height / 2 + 320; ++y)
            if (shot.at(shot.width / 2, y).red < 1) return false;
        return true;
    };
    column.show(std::vector{0, 1, 2, 3});
    EXPECT_TRUE(isWhole());
    spin.run({0, 1, 2, 3}, .5);
    for (int frame = 0; frame < 6; ++frame) EXPECT_TRUE(isWhole()) << "frame " << frame;
    stage.player.waitFor("the landing", [&] { return spin.hasLanded(); });
    while (spin.isMoving()) EXPECT_TRUE(isWhole());
    column.light(0b1111, true);
    for (int frame = 0; frame < 60; ++frame) EXPECT_TRUE(isWhole()) << "lit for " << frame << " frames";
}

TEST(SymbolMove, aWholeTurnIsNotTurnedBack) {
    const SymbolMove spin{.poses = {{.second = .6, .turn = -365}}};
    EXPECT_EQ(spin.at(0).turn, 0);
    EXPECT_NEAR(spin.at(.6).turn, -365, .1);
    EXPECT_NEAR(spin.at(.79).turn, -360, .1);
}

}  // namespace

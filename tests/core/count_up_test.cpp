#include "core/count_up.h"

#include <gtest/gtest.h>

#include "../engine/outside_fixture.h"
#include "core/common.h"
#include "core/sound_controller.h"
#include "engine/stage.h"
#include "engine/storage.h"

class Counting : public testing::Test {
protected:
    const std::string& shown() { return label.text(); }
    Stage stage;
    Text& label = add<Text>(Node::create("Chips"));
    CountUp& count = CountUp::on(label);
    int finished = 0;
    std::function<void()> done = [this] { ++finished; };
};

TEST_F(Counting, GoesUpInEvenStepsAndEndsOnTheTarget) {
    int steps = 0;
    double last = 40;
    auto& plain = add<CountUp>(label.node(), [&](double value) { ++steps, last = value; });
    plain.show(40);
    steps = 0;
    plain.countTo(100, 1, done);
    stage.player.play(.5);
    EXPECT_NEAR(last, 70, 2);
    stage.player.play(.6);
    EXPECT_EQ(last, 100);
    EXPECT_EQ(steps, 50);
    EXPECT_EQ(finished, 1);
}

TEST_F(Counting, LastsNoLongerOnASlowComputer) {
    count.countTo(1000, 1);
    for (int frame = 0; frame < 21; ++frame) stage.engine().step(1. / 20);
    EXPECT_EQ(shown(), "$1,000");
}

TEST_F(Counting, ANewTargetTakesTheRunningCountOver) {
    Common::SetCoinsWithAnim(1000, 2, label);
    stage.player.play(1.05);
    EXPECT_EQ(shown(), "$500");
    Common::SetCoinsWithAnim(2000, 2, label);
    stage.player.play(3);
    EXPECT_EQ(shown(), "$2,000");
    count.countTo(9000, 2);
    stage.player.play(.5);
    count.countTo(500, 2, done);
    EXPECT_EQ(shown(), "$500");
    EXPECT_EQ(finished, 1);
    count.countTo(100, 2, done);  // none ran
    EXPECT_EQ(shown(), "$100");
    EXPECT_EQ(finished, 1);
}

// A refresh in every frame must not keep the end away.
TEST_F(Counting, TheSameTargetAgainChangesNothing) {
    count.countTo(1000, 1);
    for (int frame = 0; frame < 65; ++frame) {
        count.countTo(1000, 1);
        stage.player.frames();
    }
    EXPECT_EQ(shown(), "$1,000");
}

TEST_F(Counting, RingsAsLongAsItCountsAndIsSeen) {
    makeFolder(assetFolder() + "Sounds");
    writeFile(assetFolder() + "Sounds/coins_increase_c.wav", wavFile(40));
    add<SoundController>(Node::create("Sound"));
    Common::SetCoinsWithAnim(1000, 2, label);
    stage.player.frames(2);
    EXPECT_EQ(livingCounts().voices, 1);
    setActive(label.node(), false);
    EXPECT_EQ(shown(), "$1,000");
    stage.player.frames(2);
    EXPECT_EQ(livingCounts().voices, 0);
    setActive(label.node(), true);
    Common::SetCoinsWithAnim(5000, 2, label);
    stage.player.frames(2);
    destroy(label.node());
    stage.player.frames(2);
    EXPECT_EQ(livingCounts().voices, 0);
}

// Steps that follow each other, and the layer that they are shown on.
#include "machines/classic/bonus_game_scene.h"
#include "machines/drivers/machine_fixture.h"

namespace {

class BonusGameTest : public MachineTest {
protected:
    // Notes what happens to it; done after so many frames.
    struct Step : BaseCommand {
        Step(std::string& log, char name, int frames) : log_(log), name_(name), frames_(frames) {}
        void begin() override { log_ += std::string(1, name_) + "("; }
        bool update(double) override { return --frames_ <= 0; }
        void end() override { log_ += std::string(1, name_) + ")"; }
        std::string& log_;
        char name_;
        int frames_;
    };
    std::shared_ptr<BaseCommand> step(char name, int frames = 1) {
        return std::make_shared<Step>(log, name, frames);
    }
    std::string log;
};

TEST_F(BonusGameTest, stepsFollowEachOtherAndEndOnce) {
    auto& steps = add<CommandExecutor>(Node::create("Steps"));
    steps.commandsCompleted.subscribe(steps, [this] { log += "!"; });
    steps.addCommandsToEndOfActiveQueue({step('a', 2), step('b')});
    EXPECT_EQ(log, "a(");
    steps.addCommandsToEndOfActiveQueue({step('c')});
    player().frames(8);
    EXPECT_EQ(log, "a(a)b(b)c(c)!");

    log.clear();
    steps.addCommandsToEndOfActiveQueue({step('a', 100), step('b')});
    steps.runCommands({step('c', 100), step('d')});
    steps.clearCommandsAfterCurrentInActiveQueue();
    steps.end();
    player().frames(3);
    EXPECT_EQ(log, "a(a)c(c)");
}

TEST_F(BonusGameTest, aSplashPictureWaitsForATapAndSlidesOut) {
    BonusGameScene& scene = BonusGameScene::create();
    scene.commands().runCommands(
        {std::make_shared<BonusGameCenteredSplashScreenCommand>(scene, "coins"), step('n', 100)});
    play(5);
    EXPECT_EQ(log, "");
    player().tap("coins");
    play(.2);
    EXPECT_TRUE(player().find("coins"));
    play(.3);
    EXPECT_FALSE(player().find("coins"));
    EXPECT_EQ(log, "n(");
}

TEST_F(BonusGameTest, aCountdownEndsAfterItsSeconds) {
    BonusGameScene& scene = BonusGameScene::create();
    int ended = 0;
    CountDownSpriteNode::create(scene.panel(), "coins", {"coin", "star", "chest"}, [&] { ++ended; }).begin(3);
    play(2.9);
    EXPECT_EQ(ended, 0);
    play(5);
    EXPECT_EQ(ended, 1);
}

TEST_F(BonusGameTest, gravityPullsBackWhatWasThrown) {
    player().frameSeconds = .1;
    Node& stone = Node::create("Stone");
    auto& falls = add<BasicGravityBasedNode>(stone, Vec2{0, -100});
    falls.applyForce({0, 50});
    player().frames(1);
    EXPECT_NEAR(stone.anchoredPosition().y, 5, 1e-4);
    player().frames(1);
    EXPECT_NEAR(stone.anchoredPosition().y, 9, 1e-4);
}

}  // namespace

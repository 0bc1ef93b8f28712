#include "engine/tween.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/stage.h"
#include "probe.h"

namespace engine {
namespace {

class Tweening_ : public testing::Test {
protected:
    Stage stage;
    Node& node = Node::create("node");
    int done = 0;
    void frame(double seconds = 0.25) { stage.engine().step(seconds); }
    Tweening over(double seconds) {
        return {.seconds = seconds, .ease = Ease::linear, .done = [this] { ++done; }};
    }
};

TEST_F(Tweening_, ItReadsItsStartWhenItBeginsAndEndsExactly) {
    Tweening how = over(0.5);
    how.delay = 0.25;
    tweenAnchoredX(node, 0.3f, how);
    node.setAnchoredPosition({10, 7});
    frame(0.125);
    node.setAnchoredPosition({20.3f, 7});
    frame(0.375);
    EXPECT_NEAR(node.anchoredPosition().x, 10.3, 1e-4);
    EXPECT_EQ(done, 0);
    frame();
    EXPECT_EQ(node.anchoredPosition(), (Vec2{0.3f, 7}));
    frame();
    EXPECT_EQ(done, 1);
}

TEST_F(Tweening_, ItGoesOnWhileHiddenAndEndsSilentlyWithItsTarget) {
    tweenScale(node, {3, 3}, over(1));
    setActive(node, false);
    frame(0.5);
    EXPECT_EQ(node.scale(), (Vec2{2, 2}));
    destroy(node);
    frame(5);
    EXPECT_EQ(done, 0);
    EXPECT_EQ(livingCounts().tweens, 0);
}

TEST_F(Tweening_, TheOneStartedLastWins) {
    tweenRotation(node, 100, over(1));
    tweenRotation(node, 50, over(1));
    frame(0.5);
    frame(0.5);
    EXPECT_EQ(node.rotation(), 50);
    EXPECT_EQ(done, 2);
}

TEST_F(Tweening_, ACompletionMayStopAndStartOthers) {
    Tweening first{.seconds = 0.25, .done = [this] {
                       stopTweens(node);
                       tweenScale(node, {5, 5}, over(0));
                   }};
    tweenScale(node, {2, 2}, first);
    tweenRotation(node, 90, over(0.25));
    frame();
    EXPECT_EQ(node.rotation(), 0);
    frame();
    EXPECT_EQ(node.scale(), (Vec2{5, 5}));
    EXPECT_EQ(done, 1);
}

TEST_F(Tweening_, ANewPunchFirstEndsTheRunningOne) {
    punchScale(node, {1, 1}, 1, 1);
    frame(0.125);
    frame(0.125);
    EXPECT_NEAR(node.scale().x, 1.75, 1e-3);
    punchScale(node, {1, 1}, 1, 1);
    EXPECT_EQ(node.scale(), (Vec2{1, 1}));
    punchPosition(node, {0, 8}, 1, 1);
    frame(0.125);
    frame(0.125);
    EXPECT_GT(node.anchoredPosition().y, 5);
    EXPECT_GT(node.scale().x, 1.5) << "both at once";
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(node.scale(), (Vec2{1, 1}));
    EXPECT_EQ(node.anchoredPosition(), Vec2{});
}

}  // namespace
}  // namespace engine

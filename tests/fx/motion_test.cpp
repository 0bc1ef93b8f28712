// Motion files: what they do to a node, and how long that takes.
#include <gmock/gmock.h>

#include "engine/graphics.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "fx/animation_loader.h"
#include "fx/tween_animation.h"

namespace {

class Motion : public testing::Test {
protected:
    std::string write(const std::string& members) {
        const std::string path = stage.folder() + "motion.xml";
        writeFile(path, "<Motion>" + members + "</Motion>");
        return path;
    }
    void play(const std::string& members, MotionOptions options = {}) {
        TweenAnimationLoader::runAnimationOnNode(node, write(members), std::move(options));
    }
    void expectNear(Vec2 seen, Vec2 wanted, float by = .01f) {
        EXPECT_NEAR(seen.x, wanted.x, by);
        EXPECT_NEAR(seen.y, wanted.y, by);
    }
    Stage stage;
    Node& node = Node::create("Sprite", &Node::create("Root"));
    Image& image = add<Image>(node);
};

const std::string source =
    R"(<source><Source frameRate="10" x="10" y="5" scaleX="2" rotation="30"/></source>)";

}  // namespace

TEST_F(Motion, StartsAtItsSourceAndGoesFromKeyframeToKeyframe) {
    std::vector<int> pictures;
    int ended = 0;
    play(
        source +
            R"(<Keyframe index="0" rotateDirection="cw"><color><Color alphaMultiplier="0.5"/></color></Keyframe>
                     <Keyframe index="5" x="1" y="10" rotation="-90" firstFrame="2"/>)",
        {.onImageChange = [&](int number) { pictures.push_back(number); },
         .onAnimationComplete = [&] { ++ended; }});
    expectNear(node.localPosition(), {20, -10});
    expectNear(node.scale(), {2, 1});
    EXPECT_FLOAT_EQ(node.rotation(), 30);
    EXPECT_FLOAT_EQ(image.colour.alpha, .5f);

    stage.player.play(.55);  // it moves, then turns, then fades: half a second for each
    expectNear(node.localPosition(), {22, 10});
    stage.player.play(.5);
    EXPECT_NEAR(node.rotation(), 300, .01);
    EXPECT_TRUE(pictures.empty());
    stage.player.play(.5);
    EXPECT_FLOAT_EQ(image.colour.alpha, 1);
    EXPECT_THAT(pictures, testing::ElementsAre(2));
    EXPECT_EQ(ended, 1);
}

TEST_F(Motion, TakesAsLongAtAnyFrameRate) {
    for (const double rate : {30., 60., 144.}) {
        stage.player.frameSeconds = 1 / rate;
        int passes = 0;
        Node& other = Node::create("Other");
        TweenAnimationLoader::runAnimationOnNode(
            other,
            write(R"(<Keyframe index="1" x="1"/><Keyframe index="2" x="2"/><Keyframe index="3" x="0"/>)"),
            {.frameRate = 28, .loop = true, .onAnimationComplete = [&] { ++passes; }});
        stage.player.play(10);
        EXPECT_NEAR(passes, 10 * 28 / 3., 1.5) << rate;
        destroy(other);
    }
}

TEST_F(Motion, ALoopOfStepsWithoutTimeGoesRoundOnceAFrame) {
    int calls = 0;
    add<Tween::TweenAnimation>(node, std::vector{Tween::CallFunc([&] { ++calls; })}, true);
    stage.player.frames(5);
    EXPECT_NEAR(calls, 5, 1);
}

TEST_F(Motion, ABrokenFileLeavesTheNodeAsItIsAndIsNamed) {
    for (const char* members : {R"(<source><Source x="left"/></source>)", R"(<Keyframe index="x"/>)",
                                R"(<source><Source frameRate="0"/></source>)", "<Keyframe>"}) {
        int ended = 0;
        play(members, {.loop = true, .onAnimationComplete = [&] { ++ended; }});
        EXPECT_EQ(ended, 0);
        stage.player.frames(3);
        EXPECT_EQ(ended, 1) << members;
        EXPECT_EQ(node.localPosition(), Vec2());
        EXPECT_THAT(stage.takeLog(), testing::Contains(testing::HasSubstr("motion.xml"))) << members;
    }
}

TEST_F(Motion, AsActionsItEndsWhereTheWalkPutsIt) {
    AnimationLoader::runAnimationOnNode(
        node, write(R"(<source><Source x="10" y="5"/></source><Keyframe index="0" y="3"/>)"), {1, 1}, 30);
    expectNear(node.anchoredPosition(), {20, -6});
}

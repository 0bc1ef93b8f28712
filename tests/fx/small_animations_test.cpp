#include "fx/small_animations.h"

#include <gtest/gtest.h>

#include "engine/stage.h"

TEST(SmallAnimations, OnlyTheNamedCellJumps) {
    Stage stage;
    std::vector<Node*> pictures;
    for (const int reel : {1, 2}) {
        Node& cell = Node::create("Cell");
        pictures.push_back(&Node::create("Picture", &cell));
        auto& animation = add<SlotAnimation>(cell);
        animation.reelIndex = reel;
        animation.rowIndex = 1;
    }
    add<SlotAnimation>(Node::create("Empty"));
    stage.player.frames(1);
    publish(SlotAnimation::TriggerSlotAnimation{2, 1});
    stage.player.play(.1);
    EXPECT_EQ(pictures[0]->scale(), Vec2(1, 1));
    EXPECT_NE(pictures[1]->scale(), Vec2(1, 1));
    stage.player.play(2);
    EXPECT_EQ(pictures[1]->scale(), Vec2(1, 1));
}

TEST(SmallAnimations, TurnAndZoom) {
    Stage stage;
    Node& node = Node::create("Node");
    add<RotateObject>(node);
    auto& zoom = add<CustomAnimation>(node);
    zoom.animationType = CustomAnimation::AnimationType::ZoomIn;
    zoom.setScaleOnDisable = true;
    node.setScale(.5f);
    stage.player.play(3);
    EXPECT_NEAR(node.rotation(), 90, 1);
    EXPECT_EQ(node.scale(), Vec2(1, 1));
    setActive(node, false);
    EXPECT_EQ(node.scale(), Vec2());
    setActive(node, true);  // plays once only
    stage.player.play(2);
    EXPECT_EQ(node.scale(), Vec2());
}

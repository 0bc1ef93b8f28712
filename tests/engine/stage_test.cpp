// The player that tests and tours use: it taps what a finger could tap, and says what it could not.
#include "engine/stage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/clock.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "engine/widgets.h"
#include "probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

class Player : public testing::Test {
protected:
    Notes notes;
    Stage stage;
    Node& screen = Node::create("Screen", nullptr, filling());

    Node& addButton(Node& parent, const std::string& name, Vec2 at, const std::string& label) {
        Node& node = Node::create(name, &parent, fixed({200, 60}, at));
        add<Image>(node);
        add<Button>(node).clicked.subscribe(screenOwner(), [this, name] { notes.push_back(name); });
        add<Text>(Node::create("label", &node, filling()), label, "", 30);
        return node;
    }
    Component& screenOwner() {
        static Notes ignored;
        Probe* owner = get<Probe>(screen);
        return owner ? *owner : add<Probe>(screen, ignored, "owner");
    }
};

TEST_F(Player, TapsByNameTextAndPath) {
    Node& left = Node::create("Left", &screen, fixed({400, 400}, {-250, 0}));
    Node& right = Node::create("Right", &screen, fixed({400, 400}, {250, 0}));
    addButton(left, "Play", {0, 0}, "Play now");
    addButton(right, "Play", {0, 0}, "Play later");
    addButton(right, "Close", {0, 100}, "X");
    stage.player.frames();
    stage.player.tap("Close");
    stage.player.tap("Play now");
    EXPECT_THAT(take(notes), ElementsAre("Close", "Play"));
    EXPECT_EQ(stage.player.find("Left/Play")->parent(), &left);
    EXPECT_EQ(stage.player.find("Screen/Right/Play")->parent(), &right);
    setActive(left, false);
    EXPECT_EQ(stage.player.find("Play now"), nullptr);
}

TEST_F(Player, WhatAnotherElementCoversCannotBeTapped) {
    addButton(screen, "Play", {0, 0}, "Play");
    Node& shade = Node::create("Shade", &screen, filling());
    add<Image>(shade).takesTaps = true;
    stage.player.frames();
    EXPECT_THAT([&] { stage.player.tap("Play"); }, ThrowsMessage<std::runtime_error>(HasSubstr("Shade")));
    EXPECT_THAT([&] { stage.player.tap("Shop"); }, ThrowsMessage<std::runtime_error>(HasSubstr("Shop")));
    EXPECT_THAT([&] { stage.player.waitForNode("Shop", 1); },
                ThrowsMessage<std::runtime_error>(HasSubstr("Shop")));
    EXPECT_THAT(notes, IsEmpty());
}

TEST_F(Player, APopupIsNeitherDrawnNorUsedBeforeItHasStarted) {
    registerTemplate("test/offer", [this](Node& root, const Json&) {
        root.setPlace(filling());
        Node& box = Node::create("box", &root, fixed({200, 200}));
        add<Image>(box).colour = Colour::hex(0xff0000);
        add<Button>(box).clicked.subscribe(screenOwner(), [this] { notes.push_back("bought"); });
    });
    stage.player.frames();
    const Vec2 size = screenSize();
    const auto middle = [&] { return takeScreenshot().at(int(size.x / 2), int(size.y / 2)); };
    const Colour before = middle();
    std::vector<Colour> seen;
    Probe& owner = add<Probe>(Node::create("owner"), notes, "owner");
    stage.player.frames();
    take(notes);
    owner.on["lateUpdate"] = [&, first = true]() mutable {
        if (std::exchange(first, false)) instantiate("test/offer", &screen);
    };
    stage.player.frames();
    EXPECT_EQ(middle(), before);
    stage.player.frames();
    EXPECT_EQ(middle(), Colour::hex(0xff0000));
    take(notes);
    stage.player.tap("box");
    EXPECT_THAT(notes, testing::Contains("bought"));
}

TEST_F(Player, ACopyLooksTheSameAndDoesNothing) {
    Node& original = addButton(screen, "Play", {0, 0}, "Play now");
    add<Probe>(original, notes, "game part");
    get<Image>(original)->colour = Colour::hex(0x00aa00);
    original.setRotation(10);
    stage.player.frames();
    const Screenshot before = takeScreenshot();
    Node& copy = copyLook(original, &screen);
    EXPECT_EQ(get<Probe>(copy), nullptr);
    setActive(original, false);
    stage.player.frames();
    EXPECT_EQ(takeScreenshot().rgba, before.rgba);
    take(notes);
    stage.player.tap("Play now");
    EXPECT_THAT(notes, IsEmpty());
}

TEST(CopyLook, ACopyMayLieInsideWhatIsCopied) {
    const Stage stage;
    Node& list = Node::create("list");
    Node& row = Node::create("row", &list);
    add<Button>(Node::create("button", &row));
    const Node& inner = copyLook(list, &row);
    EXPECT_EQ(row.childCount(), 2);
    EXPECT_EQ(inner.child(0)->childCount(), 1);
    EXPECT_TRUE(get<Button>(*inner.child(0)->child(0)));
}

TEST_F(Player, AKillLosesWhatWasNotFlushedAndTellsNobody) {
    add<Probe>(screen, notes, "a");
    settings().setInt("kept", 1);
    settings().flush();
    settings().setInt("lost", 1);
    stage.player.frames();
    take(notes);
    stage.restart();
    EXPECT_THAT(notes, IsEmpty());
    EXPECT_EQ(settings().getInt("kept"), 1);
    EXPECT_EQ(settings().getInt("lost"), 0);
}

TEST_F(Player, TheDevicesClockCanBeSetBackWhileRealTimeGoesOn) {
    const double before = utcNow();
    stage.player.play(10);
    stage.setUtc(before - 3600);
    stage.player.play(10);
    EXPECT_NEAR(utcNow(), before - 3590, 0.1);
    EXPECT_NEAR(realTime(), 20, 0.1);
}

TEST(ScriptedRandom, AnswersTheListAndNothingBeyond) {
    ScriptedRandom random({3, 0.5, 9});
    EXPECT_EQ(random.randomInt(0, 10), 3);
    EXPECT_EQ(random.randomInt(4, 4), 4);
    EXPECT_EQ(random.randomFloat(0, 1), 0.5);
    EXPECT_THROW(random.randomInt(0, 9), std::out_of_range);
    EXPECT_THROW(random.randomInt(0, 10), std::out_of_range);
}

}  // namespace
}  // namespace engine

// Nodes and components: which hook runs when, and what a destroyed thing still is to others.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/templates.h"
#include "probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Objects : public testing::Test {
protected:
    Notes notes;
    Stage stage;  // last to come, first to go: its objects still write notes
    Node& top = Node::create("top");
    void frame() { stage.player.frames(); }
};

TEST_F(Objects, HooksRunInTheirOrderThroughALife) {
    Probe& probe = add<Probe>(top, notes, "a");
    probe.notesUpdates = true;
    EXPECT_THAT(take(notes), ElementsAre("a created", "a enabled"));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a started", "a resumed", "a update", "a lateUpdate"));
    setActive(top, false);
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a disabled"));
    setActive(top, true);
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a enabled", "a update", "a lateUpdate"));
    destroy(top);
    EXPECT_THAT(notes, IsEmpty());
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a destroyed"));
}

TEST_F(Objects, AHiddenOneIsCreatedAndDestroyedButNeverStarted) {
    setActive(top, false);
    Node& child = Node::create("child", &top);
    add<Probe>(child, notes, "a");
    frame();
    destroy(top);
    frame();
    EXPECT_THAT(notes, ElementsAre("a created", "a destroyed"));
}

TEST_F(Objects, ATemplateIsCreatedChildrenFirstWhenItsBuilderHasReturned) {
    registerTemplate("test/popup", [this](Node& root, const Json& parameters) {
        Probe& outer = add<Probe>(root, notes, "outer");
        add<Probe>(Node::create("inner", &root), notes, "inner");
        outer.on["created"] = [this, text = parameters.value("title", "")] { notes.push_back(text); };
        notes.push_back("built");
    });
    Node& popup = instantiate(Template{"test/popup", {{"title", "Hello"}}}, &top);
    EXPECT_EQ(popup.name(), "popup");
    EXPECT_THAT(take(notes), ElementsAre("built", "inner created", "inner enabled", "outer created", "Hello",
                                         "outer enabled"));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("inner started", "inner resumed", "outer started", "outer resumed"));
}

TEST_F(Objects, AnUnknownTemplateAndAFailingBuilderAreErrorsOfTheCaller) {
    registerTemplate("test/broken", [](Node& root, const Json&) {
        Node::create("half", &root);
        throw std::runtime_error("no picture");
    });
    EXPECT_THROW(instantiate("test/unknown", &top), std::runtime_error);
    EXPECT_THROW(instantiate("test/broken", &top), std::runtime_error);
    EXPECT_EQ(top.childCount(), 0);
}

TEST_F(Objects, StartsRunUntilNoneIsLeftInOneFrame) {
    add<Probe>(top, notes, "a").on["started"] = [this] { add<Probe>(top, notes, "b"); };
    frame();
    EXPECT_THAT(notes, ElementsAre("a created", "a enabled", "a started", "b created", "b enabled",
                                   "a resumed", "b started", "b resumed"));
}

TEST_F(Objects, AHookThatDestroysItsOwnNodeRunsToItsEnd) {
    Node& dialog = Node::create("dialog", &top);
    const Weak<Node> weak = dialog;
    Probe& probe = add<Probe>(dialog, notes, "a");
    probe.on["update"] = [&] {
        destroy(dialog);
        destroy(dialog);
        dialog.setName("still there");
        notes.push_back(weak ? "alive" : "gone");
        Node::create("late", &dialog);  // goes with it
        add<Probe>(dialog, notes, "late");
    };
    frame();
    EXPECT_EQ(top.childCount(), 0);
    frame();
    EXPECT_THAT(notes, ElementsAre("a created", "a enabled", "a started", "a resumed", "a update", "gone",
                                   "late created", "a destroyed", "late destroyed"));
    EXPECT_EQ(livingCounts().nodes, 1);
}

TEST_F(Objects, DestroyedThingsAreNeverFound) {
    Node& child = Node::create("child", &top);
    Probe& first = add<Probe>(child, notes, "first");
    remove(&first);
    EXPECT_EQ(get<Probe>(child), nullptr);
    Probe& second = add<Probe>(child, notes, "second");
    EXPECT_EQ(get<Probe>(child), &second);
    EXPECT_EQ(getBelow<Probe>(top), &second);
    destroy(child);
    EXPECT_EQ(findFirst<Probe>(), nullptr);
    EXPECT_EQ(top.childNamed("child"), nullptr);
    EXPECT_EQ(child.childCount(), 0);
}

TEST_F(Objects, ASwitchedOffComponentRestsButItsRoutinesGoOn) {
    Probe& probe = add<Probe>(top, notes, "a");
    setEnabled(probe, false);
    after(probe, 0, [this] { notes.push_back("later"); });
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a created", "a enabled", "a disabled", "later"));
    setEnabled(probe, true);
    frame();
    EXPECT_THAT(take(notes), ElementsAre("a enabled", "a started", "a resumed"));
}

TEST_F(Objects, AnErrorInAHookEndsOnlyThatCall) {
    add<Probe>(top, notes, "a").on["update"] = [] { throw std::runtime_error("no strip"); };
    add<Probe>(top, notes, "b").on["update"] = [] {};
    frame();
    EXPECT_THAT(notes, testing::Contains("b update"));
    EXPECT_THAT(stage.takeLog(), ElementsAre(HasSubstr("no strip")));
}

TEST_F(Objects, AMoveKeepsThePlaceInItsParentOrOnTheScreen) {
    Node& left = Node::create("left", &top, fixed({200, 100}, {-100, 0}));
    Node& right = Node::create("right", &top, fixed({200, 100}, {100, 30}));
    right.setScale(2);
    Node& coin = Node::create("coin", &left, fixed({10, 10}, {5, 5}));
    const Vec2 before = coin.worldPosition();
    setParent(coin, &right, Keep::placeOnScreen);
    EXPECT_NEAR(coin.worldPosition().x, before.x, 1e-4);
    EXPECT_NEAR(coin.worldPosition().y, before.y, 1e-4);
    EXPECT_NEAR(coin.scale().x, .5, 1e-4);
    setParent(coin, &left);
    EXPECT_NE(coin.worldPosition(), before);
    EXPECT_THROW(setParent(left, &coin), std::logic_error);
}

TEST_F(Objects, PlacesFollowAnchorsPivotsAndTheParent) {
    Node& panel = Node::create("panel", &top, fixed({400, 200}, {}, {.5f, .5f}, {0, 0}));
    Node& bar = Node::create("bar", &panel, filling(10, 20, 30, 40));
    EXPECT_EQ(bar.size(), (Vec2{360, 140}));
    EXPECT_EQ(bar.localPosition(), (Vec2{190, 90}));
    panel.setSize({500, 200});
    EXPECT_EQ(bar.size(), (Vec2{460, 140}));
    bar.setSize({100, 50});
    EXPECT_EQ(bar.size(), (Vec2{100, 50}));
    bar.setLocalPosition({7, 8});
    EXPECT_EQ(bar.localPosition(), (Vec2{7, 8}));
    bar.setWorldPosition({1, 2});
    EXPECT_NEAR(bar.worldPosition().x, 1, 1e-4);
    EXPECT_NEAR(bar.worldPosition().y, 2, 1e-4);
}

TEST_F(Objects, ASceneChangeTakesAllThatIsNotKept) {
    add<Probe>(top, notes, "old").on["destroyed"] = [this] { notes.push_back(currentScene()); };
    Node& controller = Node::create("controller", &top);
    add<Probe>(controller, notes, "kept");
    keepAcrossScenes(controller);
    registerScene("test/next", [this] { add<Probe>(Node::create("new"), notes, "new"); });
    frame();
    take(notes);
    const SceneLoad load = loadScene("test/next", false);
    EXPECT_EQ(load.progress(), 0);
    frame();
    frame();
    EXPECT_DOUBLE_EQ(load.progress(), 0.9);
    EXPECT_THAT(notes, IsEmpty());
    load.allowActivation();
    frame();
    EXPECT_THAT(take(notes), ElementsAre("old destroyed", "", "new created", "new enabled"));
    EXPECT_EQ(currentScene(), "test/next");
    EXPECT_EQ(load.progress(), 1);
    EXPECT_FALSE(controller.isGone());
    frame();
    EXPECT_THAT(notes, ElementsAre("new started", "new resumed"));
}

class OnlyOne : public Single<OnlyOne> {};

TEST_F(Objects, ALaterSingleDestroysItsOwnNode) {
    EXPECT_FALSE(OnlyOne::exists());
    OnlyOne& first = add<OnlyOne>(Node::create("first"));
    Node& second = Node::create("second");
    add<OnlyOne>(second);
    EXPECT_TRUE(second.isGone());
    EXPECT_EQ(OnlyOne::instance(), &first);
}

TEST_F(Objects, LeavingTellsPausedThenQuittingThenDestroyed) {
    add<Probe>(top, notes, "a");
    frame();
    stage.player.pauseApp();
    stage.player.play(60);
    stage.player.resumeApp();
    EXPECT_THAT(take(notes), testing::IsSupersetOf({"a paused", "a resumed"}));
    quit();
    frame();
    EXPECT_TRUE(stage.engine().isQuitting());
    EXPECT_THAT(take(notes), ElementsAre("a paused", "a quitting"));
}

}  // namespace
}  // namespace engine

#include "engine/display.h"
#include "engine/screen.h"
#include "engine/templates.h"

namespace engine {
namespace {

struct WidgetsTest : testing::Test {
    Screen screen{{400, 300}};
    AutoPlayer& player = screen.stage.player;
    int clicks = 0;

    Button& button(const char* name, Vec2 corner, Vec2 size = {60, 40}, Node* parent = nullptr) {
        Image& image = screen.colourBox(name, corner, size, white, parent);
        Button& made = add<Button>(image.node());
        made.clicked.subscribe(made, [this] { ++clicks; });
        return made;
    }
};

TEST_F(WidgetsTest, AClickIsAPressAndAReleaseOnTheButton) {
    button("play", {10, 10});
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 1);
    player.drag({20, 20}, {200, 200});
    EXPECT_EQ(clicks, 1) << "released elsewhere";
    player.drag({200, 200}, {20, 20});
    EXPECT_EQ(clicks, 1) << "pressed elsewhere";
}

TEST_F(WidgetsTest, ASecondTapIsNotForWhatTheFirstOpenedUnderThePointer) {
    struct Case {
        const char* name;
        double secondAfter;
        Vec2 secondAt;
        bool counts;
    };
    for (const Case& c :
         {Case{"double click", 0, {20, 20}, false}, Case{"a shaking hand", .1, {24, 17}, false},
          Case{"seen, then tapped", .3, {20, 20}, true}, Case{"aimed at another place", 0, {90, 20}, true}}) {
        SCOPED_TRACE(c.name);
        Button& behind = button("behind", {10, 10}, {100, 40});
        setActive(behind.node(), false);
        Node& dialog = screen.box("dialog", {0, 0}, {100, 100});
        Button& accept = button("accept", {10, 10}, {60, 40}, &dialog);
        accept.clicked.subscribe(accept, [&] {
            setActive(dialog, false);
            setActive(behind.node(), true);
        });
        player.play(1);
        player.tapAt({20, 20});
        clicks = 0;
        player.play(c.secondAfter);
        player.tapAt(c.secondAt);
        EXPECT_EQ(clicks, c.counts);
        player.play(.5);
        player.tapAt(c.secondAt);
        EXPECT_EQ(clicks, c.counts + 1) << "it isn't deaf for good";
        destroy(behind.node());
        destroy(dialog);
    }
}

TEST_F(WidgetsTest, EveryTapIsSeenAndADisabledButtonLooksDull) {
    Button& play = button("play", {10, 10});
    player.frames(1);
    ASSERT_EQ(screen.at(11, 30), "#ffffff");
    Display::current().press({20, 20});
    Display::current().release({20, 20});
    player.frames(1);
    EXPECT_NE(screen.at(11, 30), "#ffffff") << "it shrinks, though the finger has left already";
    player.play(.5);
    EXPECT_EQ(screen.at(11, 30), "#ffffff");

    play.setInteractable(false);
    player.frames(1);
    const std::string dull = screen.at(11, 30);
    EXPECT_NE(dull, "#ffffff");
    clicks = 0;
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(hitTest({20, 20}), &play.node()) << "still catches taps";
}

TEST_F(WidgetsTest, LooksFollowTheState) {
    Button& play = button("play", {10, 10});
    play.setLooks({.normal = drawn({"g"}), .pressed = drawn({"r"}), .disabled = drawn({"b"})});
    player.frames(1);
    EXPECT_EQ(screen.at(30, 30), "#00ff00");
    player.press({30, 30});
    player.frames(1);
    EXPECT_EQ(screen.at(30, 30), "#ff0000");
    player.release({30, 30});
    player.play(.5);
    EXPECT_EQ(screen.at(30, 30), "#00ff00");
    play.setInteractable(false);
    player.frames(1);
    EXPECT_EQ(screen.at(30, 30), "#0000ff");
}

TEST_F(WidgetsTest, APressEndsWithoutAClickWhenTheButtonIsHiddenOrSwitchedOff) {
    Button& play = button("play", {10, 10});
    const std::vector<std::pair<const char*, std::function<void(bool)>>> cases{
        {"hidden", [&](bool on) { setActive(play.node(), on); }},
        {"not interactable", [&](bool on) { play.setInteractable(on); }}};
    for (const auto& [name, turn] : cases) {
        player.press({20, 20});
        player.frames(1);
        turn(false);
        player.frames(1);
        turn(true);
        player.frames(1);
        player.release({20, 20});
        player.frames(2);
        EXPECT_EQ(clicks, 0) << name;
    }
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, AHandlerMayDestroyTheButton) {
    Button& close = button("close", {10, 10});
    close.clicked.subscribe(close, [&] { destroy(close.node()); });
    close.clicked.subscribe(close, [this] { clicks += 10; });
    player.tapAt({20, 20});
    player.frames(2);
    EXPECT_EQ(clicks, 1) << "the later handler went with its owner";
    EXPECT_EQ(hitTest({20, 20}), nullptr);
}

TEST_F(WidgetsTest, ButtonsWorkWithoutAPictureAndWithAlphaZero) {
    Node& bare = screen.box("bare", {100, 10}, {60, 40});
    Button& bareButton = add<Button>(bare);
    bareButton.clicked.subscribe(bareButton, [this] { ++clicks; });
    button("clear", {10, 10}).image->colour.alpha = 0;
    player.tapAt({110, 20});
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 2);
}

TEST_F(WidgetsTest, TheTopmostElementSwallowsTheTap) {
    button("below", {10, 10});
    Image& cover = screen.colourBox("cover", {0, 0}, {400, 300}, {0, 0, 0, 0});
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 1) << "a picture takes no taps until it's told to";
    cover.takesTaps = true;
    player.tapAt({20, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, WhatAClipCutsAwayIsNotTapped) {
    Node& window = screen.box("window", {0, 0}, {50, 50});
    add<Clip>(window);
    button("long", {10, 10}, {200, 30}, &window);
    player.tapAt({100, 20});
    EXPECT_EQ(clicks, 0);
    player.tapAt({40, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, AToggleTellsEveryRealChange) {
    Toggle& toggle = add<Toggle>(screen.box("sound", {10, 10}, {60, 40}));
    Node& on = Node::create("on", &toggle.node());
    toggle.onLook = on;
    std::vector<bool> told;
    toggle.changed.subscribe(toggle, [&](bool value) { told.push_back(value); });
    player.frames(1);
    EXPECT_FALSE(on.isActive());
    player.tapAt({20, 20});
    EXPECT_TRUE(on.isActive());
    toggle.setOn(true);
    toggle.setOn(false);
    EXPECT_EQ(told, (std::vector<bool>{true, false}));
}

TEST_F(WidgetsTest, WhatIsScaledToNothingTakesNoTaps) {
    button("below", {0, 0}, {100, 50});
    Node& hidden = screen.colourBox("hidden", {150, 50}, {40, 40}, red).node();
    get<Image>(hidden)->takesTaps = true;
    hidden.setScale({0, 1});
    player.tapAt({50, 25});
    EXPECT_EQ(clicks, 1);
}

struct ScrollTest : WidgetsTest {
    Node& window = screen.box("window", {0, 0}, {200, 100});
    Node& content = screen.box("content", {0, 0}, {600, 100}, &window);
    ScrollArea& area = add<ScrollArea>(window);
    std::vector<float> told;
    ScrollTest() {
        add<Clip>(window);
        area.content = content;
        area.changed.subscribe(area, [this](Vec2 at) { told.push_back(at.x); });
    }
};

TEST_F(ScrollTest, DraggingAButtonScrollsInsteadOfClicking) {
    button("tile", {100, 20}, {60, 40}, &content);
    player.tapAt({110, 30});
    EXPECT_EQ(clicks, 1);
    player.drag({110, 30}, {20, 30});
    player.frames(1);
    EXPECT_EQ(clicks, 1);
    EXPECT_GT(area.position().x, .1f);
}

// As a larger window does, or a list whose last rows go.
TEST_F(ScrollTest, ContentThatBecomesShorterStaysInSight) {
    player.frames(1);
    area.setPosition({1, 0});
    content.setSize({300, 100});
    player.frames(1);
    EXPECT_FLOAT_EQ(content.anchoredPosition().x, -100);
    content.setSize({150, 100});
    player.frames(1);
    EXPECT_FLOAT_EQ(content.anchoredPosition().x, 0);
}

TEST_F(ScrollTest, PositionRunsFromTheLeftAndChangesAreToldOnce) {
    player.frames(1);
    area.setPosition({.5f, 0});
    EXPECT_FLOAT_EQ(content.anchoredPosition().x, -200);
    area.setPosition({.5f, 0});
    area.setPosition({7, 0});
    EXPECT_FLOAT_EQ(content.anchoredPosition().x, -400);
    EXPECT_EQ(told, (std::vector<float>{.5f, 1}));
    content.setAnchoredPosition({0, 0});  // as a tween does
    player.frames(1);
    EXPECT_EQ(area.position().x, 0);
}

TEST_F(ScrollTest, ABarIsLinkedBothWays) {
    Node& track = screen.box("bar", {0, 120}, {200, 20});
    auto& bar = add<ScrollBar>(track);
    bar.handle = Node::create("handle", &track, filling());
    area.horizontalBar = bar;
    bar.changed.subscribe(area, [&](float value) { area.setPosition({value, 0}); });  // writes back
    player.frames(2);
    EXPECT_NEAR(bar.handle->size().x, 200 / 3.f, .1);
    area.setPosition({.25f, 0});
    EXPECT_FLOAT_EQ(bar.value(), .25f);
    player.tapAt({199, 130});
    EXPECT_FLOAT_EQ(area.position().x, 1);
    player.wheel({20, 20}, 1);
    player.frames(1);
    EXPECT_LT(bar.value(), 1);
}

TEST_F(WidgetsTest, OnePressOfTheBackKeyClosesOneThing) {
    Scope older, newer;
    std::string closed;
    onBackKey(older, [&] { return closed += "a", true; });
    onBackKey(newer, [&] { return closed += "b", true; });
    const Subscription idle = onBackKey(newer, [&] { return closed += "c", false; });
    player.backKey();
    player.frames(1);
    EXPECT_EQ(closed, "cb");
    removeBackKey(idle);
    newer.close();
    player.backKey();
    player.frames(1);
    EXPECT_EQ(closed, "cba");
}

TEST_F(WidgetsTest, ATextFieldTellsTheEndOfAnEditAndMayBeClearedThen) {
    Node& node = screen.box("field", {10, 10}, {200, 40});
    auto& field = add<TextField>(node);
    field.label = add<Text>(node);
    std::vector<std::string> told;
    field.edited.subscribe(field, [&](const std::string& text) {
        told.push_back(text);
        field.setText("");
    });
    Display& display = Display::current();
    display.type("lost");
    player.tapAt({20, 20});
    display.type("4");
    display.type("2");
    player.frames(1);
    EXPECT_EQ(field.text(), "42");
    display.pressEnter();
    player.frames(1);
    EXPECT_EQ(told, (std::vector<std::string>{"42"}));
    EXPECT_EQ(field.text(), "");
    EXPECT_EQ(field.label->text(), "");
}

// Taps on a popup that has not started are caught, but nobody uses it half-filled.
TEST_F(WidgetsTest, AFreshPopupCatchesTapsBeforeItWorks) {
    button("below", {10, 10});
    static Weak<Button> fresh;
    static int popupClicks;
    popupClicks = 0;
    registerTemplate("Popup", [](Node& root, const Json&) {
        add<Canvas>(root).reference = {400, 300};
        Node& node = Node::create("ok", &root, filling());
        add<Image>(node).takesTaps = true;
        Button& made = add<Button>(node);
        made.clicked.subscribe(made, [] { ++popupClicks; });
        fresh = made;
    });
    instantiate("Popup");
    EXPECT_EQ(hitTest({20, 20}), &fresh->node());
    Display::current().press({20, 20});
    Display::current().release({20, 20});
    player.frames(1);
    EXPECT_EQ(clicks + popupClicks, 0);
    player.tapAt({20, 20});
    EXPECT_EQ(popupClicks, 1);
}

}  // namespace
}  // namespace engine

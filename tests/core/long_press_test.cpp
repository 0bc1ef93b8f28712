#include "core/long_press.h"

#include "../engine/screen.h"

namespace {

class LongPressTest : public testing::Test {
protected:
    LongPressTest() {
        Image& image = screen.colourBox("Spin", {20, 20}, {60, 60}, red);
        image.takesTaps = true;
        button = add<Button>(image.node());
        auto& trigger = add<LongPressEventTrigger>(image.node());
        trigger.onClick.subscribe(trigger, [this] { events += "click "; });
        trigger.onLongPress.subscribe(trigger, [this] { events += "long "; });
        screen.frame();
    }
    AutoPlayer& player() { return screen.stage.player; }
    Screen screen;
    Weak<Button> button;
    std::string events;
    const Vec2 inside{50, 50}, outside{150, 50};
};

}  // namespace

TEST_F(LongPressTest, AShortPressClicksALongOneFiresOnceWhileHeld) {
    player().press(inside);
    player().play(.5);
    player().release(inside);
    player().frames(2);
    EXPECT_EQ(events, "click ");
    player().press(inside);
    player().play(1.2);
    EXPECT_EQ(events, "click long ");
    player().play(2);
    player().release(inside);
    player().frames(2);
    EXPECT_EQ(events, "click long ");
}

TEST_F(LongPressTest, SlidingOffEarlyClicks) {
    player().drag(inside, outside);
    player().play(2);
    EXPECT_EQ(events, "click ");
}

TEST_F(LongPressTest, HiddenWhilePressedItDoesNothingWhenItComesBack) {
    player().press(inside);
    player().frames(2);
    setActive(button->node(), false);
    player().frames(2);
    setActive(button->node(), true);
    player().play(3);
    player().release(inside);
    player().frames(2);
    EXPECT_EQ(events, "");
}

TEST_F(LongPressTest, RestsWithItsButton) {
    button->setInteractable(false);
    player().hold(button->node(), 2);
    player().tap(button->node());
    EXPECT_EQ(events, "");
    button->setInteractable(true);
    player().press(inside);
    player().frames(2);
    button->setInteractable(false);
    player().play(2);
    player().release(inside);
    EXPECT_EQ(events, "");
}

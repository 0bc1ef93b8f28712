// The pieces of the code-built screens, without a game behind them.
#include <gmock/gmock.h>

#include "core/sprite_frame_cache.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "fx/moved_sprite.h"
#include "paged_lobby/animated_sprite.h"
#include "paged_lobby/bars.h"
#include "paged_lobby/busy_indicator.h"
#include "paged_lobby/custom_label.h"
#include "ui/toggles.h"

using testing::ElementsAre;

namespace {

class Kit : public testing::Test {
protected:
    static Sprite frame(const std::string& name, int width, int height) {
        const std::vector<std::uint32_t> pixels(static_cast<std::size_t>(width * height), 0xffffffff);
        const Sprite sprite = Sprite::fromPixels(width, height, pixels, {.name = name});
        SpriteFrameCache::instance().changeSprite(name, sprite);
        return sprite;
    }
    Stage stage;
    Node& root = add<Canvas>(Node::create("Screen")).node();
};

}  // namespace

TEST_F(Kit, DigitLabelStandsItsPicturesSideBySide) {
    for (const char* glyph : {"dollar", "1", "2", "3", "4", "5", "comma", "period"})
        frame(std::string("f/") + glyph, 10, 20);
    CustomLabel& label = CustomLabel::labelWithFolderPathForGlyphs(&root, "f");
    label.setText("$1, 234.5");  // there is no picture for the space
    std::vector<std::string> names;
    std::vector<Vec2> places;
    for (const Node* glyph : label.node().children()) {
        names.push_back(glyph->name());
        places.push_back(glyph->anchoredPosition());
    }
    EXPECT_THAT(names, ElementsAre("dollar", "1", "comma", "2", "3", "4", "period", "5"));
    EXPECT_EQ(places[2], Vec2(25, -4));
    EXPECT_EQ(places[3], Vec2(35, 0));
    EXPECT_EQ(label.node().size(), Vec2(80, 20));
}

TEST_F(Kit, DigitLabelCountsUpAndShowsLessAtOnce) {
    CustomLabel& label =
        CustomLabel::labelWithFolderPathForGlyphs(&root, "unknown");  // the game's own letters
    const auto shown = [&] { return getBelow<Text>(label.node())->text(); };
    label.setCurrencyAmount(40);
    label.setCurrencyAmount(1'000'040, 1);
    stage.player.play(.5);
    EXPECT_THAT(shown(), testing::StartsWith("$5"));
    label.setCurrencyAmount(30, 1);
    stage.player.play(1);
    EXPECT_EQ(shown(), "$30");
    label.setNumberAmount(1'234'567.6);
    EXPECT_EQ(shown(), "1,234,568");
}

TEST_F(Kit, TallyWritesItsNumberIntoItsWords) {
    IncrementingLabel& tally = IncrementingLabel::create(&root);
    tally.labelFormat = "WIN: %@";
    tally.fractionMode = FractionMode::ALWAYS_SHOW_FRACTION;
    tally.setCurrentValue(1234);
    EXPECT_EQ(tally.label->text(), "WIN: 1,234.00");
    int ended = 0;
    tally.setTargetValue(0, 2, [&] { ++ended; });
    EXPECT_EQ(ended, 0);
    tally.setTargetValue(10, .2, [&] { ++ended; });
    stage.player.play(.3);
    EXPECT_EQ(tally.label->text(), "WIN: 10.00");
    EXPECT_EQ(ended, 1);
}

TEST_F(Kit, FramesTurnWhileTheyAreSeen) {
    std::vector<Sprite> frames{frame("a", 4, 4), frame("b", 4, 4), frame("c", 4, 4)};
    Image& image = AnimatedSprite::animatedSpriteWithFrameNames(root, frames, .5);
    std::string seen;
    for (int i = 0; i < 4; ++i) {
        seen += image.sprite().name();
        stage.player.play(.5);
    }
    EXPECT_EQ(seen, "abca");
    setActive(image.node(), false);
    stage.player.play(3);
    setActive(image.node(), true);
    EXPECT_EQ(image.sprite().name(), "b");
    stage.player.play(.55);
    EXPECT_EQ(image.sprite().name(), "c");
    AnimatedSprite::animatedSpriteWithFrameNames(root, {}, .5);  // nothing to show, nothing to turn
    stage.player.play(1);
    EXPECT_TRUE(stage.takeLog().empty());
}

TEST_F(Kit, NumberedFramesHaveTheirNames) {
    frame("digit-007", 4, 4);
    frame("digit-012", 4, 4);
    const Animation animation =
        Animation::animationWithImageName("digit", 3, std::vector<int>{7, 12, 13}, .1);
    ASSERT_EQ(animation.frameNames.size(), 3U);
    EXPECT_TRUE(animation.frameNames[0] && animation.frameNames[1]);
    EXPECT_FALSE(animation.frameNames[2]);
}

TEST_F(Kit, BarFillsBetweenItsTwoEnds) {
    frame("back", 100, 30);
    frame("fill", 20, 20);
    frame("cap", 4, 30);
    UI::ProgressBar& bar = UI::ProgressBar::progressBarWithBgImageName(root, "back", "fill", "cap", 10, 90);
    const Node &fill = *bar.node().findBelow("BarFillImage"), &cap = *bar.node().findBelow("BarCapImage");
    struct Case {
        double value, from, to;
        float width;
    };
    for (const Case& one :
         {Case{150, 100, 200, 40}, Case{500, 100, 200, 80}, Case{50, 100, 200, 0}, Case{7, 7, 7, 80}}) {
        bar.setValue(one.value, one.from, one.to);
        EXPECT_EQ(fill.isActive(), one.width > 0);
        EXPECT_EQ(fill.size().x, one.width);
        EXPECT_EQ(cap.anchoredPosition().x, 10 + one.width);
    }
}

TEST_F(Kit, ASwitchHasItsNewStateBeforeItTells) {
    frame("t-bg", 100, 40);
    frame("t-mask", 90, 30);
    frame("t-fg", 140, 30);
    frame("t-slider", 40, 40);
    std::string told;
    SlidingToggleButton& toggle = SlidingToggleButton::buttonWithImageName(
        root, "t", {}, false, [&](SlidingToggleButton& self) { told += self.isEnabled() ? "on " : "off "; });
    const Node& knob = *toggle.node().findBelow("_sliderImage");
    toggle.onTouchUp();
    toggle.onTouchUp();
    stage.player.frames(2);
    EXPECT_GT(knob.anchoredPosition().x, 30);  // it jumps to the far end and slides back
    stage.player.play(.2);
    EXPECT_EQ(told, "on off ");
    EXPECT_EQ(knob.anchoredPosition().x, 0);
    toggle.enable();
    EXPECT_EQ(knob.anchoredPosition().x, 60);
    EXPECT_EQ(told, "on off ");
}

TEST_F(Kit, ABoxTellsOnlyOfTaps) {
    frame("box-bg", 40, 40);
    int told = 0;
    Checkbox& box = Checkbox::checkboxWithImageName(root, "box", [&](Checkbox&) { ++told; });
    box.setChecked(true);
    EXPECT_EQ(told, 0);
    stage.player.tap("BgImage");
    EXPECT_FALSE(box.isChecked());
    EXPECT_EQ(told, 1);
}

TEST_F(Kit, AHiddenIndicatorLeavesNothingRunning) {
    for (int i = 1; i <= 12; ++i)
        frame("CommonScene-LoadingIcon-" + std::string(i < 10 ? "0" : "") + std::to_string(i), 8, 8);
    BusyIndicator& busy = BusyIndicator::create(root);
    busy.show();
    stage.player.play(.25);
    EXPECT_EQ(getBelow<Image>(busy.node())->sprite().name(), "CommonScene-LoadingIcon-03");
    busy.hide();
    stage.player.frames(2);
    EXPECT_EQ(livingCounts().routines, 0);
}

TEST_F(Kit, AMotionFilePicksTheFramesOfAnImage) {
    const std::string path = stage.folder() + "motion.xml";
    writeFile(path, R"(<Motion><source><Source frameRate="10" x="0" y="0"/></source>
        <Keyframe index="0"/><Keyframe index="5" x="1" firstFrame="2"/><Keyframe index="9" x="2" firstFrame="7"/></Motion>)");
    int ended = 0;
    Image& image = BaseAnimatedSprite::spriteWithFrameNames(
        root, {frame("a", 4, 4), frame("b", 4, 4)},
        {.animationFilePath = path, .onAnimationComplete = [&] { ++ended; }});
    EXPECT_EQ(image.sprite().name(), "a");
    stage.player.play(3);
    EXPECT_EQ(image.sprite().name(), "b");  // there is no seventh
    EXPECT_EQ(ended, 1);
    frame("window", 4, 4);
    const auto group =
        AnimatedMaskedSprite::spriteWithImageFrameNames(root, {{"a", path}, {"b", path}}, "window", {path});
    EXPECT_EQ(group.mask->node().childCount(), 2);
    EXPECT_EQ(group.images[1]->node().name(), "BaseAnimatedSprite_b_index_1");
}

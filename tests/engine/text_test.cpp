#include <filesystem>

#include "engine/fonts.h"
#include "engine/screen.h"
#include "engine/storage.h"

namespace engine {
namespace {

// The smallest box around all that is not background, from the lower left corner.
Box inkOf(const Screenshot& shot) {
    Vec2 low{1e6f, 1e6f}, high{-1, -1};
    for (int y = 0; y < shot.height; ++y) {
        for (int x = 0; x < shot.width; ++x) {
            if ((shot.rgba[std::size_t(y) * shot.width + x] & 0xffffff) == 0) continue;
            const Vec2 at{float(x), float(shot.height - 1 - y)};
            low = {std::min(low.x, at.x), std::min(low.y, at.y)};
            high = {std::max(high.x, at.x + 1), std::max(high.y, at.y + 1)};
        }
    }
    return {low, high - low};
}

struct Label {
    Screen screen;
    Text& text;
    explicit Label(const std::string& words, Vec2 size = {200, 100}, int fontSize = 20)
        : text(add<Text>(screen.box("label", {0, 0}, size), words, "", fontSize)) {}
    Box ink() {
        screen.frame();
        return inkOf(takeScreenshot());
    }
};

TEST(Text, StandsWhereItIsAligned) {
    Label label("HHH");
    for (int i = 0; i < 9; ++i) {
        label.text.align = static_cast<Align>(i);
        const Box ink = label.ink();
        const float spareX = 200 - ink.size.x, spareY = 100 - ink.size.y;
        EXPECT_NEAR(ink.corner.x, spareX * float(i % 3) / 2, 3) << i;
        EXPECT_NEAR(ink.corner.y, spareY * float(2 - i / 3) / 2, 7) << i;
    }
    label.text.align = Align::centre;
    const Box ink = label.ink();
    EXPECT_NEAR(ink.corner.y + ink.size.y / 2, 50, 1) << "capitals stand in the middle";
}

TEST(Text, PreferredSizeIsRightAtOnceAndGrowsWithLines) {
    Label label("Chips");
    const Vec2 one = label.text.preferredSize();
    const Box ink = label.ink();
    EXPECT_NEAR(one.x, ink.size.x, 4);
    label.text.setText("Chips\nChips");
    EXPECT_FLOAT_EQ(label.text.preferredSize().y, one.y * 2);
    EXPECT_FLOAT_EQ(label.text.preferredSize().x, one.x);
    label.text.setFontSize(40);
    EXPECT_NEAR(label.text.preferredSize().x, one.x * 2, .01);
}

TEST(Text, WrapsAtBlanksOrShrinksToFit) {
    Label label("many words that need several lines", {100, 100}, 16);
    EXPECT_GT(label.ink().size.x, 150) << "overflows across";
    label.text.wraps = true;
    EXPECT_LE(label.ink().size.x, 101);
    label.text.wraps = false;
    label.text.bestFitFrom = 2;
    label.text.bestFitTo = 60;
    const Box ink = label.ink();
    EXPECT_LE(ink.size.x, 101);
    EXPECT_GT(ink.size.x, 75) << "the largest that fits";
}

TEST(Text, TakesItsColourAndAlpha) {
    Label label("\u2588", {200, 100}, 80);  // a full block
    label.text.colour = red;
    label.text.renderAlpha = .5f;
    const Box ink = label.ink();
    EXPECT_EQ(label.screen.at(int(ink.corner.x + ink.size.x / 2), int(ink.corner.y + ink.size.y / 2)),
              "#800000");
}

TEST(Text, BrokenBytesAndStrangeLettersAreDrawnAsSomething) {
    Label label("\xff\xc3(\xe2\x82\xf0\x9f\x8e");
    EXPECT_GT(label.ink().size.x, 5);
}

void writeLook(const std::string& name, const std::string& document) {
    std::filesystem::create_directories(assetFolder() + "Fonts");
    const auto face = builtInFont();
    writeFile(assetFolder() + "Fonts/face.ttf", {reinterpret_cast<const char*>(face.data()), face.size()});
    writeFile(assetFolder() + "Fonts/" + name + ".json", document);
}

TEST(Font, ALookIsReadFromItsDocument) {
    Screen screen;
    writeLook(
        "shiny",
        R"({"typeface": "Fonts/face.ttf", "gradient": [[0, "#ff0000"], [0.5, "#ff0000"], [0.5, "#0000ff"], [1, "#0000ff"]],
                  "outline": {"colour": "#00ff00", "width": 0.1}})");
    add<Text>(screen.box("label", {0, 0}, {200, 100}), "I", "shiny", 80);
    screen.frame();
    const Box ink = inkOf(takeScreenshot());
    const int middle = int(ink.corner.x + ink.size.x / 2);
    EXPECT_EQ(screen.at(middle, 70), "#ff0000");
    EXPECT_EQ(screen.at(middle, 30), "#0000ff");
    EXPECT_EQ(screen.at(int(ink.corner.x) + 3, 50), "#00ff00");
}

TEST(Font, AShadowLiesWholeBesideItsLetters) {
    Label label("I", {200, 100}, 40);
    const Box letter = label.ink();
    for (const int right : {-1, 1}) {
        const std::string name = right > 0 ? "right" : "left";
        writeLook(name, R"({"typeface": "Fonts/face.ttf", "shadow": {"colour": "#0000ff", "y": 0.25, "x": )" +
                            std::to_string(right) + "}}");
        label.text.setFont(name);
        const Box both = label.ink();
        EXPECT_EQ(both.size, letter.size + Vec2(40, 10));
        const int middle = int(letter.corner.x + letter.size.x / 2);
        EXPECT_EQ(label.screen.at(middle, 50), "#ffffff");
        EXPECT_EQ(label.screen.at(middle + 40 * right, 60), "#0000ff");
    }
}

// As dialogs are before they pop in.
TEST(Font, ATextShrunkToNothingDrawsNothingNorDoBlanks) {
    Label label("words");
    label.text.node().setScale({1, 0});
    EXPECT_LT(label.ink().size.x, 0);
    label.text.node().setScale(1);
    EXPECT_GT(label.ink().size.x, 0);
    label.text.setText("  ");
    EXPECT_LT(label.ink().size.x, 0);
}

TEST(Font, OneThatIsNotPackagedDrawsNothingAndIsLoggedOnce) {
    Label label("words");
    label.text.setFont("nowhere");
    label.screen.stage.takeLog();
    EXPECT_LT(label.ink().size.x, 0);
    label.ink();
    EXPECT_EQ(label.screen.stage.takeLog().size(), 1u);
    EXPECT_EQ(label.text.preferredSize(), Vec2{});
}

}  // namespace
}  // namespace engine

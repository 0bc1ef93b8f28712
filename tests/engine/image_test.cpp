#include <set>

#include "engine/display_parts.h"
#include "engine/screen.h"
#include "engine/templates.h"

namespace engine {
namespace {

TEST(Image, IsPlainUntilItGetsASpriteAndEmptyWhenThatIsMissing) {
    Screen screen;
    Image& image = screen.colourBox("box", {10, 10}, {20, 20}, red);
    screen.frame();
    EXPECT_EQ(screen.at(10, 10), "#ff0000");
    EXPECT_EQ(screen.at(29, 29), "#ff0000");
    EXPECT_EQ(screen.at(30, 29), "#000000");
    EXPECT_EQ(screen.at(9, 10), "#000000");

    image.setSprite({});
    screen.frame();
    EXPECT_EQ(screen.at(15, 15), "#000000");
    EXPECT_EQ(image.node().size(), (Vec2{20, 20}));

    image.setSprite(drawn({"w"}));
    screen.frame();
    EXPECT_EQ(screen.at(15, 15), "#ff0000") << "the colour is multiplied in";

    image.clearSprite();
    image.colour = blue;
    screen.frame();
    EXPECT_EQ(screen.at(15, 15), "#0000ff");
}

TEST(Image, KnowsNativeSizesOnly) {
    Screen screen;
    Image& image = screen.colourBox("box", {0, 0}, {7, 7}, white);
    image.setNativeSize();
    EXPECT_EQ(image.node().size(), (Vec2{7, 7})) << "no picture: nothing changes";
    image.setSprite(drawn({"rrgg", "rrgg"}, {.name = "half", .density = 2}));
    image.setNativeSize();
    EXPECT_EQ(image.node().size(), (Vec2{2, 1}));
    screen.frame();
    EXPECT_EQ(screen.at(0, 0), "#ff0000");
    EXPECT_EQ(screen.at(1, 0), "#00ff00");
    EXPECT_EQ(screen.at(2, 0), "#000000");
}

TEST(Image, ThreeAlphasAreMultipliedAndOnlyTheGroupsReachesBelow) {
    Screen screen;
    Image& outer = screen.colourBox("outer", {0, 0}, {40, 40}, white);
    Image& inner = screen.colourBox("inner", {60, 0}, {20, 20}, white, &outer.node());
    outer.renderAlpha = .5f;
    screen.frame();
    EXPECT_EQ(screen.at(5, 5), "#808080");
    EXPECT_EQ(screen.at(65, 5), "#ffffff");

    add<GroupFader>(outer.node()).alpha = .5f;
    outer.colour.alpha = .5f;
    screen.frame();
    EXPECT_EQ(screen.at(5, 5), "#202020");
    EXPECT_EQ(screen.at(65, 5), "#808080");
    EXPECT_EQ(inner.colour.alpha, 1);
}

TEST(Image, FillsFromTheLeftAndKeepsItsAspect) {
    Screen screen;
    Image& bar = screen.colourBox("bar", {0, 0}, {100, 10}, white);
    bar.setSprite(drawn({"gggg"}));
    bar.fill = .25f;
    Image& picture = screen.colourBox("picture", {0, 40}, {60, 20}, white);
    picture.setSprite(drawn({"rr", "rr"}));
    picture.keepsAspect = true;
    screen.frame();
    EXPECT_EQ(screen.at(24, 5), "#00ff00");
    EXPECT_EQ(screen.at(25, 5), "#000000");
    EXPECT_EQ(screen.at(19, 50), "#000000");
    EXPECT_EQ(screen.at(20, 50), "#ff0000");
    EXPECT_EQ(screen.at(39, 50), "#ff0000");
    EXPECT_EQ(screen.at(40, 50), "#000000");

    bar.fill = 7;  // clamped
    screen.frame();
    EXPECT_EQ(screen.at(99, 5), "#00ff00");
    EXPECT_EQ(screen.at(100, 5), "#000000");
}

TEST(Image, BordersKeepTheirSizeWhenItIsStretched) {
    Screen screen;
    Image& image = screen.colourBox("panel", {0, 0}, {100, 60}, white);
    image.setSprite(drawn({"rrgrr", "rrgrr", "ggbgg", "rrgrr", "rrgrr"}, {.borders = {2, 2, 2, 2}}));
    screen.frame();
    EXPECT_EQ(screen.at(1, 1), "#ff0000");
    EXPECT_EQ(screen.at(2, 1), "#00ff00");
    EXPECT_EQ(screen.at(97, 58), "#00ff00");
    EXPECT_EQ(screen.at(98, 58), "#ff0000");
    EXPECT_EQ(screen.at(2, 2), "#0000ff");
    EXPECT_EQ(screen.at(97, 57), "#0000ff");
}

// Of a large picture the clear and the opaque parts are drawn in other ways than the rest.
TEST(Image, EveryPixelOfALargePictureComesToItsPlace) {
    constexpr int width = 190, height = 90, left = -7, top = 21;
    const auto letterAt = [](int x, int y) { return "r....gbwwww"[(x / 9 + y / 13) % 11]; };
    std::vector<std::string> rows(height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) rows[y] += letterAt(x, y);
    }
    Screen screen;
    screen.colourBox("below", {0, 0}, {200, 100}, red);
    Image& picture = screen.colourBox("picture", {left, 100 - top - height}, {width, height}, white);
    picture.setSprite(drawn(rows));
    screen.frame();
    const Screenshot shot = takeScreenshot();
    for (int y = 0; y < 100 - top; ++y) {
        for (int x = -left; x < width; ++x) {
            const char letter = letterAt(x, y);
            const Colour wanted = letter == 'g' ? green : letter == 'b' ? blue : letter == 'w' ? white : red;
            ASSERT_EQ(shot.at(left + x, top + y), wanted) << x << ", " << y;
        }
    }
}

// Scaling pictures is the dear part of drawing: a zoom must not do it in every frame, nor beyond reason.
TEST(Image, AGrowingPictureIsPreparedInAFewSizes) {
    Screen screen;
    Image& image = screen.colourBox("tile", {0, 0}, {100, 100}, white);
    image.setSprite(drawn(std::vector<std::string>(100, std::string(100, 'g'))));
    std::set<std::uint64_t> bitmaps;
    for (float scale = .5f; scale < 40; scale *= 1.03f) {
        image.node().setScale(scale);
        screen.frame();
        const Quad& quad = Display::current().parts().compositor.quads().at(0);
        bitmaps.insert(quad.bitmap->id);
        ASSERT_LE(quad.bitmap->width, 300) << "at scale " << scale;
    }
    EXPECT_LE(bitmaps.size(), 4u);
    EXPECT_EQ(screen.at(150, 50), "#00ff00");
}

TEST(Image, TurnsCounterClockwiseAboutItsPivot) {
    Screen screen;
    Image& hand = screen.colourBox("hand", {100, 20}, {50, 10}, white);
    hand.setSprite(drawn({"rrrrb"}));
    hand.node().setRotation(90);
    screen.frame();
    EXPECT_EQ(screen.at(95, 25), "#ff0000");
    EXPECT_EQ(screen.at(95, 65), "#0000ff");
    EXPECT_EQ(screen.at(130, 25), "#000000");
}

TEST(Clip, CutsMaskableDescendantsAndNestedOnesIntersect) {
    Screen screen;
    Node& outer = screen.box("outer", {20, 20}, {40, 40});
    Node& inner = screen.box("inner", {20, 20}, {40, 40}, &outer);
    add<Clip>(outer);
    add<Clip>(inner);
    Image& cut = screen.colourBox("cut", {-100, -100}, {200, 200}, green, &inner);
    screen.frame();
    EXPECT_EQ(screen.at(40, 40), "#00ff00");
    EXPECT_EQ(screen.at(59, 59), "#00ff00");
    EXPECT_EQ(screen.at(60, 60), "#000000");
    EXPECT_EQ(screen.at(39, 45), "#000000");

    cut.maskable = false;
    screen.frame();
    EXPECT_EQ(screen.at(70, 70), "#00ff00");
}

TEST(Clip, TurnsWithItsNode) {
    Screen screen;
    Node& window = screen.box("window", {100, 20}, {60, 10});
    add<Clip>(window);
    window.setRotation(45);
    screen.colourBox("cut", {-100, -100}, {300, 300}, green, &window);
    screen.frame();
    EXPECT_EQ(screen.at(115, 42), "#00ff00");
    EXPECT_EQ(screen.at(135, 30), "#000000") << "beside the turned window, inside the box around it";
}

TEST(Mask, CutsToTheShapeOfItsPictureWithoutDrawingIt) {
    Screen screen;
    Image& shape = screen.colourBox("shape", {20, 20}, {40, 40}, white);
    shape.setSprite(drawn({"w.", ".."}));
    add<Mask>(shape.node());
    Image& below = screen.colourBox("below", {-50, -50}, {200, 200}, red, &shape.node());
    screen.frame();
    EXPECT_EQ(screen.at(25, 55), "#ff0000") << "the opaque quarter";
    EXPECT_EQ(screen.at(55, 25), "#000000");
    EXPECT_EQ(screen.at(70, 70), "#000000");
    setActive(below.node(), false);
    screen.frame();
    EXPECT_EQ(screen.at(25, 55), "#000000");
    copyLook(shape.node(), shape.node().parent());
    screen.frame();
    EXPECT_EQ(screen.at(25, 55), "#000000") << "nor does a copy draw it";
}

TEST(Polyline, ClosesTheCornersOfABoxAndIsNotCut) {
    Screen screen;
    Node& node = screen.box("lines", {20, 20}, {60, 40});
    add<Clip>(node);
    auto& line = add<Polyline>(node);
    line.points = {{0, 0}, {60, 0}, {60, -40}, {0, -40}, {0, 0}};
    line.thickness = 4;
    line.colour = red;
    screen.frame();
    EXPECT_EQ(screen.at(18, 61), "#ff0000") << "upper left corner";
    EXPECT_EQ(screen.at(81, 18), "#ff0000") << "lower right corner";
    EXPECT_EQ(screen.at(50, 40), "#000000");
    EXPECT_EQ(screen.at(50, 63), "#000000");
}

TEST(Sprite, BytesThatAreNoPictureAreLoggedAndEmpty) {
    Screen screen;
    screen.stage.takeLog();
    EXPECT_FALSE(Sprite::decode("not a picture", {.name = "friend"}));
    const auto log = screen.stage.takeLog();
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].find("friend"), std::string::npos);
}

TEST(Sprite, PartsComeFromTheBottomLeftAndNeverReachBeyondThePicture) {
    const Sprite sheet = drawn({"rg", "bw"}, {.name = "sheet"});
    Screen screen;
    Image& image = screen.colourBox("box", {0, 0}, {10, 10}, white);
    image.setSprite(sheet.part({{0, 0}, {1, 1}}, "blue"));
    EXPECT_EQ(image.sprite().name(), "blue");
    screen.frame();
    EXPECT_EQ(screen.at(5, 5), "#0000ff");
    for (const Box& wrong :
         {Box{{1, 1}, {2, 1}}, Box{{-1, 0}, {1, 1}}, Box{{0, 0}, {0, 1}}, Box{{0, 0}, {1, 1e9f}}}) {
        EXPECT_THROW(sheet.part(wrong, "wrong"), std::out_of_range);
    }
    EXPECT_THROW(sheet.part({{0, 0}, {2, 1}}, "row").part({{1, 0}, {1, 2}}, "wrong"), std::out_of_range);
}

}  // namespace
}  // namespace engine

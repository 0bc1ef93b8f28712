#include "engine/picture.h"

#include <cmath>

#include "engine/awake_pictures.h"
#include "engine/screen.h"
#include "outside_fixture.h"

namespace engine {
namespace {

TEST(Picture, PixelsOfAFileAreInMemoryOnlyWhileItGetsNewSizes) {
    Screen screen;
    Image& image = screen.colourBox("picture", {0, 0}, {20, 10}, white);
    image.setSprite(Sprite::decode(pictureFile(400, 200), {.name = "red"}));
    std::weak_ptr<const Bitmap> pixels = image.sprite().picture()->pixels();
    for (const Vec2 size : {Vec2{20, 10}, Vec2{60, 30}}) {
        image.node().setSize(size);
        screen.frame();
        EXPECT_EQ(screen.at(int(size.x) - 1, int(size.y) - 1), "#ff0000");
        screen.stage.player.play(5);
        EXPECT_TRUE(pixels.expired());
        EXPECT_EQ(screen.at(int(size.x) - 1, int(size.y) - 1), "#ff0000");
    }
}

// Else the frame that opens a panel waits until all its pictures are decoded.
TEST(Picture, WhatIsAboutToBeShownStaysDecoded) {
    Screen screen;
    const Sprite sprite = Sprite::decode(pictureFile(40, 20), {.name = "panel"});
    screen.stage.player.play(5);
    ASSERT_TRUE(sprite.picture()->isAsleep());
    AwakePictures awake;
    awake.wake(std::vector{sprite, Sprite{}, sprite});
    screen.stage.player.play(5);
    EXPECT_FALSE(sprite.picture()->isAsleep());
    awake.letGo();
    screen.stage.player.play(5);
    EXPECT_TRUE(sprite.picture()->isAsleep());
}

// A size for each frame would cost more than all the rest of it.
TEST(Picture, WhatPulsesIsPreparedInFewSizes) {
    for (const bool isMask : {false, true}) {
        Screen screen;
        Image& image = screen.colourBox("pulsing", {0, 0}, {150, 90}, white);
        image.setSprite(Sprite::decode(pictureFile(600, 300), {.name = "light"}));
        if (isMask) add<Mask>(image.node());
        screen.colourBox("below", {0, 0}, {200, 100}, red, &image.node());
        for (int frame = 0; frame < 200; ++frame) {
            image.node().setScale(1 + .1f * std::cos(static_cast<float>(frame) * .05f));
            screen.frame();
        }
        EXPECT_LE(image.sprite().picture()->scaled.size(), 3U) << isMask;
    }
}

// A few kilobytes may claim a quarter of a gigabyte, and a lobby has 147 tiles.
TEST(Picture, GiantsKeepTheirSizeButFewPixels) {
    const std::string file = pictureFile(5000, 1000);
    const std::size_t before = Bitmap::totalBytes();
    Screen screen;
    Image& image = screen.colourBox("picture", {0, 0}, {20, 10}, white);
    image.setSprite(Sprite::decode(file, {.name = "giant", .density = 2}));
    EXPECT_LT(Bitmap::totalBytes() - before, 2u << 20);
    EXPECT_NEAR(image.sprite().size().x, 2500, 1);
    EXPECT_NEAR(image.sprite().size().y, 500, 3);
    screen.frame();
    EXPECT_EQ(screen.at(19, 9), "#ff0000");

    const Sprite sheet = Sprite::decode(file, {.name = "sheet"}, Sprite::Use::sheet);
    EXPECT_EQ(sheet.part({{4900, 900}, {100, 100}}, "last").size(), (Vec2{100, 100}));
}

TEST(Picture, PixelsWithoutAFileStay) {
    Screen screen;
    Image& image = screen.colourBox("picture", {0, 0}, {20, 10}, white);
    image.setSprite(drawn({"rr", "rr"}));
    screen.frame();
    screen.stage.player.play(5);
    image.node().setSize({40, 20});
    screen.frame();
    EXPECT_EQ(screen.at(39, 19), "#ff0000");
}

}  // namespace
}  // namespace engine

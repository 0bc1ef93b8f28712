#include "core/sprite_frame_cache.h"

#include "../engine/outside_fixture.h"
#include "../engine/screen.h"
#include "core/game_controller.h"
#include "core/plist.h"
#include "core/ui_utils.h"
#include "engine/sheet_frame.h"
#include "engine/storage.h"

namespace {

std::string sheet(const std::string& format, const std::string& frames) {
    return "<?xml version=\"1.0\"?><!DOCTYPE plist PUBLIC \"-//X\" \"http://nowhere/x.dtd\"><plist "
           "version=\"1.0\">"
           "<dict><key>frames</key><dict>" +
           frames + "</dict><key>metadata</key><dict><key>format</key><integer>" + format +
           "</integer></dict></dict></plist>";
}
std::string frame(const std::string& name, const std::string& rect, const std::string& full,
                  bool turned = false) {
    return "<key>" + name + "</key><dict><key>frame</key><string>" + rect +
           "</string><key>offset</key><string>{1,-2}</string><key>rotated</key>" +
           (turned ? "<true/>" : "<false/>") + "<key>sourceSize</key><string>" + full + "</string></dict>";
}

// What a sprite shows, rows from the top, a letter a pixel.
std::string pixelsOf(Screen& screen, const Sprite& sprite) {
    Image& image = add<Image>(screen.box("Frame", {0, 0}, sprite.size()), sprite);
    screen.frame();
    std::string text;
    for (int y = int(sprite.size().y) - 1; y >= 0; --y) {
        for (int x = 0; x < int(sprite.size().x); ++x) {
            const std::string colour = screen.at(x, y);
            text += colour == "#ff0000" ? 'r' : colour == "#00ff00" ? 'g' : colour == "#0000ff" ? 'b' : '.';
        }
        text += '/';
    }
    destroy(image.node());
    return text;
}

class SheetTest : public testing::Test {
protected:
    ~SheetTest() override {
        for (const char* name : {"a", "b"}) cache.removeSpriteFramesFromFile(name);
    }
    Sprite frameOf(const std::string& key) {
        const SpriteFrame* found = cache.getKeySprite(key);
        return found ? found->sprite : Sprite();
    }
    Screen screen;
    SpriteFrameCache& cache = SpriteFrameCache::instance();
    const Sprite picture = drawn({"rg.", "bb.", "..."});
};

}  // namespace

TEST_F(SheetTest, FramesGetTheirMarginsBack) {
    cache.addSpriteFramesWithFile(sheet("2", frame("one.png", "{{0,0},{2,2}}", "{4,4}")), picture, "a");
    EXPECT_EQ(pixelsOf(screen, frameOf("one")), "..../.rg./.bb./..../");
    EXPECT_EQ(frameOf("one.png").name(), "one.png");
    EXPECT_EQ(cache.getKeySprite("one")->offset, Vec2(1, -2));
    EXPECT_FALSE(cache.getKeySprite("one.png.old"));
}

TEST_F(SheetTest, TurnedFramesStandUpright) {
    // Upright it is two high: red above, green below; stored a quarter turn clockwise.
    const Sprite stored = drawn({"gr"});
    cache.addSpriteFramesWithFile(sheet("2", frame("tall.png", "{{0,0},{1,2}}", "{1,2}", true)), stored, "a");
    EXPECT_EQ(pixelsOf(screen, frameOf("tall")), "r/g/");
    EXPECT_EQ(pixelsOf(screen, sheetFrame(stored, {{0, 0}, {2, 1}}, {3, 4}, StoredAs::turned, "x")),
              ".../.r./.g./.../");
}

TEST_F(SheetTest, TheThirdFormatKeepsFramesTrimmed) {
    const std::string entry =
        "<key>f.png</key><dict><key>textureRect</key><string>{{0,1},{9,9}}</string><key>spriteSize</key>"
        "<string>{2,1}</string><key>spriteOffset</key><string>{0,0}</string><key>spriteSourceSize</key>"
        "<string>{8,8}</string><key>textureRotated</key><false/></dict>";
    cache.addSpriteFramesWithFile(sheet("3", entry), picture, "a");
    EXPECT_EQ(pixelsOf(screen, frameOf("f")), "bb/");
    cache.addSpriteFramesWithFile(sheet("1", frame("old.png", "{{0,0},{2,2}}", "{4,4}")), picture, "b");
    ASSERT_TRUE(cache.getKeySprite("old"));
    EXPECT_FALSE(frameOf("old"));
}

TEST_F(SheetTest, BadSheetsAddNothing) {
    const std::string good = frame("good.png", "{{0,0},{1,1}}", "{1,1}");
    for (const std::string& bad :
         {frame("x.png", "{{2,2},{2,2}}", "{2,2}"), frame("x.png", "{{-1,0},{1,1}}", "{1,1}"),
          frame("x.png", "{{0,0},{1,1}}", "{90000,90000}"), frame("x.png", "{{nan,0},{1,1}}", "{1,1}"),
          frame("x.png", "{{0,0}}", "{1,1}"), std::string("<key>x.png</key><data>AA</data>"),
          std::string("<key>x.png</key>")}) {
        EXPECT_ANY_THROW(cache.addSpriteFramesWithFile(sheet("2", good + bad), picture, "a")) << bad;
        EXPECT_FALSE(cache.getKeySprite("good")) << bad;
    }
    std::string deep;
    for (int i = 0; i < 10000; ++i) deep += "<key>a</key><dict>";
    for (int i = 0; i < 10000; ++i) deep += "</dict>";
    EXPECT_ANY_THROW(PList::LoadText("<plist><dict>" + deep + "</dict></plist>"));
}

TEST_F(SheetTest, FramesShareTheSheetsPixelsAndCanBeChanged) {
    cache.addSpriteFramesWithFile(
        sheet("2", frame("a.png", "{{0,0},{2,2}}", "{4,4}") + frame("b.png", "{{0,0},{1,2}}", "{1,2}", true)),
        picture, "a");
    const Sprite a = frameOf("a");
    EXPECT_EQ(a.picture(), picture.picture());
    EXPECT_EQ(frameOf("b").picture(), picture.picture());
    EXPECT_EQ(a.size(), Vec2(4, 4));
    EXPECT_EQ(pixelsOf(screen, a.part({{1, 1}, {2, 1}}, "row")), "bb/");
    EXPECT_EQ(pixelsOf(screen, a.part({{1, 1}, {2, 1}}, "row").scaled(4, 2)), "bbbb/bbbb/");
    auto pixels = a.pixels();
    pixels[0] = 0xff0000ff;
    cache.changeSprite("a", Sprite::fromPixels(4, 4, pixels, {.name = "changed"}));
    EXPECT_EQ(pixelsOf(screen, frameOf("a.png")), "r.../.rg./.bb./..../");
    EXPECT_EQ(cache.getKeySprite("a")->offset, Vec2(1, -2));
}

TEST_F(SheetTest, SheetsThatAreNotPackedNamePicturesOfTheKit) {
    makeFolder(assetFolder() + "Sprites");
    writeFile(assetFolder() + "pictures.json", R"({"Sprites/Pane-Close":{"sameAs":"Sprites/close"}})");
    writeFile(assetFolder() + "Sprites/close.png", pictureFile(3, 2));
    cache.addSpriteFramesWithFile("Pane-SpriteSheet");
    EXPECT_EQ(UIUtils::getKeySprite("Pane-Close.png").size(), Vec2(3, 2));
    EXPECT_EQ(UIUtils::getKeySprite("Pane-Close").name(), "Pane-Close");
}

TEST_F(SheetTest, ASheetLoadsOnceAndKeepsWhatOthersBrought) {
    cache.addSpriteFramesWithFile(sheet("2", frame("f.png", "{{0,0},{1,1}}", "{1,1}")), picture, "a");
    cache.addSpriteFramesWithFile(sheet("2", frame("new.png", "{{0,0},{1,1}}", "{1,1}")), picture, "a");
    EXPECT_FALSE(cache.getKeySprite("new"));
    cache.addSpriteFramesWithFile(sheet("2", frame("f.png", "{{1,0},{1,1}}", "{1,1}")), picture, "b");
    const Sprite held = frameOf("f");
    EXPECT_EQ(pixelsOf(screen, held), "r/");
    cache.removeSpriteFramesFromFile("a");
    EXPECT_FALSE(cache.getKeySprite("f"));
    EXPECT_EQ(pixelsOf(screen, held), "r/");
}

// ---- Code-built screens

TEST_F(SheetTest, ButtonsWearTheFramesOfTheirKey) {
    cache.addSpriteFramesWithFile(sheet("2", frame("go.png", "{{0,0},{1,1}}", "{1,1}") +
                                                 frame("go-touched.png", "{{1,0},{1,1}}", "{1,1}") +
                                                 frame("up-normal.png", "{{0,1},{2,1}}", "{2,1}")),
                                  picture, "a");
    Button& button = UIUtils::createButton(&screen.root, "go");
    EXPECT_EQ(button.looks().normal.name(), "go.png");
    EXPECT_EQ(button.looks().pressed.name(), "go-touched.png");
    EXPECT_FALSE(button.looks().disabled);
    EXPECT_EQ(button.node().size(), Vec2(1, 1));
    EXPECT_TRUE(button.image->takesTaps);
    UIUtils::changeButtonImage(button, "up");
    EXPECT_EQ(button.node().size(), Vec2(2, 1));
    EXPECT_EQ(UIUtils::createImageWithFile(&screen.root, "go.png").sprite().name(), "go.png");
    EXPECT_FALSE(UIUtils::createImageWithFile(&screen.root, "nothing").isPlain());
}

TEST_F(SheetTest, PiecesHangAtTheUpperLeftCorner) {
    const Image& image = UIUtils::createImage(&screen.root, picture);
    EXPECT_EQ(image.node().place().pivot, Vec2(0, 1));
    EXPECT_EQ(image.node().place().anchorMin, Vec2(0, 1));
    EXPECT_FALSE(image.takesTaps || image.maskable);
    EXPECT_TRUE(UIUtils::createImage(&screen.root, {}).isPlain());
    EXPECT_EQ(UIUtils::createText(&screen.root).align, Align::upperLeft);
    EXPECT_EQ(UIUtils::createText(&screen.root, "", {1, 1}).node().place().pivot, Vec2(1, 1));
    EXPECT_EQ(UIUtils::createPanel(&screen.root).size(), screen.root.size());
}

TEST(UIUtils, ScreensShowWholeAndBackgroundsCoverAnyWindow) {
    for (const Vec2 window : {Vec2{1366, 768}, {1024, 768}, {900, 1400}, {2560, 720}}) {
        Screen screen(window);
        const Canvas &front = UIUtils::createCanvas(false, 0), &back = UIUtils::createCanvas(true, 3);
        EXPECT_EQ(front.order, 1);
        EXPECT_EQ(back.order, 3);
        const Vec2 all = front.node().size(), part = back.node().size();
        EXPECT_TRUE(all.x > 1023.9f && all.y > 767.9f) << all.x << " x " << all.y;
        EXPECT_TRUE(part.x < 1024.1f && part.y < 768.1f) << part.x << " x " << part.y;
    }
}

TEST_F(SheetTest, BytesThatAreNoPictureChangeNothing) {
    Image& image = UIUtils::createImage(&screen.root, picture);
    writeFile(dataFolder() + "friend.png", "<html>");
    UIUtils::loadImage(image, dataFolder() + "friend.png", true);
    UIUtils::loadImage(image, dataFolder() + "absent.png", true);
    EXPECT_EQ(image.sprite().size(), picture.size());
}

TEST_F(SheetTest, ADownloadedSheetTellsHowItWent) {
    settings().setText("serverHost", "localhost:1");
    add<GameController>(Node::create("Controller"));
    const std::string path = dataFolder() + "art/sheet.plist";
    makeFolder(dataFolder() + "art");
    std::string told;
    const auto load = [&] {
        UIUtils::loadPListFromPath(path, [&] { told += "here "; }, [&] { told += "failed "; });
        screen.stage.player.frames(2);
    };
    load();
    writeFile(path, sheet("2", frame("d.png", "{{0,0},{3,2}}", "{3,2}")));
    load();
    writeFile(dataFolder() + "art/sheet.png", pictureFile(3, 2));
    load();
    EXPECT_EQ(told, "failed failed here ");
    EXPECT_TRUE(cache.getKeySprite("d"));
    cache.removeSpriteFramesFromFile(path);
    GameController::ResetGame();
}

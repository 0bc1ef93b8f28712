// Effects from a sprite sheet and motion files, as they lie in the folder of the effects package.
#include "fx/sheet_effect.h"

#include <gmock/gmock.h>

#include "core/game_controller.h"
#include "core/sprite_frame_cache.h"
#include "engine/graphics.h"
#include "engine/stage.h"
#include "engine/storage.h"

namespace {

class SheetEffects : public testing::Test {
protected:
    SheetEffects() {
        settings().setText("serverHost", "localhost:1");
        add<GameController>(Node::create("Controller"));
        makeFolder(folder);
        takeScreenshot().savePng(folder + "LevelUpVFX-SpriteSheet-hd.png");
        std::string frames;
        for (const char* name : {"RadialBurst", "RadialBurstMask", "ThickShockRing"}) {
            frames += "<key>LevelUpVFX-" + std::string(name) +
                      ".png</key><dict><key>frame</key><string>{{0,0},{8,8}}</string><key>offset</key>"
                      "<string>{0,0}</string><key>rotated</key><false/><key>sourceSize</key><string>{8,8}</"
                      "string></dict>";
            writeFile(folder + "LevelUpVFX-" + name + ".xml",
                      R"(<Motion><Keyframe index="3" x="5"/></Motion>)");
        }
        writeFile(folder + "LevelUpVFX-SpriteSheet-hd.plist",
                  "<plist><dict><key>frames</key><dict>" + frames +
                      "</dict><key>metadata</key><dict><key>format</key><integer>2</integer></dict></dict></"
                      "plist>");
    }
    ~SheetEffects() override { GameController::ResetGame(); }
    static bool hasFrames() {
        return SpriteFrameCache::instance().getKeySprite("LevelUpVFX-RadialBurst.png");
    }

    Stage stage{{.window = {64, 64}}};
    const std::string folder = dataFolder() + "VFXAssets/";
    Node& root = Node::create("Root");
};

}  // namespace

TEST_F(SheetEffects, ShowsItsPartsAndKeepsTheFramesForTheLastThatUsesThem) {
    UI::VFX& first = UI::playLevelUpVFX(root);
    UI::VFX& second = UI::playLevelUpVFX(root);
    stage.player.frames(3);
    ASSERT_EQ(first.node().childCount(), 2);
    EXPECT_TRUE(get<Mask>(*first.node().child(0)));
    EXPECT_EQ(first.node().child(0)->childCount(), 1);
    first.OnExit();
    stage.player.frames(1);
    EXPECT_TRUE(hasFrames());
    second.OnExit();
    stage.player.frames(1);
    EXPECT_FALSE(hasFrames());
}

TEST_F(SheetEffects, LeavesNothingWhenItGoesBeforeItsSheetHasCome) {
    UI::playLevelUpVFX(root).OnExit();
    stage.player.frames(3);
    EXPECT_FALSE(hasFrames());
}

TEST_F(SheetEffects, EachPlainPictureTellsOfItsEndAndAMaskedOneOnlyWhenItIsTheFirst) {
    UI::VFX& effect = UI::VFX::create(root);
    int ended = 0;
    effect.onAnimationComplete = [&] { ++ended; };
    const UI::EffectPart part = UI::EffectPart::named("LevelUpVFX-ThickShockRing");
    effect.addAnimatedSprite(part, false);
    effect.addAnimatedSprite(part, false);
    effect.addAnimatedMaskedSprite({part}, part, false);
    stage.player.play(.3);
    EXPECT_EQ(ended, 2);
}

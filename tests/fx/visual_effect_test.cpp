// Effects from composition files: what a frame shows, how time goes on, and what broken files do.
#include <gmock/gmock.h>

#include "core/sprite_frame_cache.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "fx/visual_effect_manager.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

std::string layer(int index, const std::string& name, const std::string& more = "",
                  const std::string& attributes = "") {
    return "<layer type='Footage' index='" + std::to_string(index) + "' name='" + name + "' enabled='true' " +
           attributes + "><source path='art/dot.png' width='80' height='40'/>" + more + "</layer>";
}

std::string transform(const std::string& tracks) { return "<group name='Transform'>" + tracks + "</group>"; }

std::string composition(const std::string& name, const std::string& layers,
                        const std::string& times = "duration='1' framerate='10'") {
    return "<composition name='" + name + "' width='800' height='400' " + times + ">" + layers +
           "</composition>";
}

class Effects : public testing::Test {
protected:
    Effects() {
        SpriteFrameCache::instance().addSpriteFrame(
            Sprite::fromPixels(40, 20, std::vector<std::uint32_t>(800, 0xff0000ff), {.name = "dot"}),
            "dot.png");
        manager.unloadAllEffects();
        add<Canvas>(root).reference = {400, 200};
    }
    ~Effects() override { manager.unloadAllEffects(); }
    VQ_VisualEffect& effect(const std::string& layers,
                            const std::string& times = "duration='1' framerate='10'") {
        const std::string name = "effect" + std::to_string(++made_);
        manager.loadXMLEffectFromData(composition(name, layers, times), stage.folder());
        VQ_VisualEffect& effect = manager.getEffect(name, &root);
        effect.holder().setPlace(fixed({400, 200}));
        return effect;
    }
    Colour at(int x, int y) {
        stage.player.frames(1);
        return takeScreenshot().at(x, y);
    }
    Stage stage{{.window = {400, 200}}};
    Node& root = Node::create("Root");
    VQ_VisualEffectManager& manager = VQ_VisualEffectManager::sharedInstance();

private:
    int made_ = 0;
};

const std::string moving = layer(1, "dot", transform(R"(
    <property type="Position"><frame index="0" value="100,100"/><frame index="5" value="300,100"/></property>
    <property type="Scale"><frame index="0" value="50,200"/></property>)"));

}  // namespace

TEST_F(Effects, ShowsTheKeysOfItsFrameFromTheUpperLeftCorner) {
    VQ_VisualEffect& playing = effect(moving);
    const Node& dot = *playing.getNodeByName("dot")->holder();
    EXPECT_EQ(dot.anchoredPosition(), Vec2(50, -50));
    EXPECT_EQ(dot.scale(), Vec2(.5f, 2));
    EXPECT_EQ(at(50, 50), Colour(1, 0, 0));
    EXPECT_NE(at(150, 50), Colour(1, 0, 0));
    playing.setNormalizedProgress(.5f);
    EXPECT_EQ(dot.anchoredPosition(), Vec2(150, -50));
    playing.setNormalizedProgress(.45f);  // 4.5 goes to the even frame, and back is as good as on
    EXPECT_EQ(dot.anchoredPosition(), Vec2(50, -50));
}

TEST_F(Effects, TakesAsLongAtAnyFrameRateAndEndsOnce) {
    for (const double rate : {30., 60., 144.}) {
        stage.player.frameSeconds = 1 / rate;
        VQ_VisualEffect& playing = effect(moving);
        Weak<VQ_VisualEffect> still = playing;
        int ended = 0;
        playing.completionBlock = [&](VQ_VisualEffect&) { ++ended; };
        playing.startAnimatingWithAutoRemove();
        stage.player.play(.95);
        EXPECT_TRUE(still) << rate;
        stage.player.play(.1);
        EXPECT_FALSE(still) << rate;
        EXPECT_EQ(ended, 1) << rate;
    }
}

TEST_F(Effects, LoopsJumpsAndRunsBackwards) {
    VQ_VisualEffect& playing = effect(moving);
    const Node& dot = *playing.getNodeByName("dot")->holder();
    playing.loops = true;
    playing.startAnimating();
    playing.animationUpdate(.8);
    EXPECT_EQ(dot.anchoredPosition().x, 150);
    playing.animationUpdate(.3);
    EXPECT_TRUE(playing.hasLooped());
    EXPECT_EQ(dot.anchoredPosition().x, 50);

    playing.loops = false;
    int ended = 0;
    playing.delegate = [&](VQ_VisualEffect&) { ++ended; };
    playing.jumpToEndOfAnimation();
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(dot.anchoredPosition().x, 150);
    playing.setReversed(true);
    playing.startAnimating();
    EXPECT_EQ(dot.anchoredPosition().x, 150);
}

TEST_F(Effects, ALayerIsCutByItsMatte) {
    const std::string where = "<property type='Position'><frame index='0' value='400,200'/></property>";
    // The matte is as large as the picture, yet to its right by half.
    effect(layer(1, "matte",
                 transform("<property type='Position'><frame index='0' value='440,200'/></property>"),
                 "istrkmatte='true'") +
           layer(2, "picture", transform(where)));
    EXPECT_NE(at(190, 100), Colour(1, 0, 0));
    EXPECT_EQ(at(210, 100), Colour(1, 0, 0));
    EXPECT_NE(at(230, 100), Colour(1, 0, 0));
}

TEST_F(Effects, ThrowsParticlesAtTheFramesThatSaySo) {
    writeFile(stage.folder() + "sparks.plist",
              "<plist><dict><key>count</key><integer>3</integer><key>life</key><real>0.3</real>"
              "<key>startParticleSize</key><integer>20</integer></dict></plist>");
    VQ_VisualEffect& playing =
        effect(R"(<layer type="Solid" index="1" name="PARTICLE_sparks_dot" enabled="true">
        <group name="Transform"><property type="Opacity"><frame index="0" value="0"/><frame index="5" value="100"/>
        </property></group></layer>)");
    const Node& thrower = *playing.getNodeByName("PARTICLE_sparks_dot")->holder();
    playing.startAnimating();
    stage.player.play(.4);
    EXPECT_EQ(thrower.childCount(), 0);
    stage.player.play(.2);
    EXPECT_EQ(thrower.childCount(), 3);
    stage.player.play(.4);
    EXPECT_EQ(thrower.childCount(), 0);
}

TEST_F(Effects, AShadeComesOverTheSceneAndABlowShakesIt) {
    Node& scene = Node::create("Scene", &root, fixed({400, 200}));
    add<Image>(scene).colour = {0, 0, 1};
    VQ_VisualEffect& playing = effect(R"(
        <layer type="Solid" index="1" name="Shake" width="2" height="2" shake="0,40"><group name="Transform">
          <property type="Opacity"><frame index="0" value="0"/><frame index="5" value="100"/></property></group></layer>
        <layer type="Solid" index="2" name="Shade" width="1600" height="800" shade="#ff0000"><group name="Transform">
          <property type="Position"><frame index="0" value="400,200"/></property>
          <property type="Alpha"><frame index="0" value="0"/><frame index="3" value="100"/></property></group></layer>)");
    playing.shaken = {scene};
    playing.startAnimating();
    EXPECT_EQ(at(5, 5), Colour(0, 0, 1));
    stage.player.play(.4);
    EXPECT_EQ(at(5, 5), Colour(1, 0, 0));
    EXPECT_EQ(scene.anchoredPosition(), Vec2());
    stage.player.play(.2);
    EXPECT_NE(scene.anchoredPosition(), Vec2());
    stage.player.play(1);
    EXPECT_EQ(scene.anchoredPosition(), Vec2());
}

TEST_F(Effects, MayStartWhileATemplateIsBuilt) {
    manager.loadXMLEffectFromData(composition("inner", moving));
    registerTemplate("Screen",
                     [this](Node& node, const Json&) { manager.getEffect("inner", &node).startAnimating(); });
    Node& screen = instantiate("Screen", &root);
    EXPECT_TRUE(screen.findBelow("VQ_VisualEffectChild_dot"));
    EXPECT_TRUE(getBelow<VQ_VisualEffect>(screen)->isCurrentlyAnimating());
}

TEST_F(Effects, SomeMachinesHaveTheirsCorrectedByHand) {
    const auto layersShown = [&](int machine, const std::string& picture) {
        manager.unloadAllEffects();
        manager.loadXMLEffectFromData(composition("machine", layer(1, picture)), {}, machine);
        const auto data = manager.getEffectDataNamed("machine");
        return std::pair(!data->layers.empty() && !data->layers[0].spriteFrameName.empty(), data->isClipped);
    };
    EXPECT_EQ(layersShown(175, "autumn_smbl_p5_glow.png"), std::pair(false, false));
    EXPECT_EQ(layersShown(176, "autumn_smbl_p5_glow.png"), std::pair(true, false));
    EXPECT_EQ(layersShown(211, "any.png"), std::pair(true, true));
}

TEST_F(Effects, AnEffectMayBeTheLayerOfAnother) {
    manager.loadXMLEffectFromData(composition("inner", moving));
    VQ_VisualEffect& outer = effect("<layer type='Composition' source='inner' name='whole'/>" + moving);
    const Node* dot = outer.getNodeByName("whole")->holder()->findBelow("VQ_VisualEffectChild_dot");
    ASSERT_TRUE(dot);
    outer.startAnimating();
    outer.animationUpdate(.7);
    EXPECT_EQ(dot->anchoredPosition().x, 150);
}

TEST_F(Effects, LayersMayHangOnEachOtherInAnyOrderButNotInACircle) {
    const auto child = [](int index, int parent) {
        return layer(index, std::to_string(index),
                     "<parent index='" + std::to_string(parent) + "'/>" +
                         transform("<property type='Rotation'><frame index='0' value='10'/></property>"));
    };
    VQ_VisualEffect& playing = effect(child(1, 2) + child(2, 3) + child(3, 99) + child(4, 5) + child(5, 4));
    EXPECT_FLOAT_EQ(playing.getNodeByName("1")->holder()->rotation(), 30);
    EXPECT_FLOAT_EQ(playing.getNodeByName("4")->holder()->rotation(), 10);
}

TEST_F(Effects, ABrokenFileIsNamedAndMayComeAgain) {
    const std::string file = stage.folder() + "effect.xml";
    for (const std::string& text :
         {std::string("<composition"), composition("broken", moving, "duration='1'"),
          composition("broken", moving, "duration='1e9' framerate='30'"),
          composition("broken", "<layer type='Footage' index='x'/>")}) {
        writeFile(file, text);
        manager.loadXMLEffectFromFile(file);
        EXPECT_THAT(stage.takeLog(), Contains(HasSubstr("effect.xml"))) << text;
    }
    writeFile(file, composition("broken", moving));
    manager.loadXMLEffectFromFile(file);
    EXPECT_EQ(manager.getEffect("broken", &root).visualEffectNodeData->layers.size(), 1);
}

TEST_F(Effects, OneThatIsNotThereShowsNothingAndEnds) {
    VQ_VisualEffect& none = manager.getEffect("none", &root);
    EXPECT_THAT(stage.takeLog(), Contains(HasSubstr("none")));
    bool ended = false;
    none.completionBlock = [&](VQ_VisualEffect&) { ended = true; };
    none.startAnimatingWithAutoRemove();
    EXPECT_TRUE(ended);
}

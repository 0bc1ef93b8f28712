#include "core/content_cache.h"

#include "../engine/outside_fixture.h"
#include "base/cipher.h"
#include "base/json.h"
#include "core/prefab_canvas.h"
#include "core/sound_controller.h"
#include "engine/templates.h"

namespace {

using Type = AddressibleAssetInitializer::AssetType;

class ContentCacheTest : public OutsideTest {
protected:
    ContentCacheTest() {
        offer("words", "text", "hello");
        offer("icon", "texture", pictureFile(3, 2));
        offer("song", "audio", wavFile(40));
        for (const char* sound : {"sea_theme", "sea_theme_spin", "sea_Big_Win"})
            offer(sound, "audio", wavFile(40));
        offer("Assets/LoadPrefabFromAddressables/Prefabs/Remote", "template",
              R"({"builder":"Popups/Remote"})");
        host.serve("/content/catalog.json", compactJson(catalogue));
        start();
        settings().setText("caFile", host.caFile());
        content().setCatalogue(host.address() + "/content", "catalog.json");
        EXPECT_TRUE(resultOf(content().initialise()));
        cache = add<AddressibleAssetInitializer>(Node::create("Cache"));
    }
    void offer(const std::string& key, const std::string& kind, const std::string& body) {
        catalogue["assets"][key] = {{"kind", kind},
                                    {"file", key},
                                    {"size", body.size()},
                                    {"sha256", sha256Hex(body)},
                                    {"labels", {"group"}}};
        host.serve("/content/" + key, body);
    }
    // How often it was answered; the last answer.
    int ask(const std::string& key, Type type, Asset* answer = nullptr) {
        const auto answers = std::make_shared<int>(0);
        const auto kept = std::make_shared<Asset>();
        cache->loadAddressableAsset(key, type, [=](const Asset& asset) { ++*answers, *kept = asset; });
        insideTheCall = *answers > 0;
        waitFor([&] { return *answers > 0; });
        frame();
        if (answer) *answer = *kept;
        return *answers;
    }
    HttpsHost host{folder + "certificates"};
    Json catalogue = {{"version", 1}, {"assets", Json::object()}};
    Weak<AddressibleAssetInitializer> cache;
    bool insideTheCall = false;
};

}  // namespace

TEST_F(ContentCacheTest, AnswersInsideTheCallWhatItHas) {
    Asset asset;
    EXPECT_EQ(ask("words", Type::TEXT_ASSET, &asset), 1);
    EXPECT_FALSE(insideTheCall);
    EXPECT_EQ(*asset.text(), "hello");
    EXPECT_EQ(ask("words", Type::TEXT_ASSET), 1);
    EXPECT_TRUE(insideTheCall);
    // A picture serves as texture and as sprite; anything else of another kind is no answer.
    ask("icon", Type::TEXTURE);
    ask("icon", Type::SPRITE, &asset);
    EXPECT_TRUE(insideTheCall);
    EXPECT_EQ(asset.sprite()->size(), Vec2(3, 2));
    ask("words", Type::SPRITE, &asset);
    EXPECT_FALSE(insideTheCall);
    EXPECT_FALSE(asset.ok);
}

TEST_F(ContentCacheTest, AFailureIsToldOnceAndNotKept) {
    Asset asset;
    EXPECT_EQ(ask("nothing", Type::TEXT_ASSET, &asset), 1);
    EXPECT_FALSE(asset.ok);
    ask("nothing", Type::TEXT_ASSET);
    EXPECT_FALSE(insideTheCall);
}

TEST_F(ContentCacheTest, AGroupEmptiesTheCacheAndTellsHowItWent) {
    ask("words", Type::TEXT_ASSET);
    std::string told;
    cache->loadGroup("group", [&] { told += "here "; });
    cache->loadGroup("nowhere", [&] { told += "wrong "; }, [&] { told += "failed "; });
    EXPECT_EQ(told, "");
    frame();
    frame();
    EXPECT_EQ(told, "here failed ");
    ask("words", Type::TEXT_ASSET);
    EXPECT_FALSE(insideTheCall);
}

TEST_F(ContentCacheTest, APictureAndAPopupComeWhenTheyHaveArrived) {
    registerTemplate("Popups/Remote", [](Node& root, const Json&) { root.setName("Remote"); });
    Image& image = add<Image>(Node::create("Image"));
    add<LoadSpriteAsset>(image.node()).asset = "icon";
    auto& canvas = add<UIPrefabCanvas>(Node::create("Canvas"));
    canvas.popups = canvas.node();
    canvas.LoadPrefabUsingAddressables("Remote");
    canvas.LoadPrefabUsingAddressables("Absent");
    waitFor([&] { return image.sprite() && canvas.node().childCount() > 0; });
    EXPECT_EQ(canvas.node().childCount(), 1);
}

TEST_F(ContentCacheTest, MusicThatWasStoppedWhileItLoadedStaysSilent) {
    auto& sounds = add<SoundController>(Node::create("Sound"));
    sounds.playBackgroundMusicFromFile("song.mp3");
    sounds.stopBackgroundMusic();
    ask("song", Type::AUDIO);
    for (int i = 0; i < 10; ++i) frame();
    EXPECT_FALSE(music().isPlaying());
    sounds.playBackgroundMusicFromFile("song.mp3");
    frame();
    EXPECT_TRUE(music().isPlaying());
    sounds.stopBackgroundMusic();
}

TEST_F(ContentCacheTest, AMachinePlaysItsLoopFromEnteringToLeavingAndItsOwnWins) {
    makeFolder(folder + "packaged/Sounds");
    for (const char* name : {"lobby", "Big_Win"})
        writeFile(folder + "packaged/Sounds/" + name + ".wav", wavFile(40));
    auto& sounds = add<SoundController>(Node::create("Sound"));
    const auto playedAfter = [this](double seconds) {
        for (int i = 0; i < seconds * 60; ++i) frame();
        return takePlayedSounds();
    };
    using Names = std::vector<std::string>;
    for (int room = 0; room < 2; ++room) sounds.playBackgroundMusic("Sounds/lobby");
    EXPECT_EQ(playedAfter(0), Names{"lobby"}) << "another room goes on with it";
    sounds.enterMachine("nothing");
    EXPECT_EQ(playedAfter(.2), Names{}) << "a machine without music keeps the lobby's";
    sounds.enterMachine("sea");
    sounds.playBackgroundMusic("Sounds/lobby");
    EXPECT_EQ(playedAfter(1), Names{}) << "left before its music had come";
    sounds.enterMachine("sea");
    EXPECT_TRUE(music().isPlaying()) << "no silence while it loads";
    EXPECT_EQ(playedAfter(1), Names{"sea_theme"});
    for (int spin = 0; spin < 2; ++spin) {
        sounds.turnReels(true);
        EXPECT_EQ(playedAfter(.6), Names{});
        EXPECT_TRUE(music().isHeard(0) && music().isHeard(1));
        sounds.turnReels(false);
        EXPECT_FALSE(music().isHeard(1));
    }
    sounds.playSound("Sounds/Big_Win");
    sounds.useMachineSound("Big_Win", "song.mp3");  // named by a machine's row
    sounds.useMachineSound("Big_Win", "not_there.mp3");
    EXPECT_EQ(playedAfter(.2), Names{"sea_Big_Win"});
    sounds.playSound("Sounds/Big_Win");
    sounds.playBackgroundMusic("Sounds/lobby");
    sounds.playSound("Sounds/Big_Win");
    EXPECT_EQ(playedAfter(0), (Names{"song", "lobby", "Big_Win"}));
    sounds.stopBackgroundMusic();
}

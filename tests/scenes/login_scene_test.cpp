#include "scenes/login_scene.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "core/core_templates.h"
#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "data/data_links.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/outside_fixture.h"
#include "engine/services.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "net/game_data_config.h"

namespace {

class LoginTest : public testing::Test {
protected:
    LoginTest() { begin(); }
    ~LoginTest() override { forget(); }

    void begin() {
        registerLoginScene();
        registerScene("Initializer", [this] { ++starts; });
        loadScene("Login");
        stage.player.play(1);
    }
    void forget() {
        PlayerData::Reset();
        GameData::Reset();
        GameDataConfig::instance().fbLoggedInUserData.reset();
    }
    void restart() {
        settings().flush();
        forget();
        stage.restart();
        begin();
    }
    bool isShown(const char* name) { return stage.player.find(name) != nullptr; }
    std::int64_t stored(const char* key) { return settings().getInt(key, -1); }

    Stage stage;
    int starts = 0;
};

}  // namespace

TEST_F(LoginTest, AsksForConsentOnceAndForTheWayToPlayUntilItIsChosen) {
    EXPECT_EQ(stored("GDPR-ZQX"), 0);
    restart();  // closed without an answer
    EXPECT_TRUE(isShown("AcceptButton"));
    EXPECT_FALSE(isShown("GuestButton"));
    stage.player.tap("PrivacyButton");  // no page is configured, so the dialog tells it
    const std::string told = get<Text>(*stage.player.find("ConsentText"))->text();
    EXPECT_NE(told.find("kept on this device"), std::string::npos) << told;
    stage.player.tap("AcceptButton");
    stage.player.play(.5);
    EXPECT_EQ(stored("GDPR"), 1);
    EXPECT_EQ(stored("LoginCheck"), 1);
    EXPECT_EQ(stored("LoginMode"), 2);
    EXPECT_FALSE(isShown("SocialButton"));  // nobody could sign in

    restart();
    EXPECT_FALSE(isShown("AcceptButton"));
    stage.player.tap("GuestButton");
    stage.player.play(1);
    EXPECT_EQ(stored("LoginMode"), 1);
    EXPECT_EQ(starts, 1);

    restart();  // straight on
    EXPECT_EQ(starts, 2);
}

TEST_F(LoginTest, ADoubleClickOnAcceptChoosesNothing) {
    settings().setText("playerName", "ann");
    restart();
    const Vec2 accept = screenCentre(*stage.player.find("AcceptButton"));
    for (int tap = 0; tap < 2; ++tap) stage.player.tapAt(accept);
    stage.player.play(1);
    EXPECT_EQ(starts, 0);
    EXPECT_TRUE(isShown("GuestNote")) << "what signing in means";
    stage.player.tapAt(accept);
    stage.player.play(1);
    EXPECT_EQ(starts, 1) << "a button lies there";
}

TEST_F(LoginTest, AStartThatFailedIsToldAndCanBeRepeated) {
    registerCoreTemplates();
    stage.player.tap("AcceptButton");
    stage.player.play(.5);
    stage.player.tap("GuestButton");
    stage.player.play(1);
    settings().setInt("LoginMode", 2);
    dataLinks().backToLogin();
    stage.player.play(1);
    EXPECT_TRUE(isShown("No Internet Connection!"));
    stage.player.tap("Retry");
    stage.player.play(1);
    EXPECT_EQ(starts, 2);

    settings().setInt("LoginMode", 2);
    dataLinks().backToLogin();
    dataLinks().tellStorageFull();
    stage.player.play(1);
    EXPECT_FALSE(isShown("No Internet Connection!"));
    EXPECT_TRUE(isShown("Your Device Is Full!"));
    stage.player.tap("Retry");
    stage.player.play(1);
    EXPECT_EQ(starts, 3);
}

TEST_F(LoginTest, ASignedInPlayerIsRememberedWithoutTheToken) {
    stage.player.tap("AcceptButton");
    settings().setText("playerName", "ann");
    restart();
    stage.player.tap("SocialButton");
    stage.player.play(1);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(stored("LoginMode"), 0);
    const std::string token = socialService().token()->text, record = settings().getText("UserFBKey");
    EXPECT_EQ(record.find(token), record.npos);
    EXPECT_NE(record.find("fb:ann"), record.npos);

    restart();
    EXPECT_EQ(starts, 2);
    const FacebookUser user = GameDataConfig::instance().fbLoggedInUserData;
    ASSERT_TRUE(user);
    EXPECT_EQ(user->extID, "fb:ann");
    EXPECT_EQ(user->accessToken, token);
    EXPECT_EQ(socialService().token()->text, token);
}

TEST_F(LoginTest, SigningOutForgetsTheTokenAndANewNameSignsInThatPlayer) {
    stage.player.tap("AcceptButton");
    settings().setText("playerName", "ann");
    restart();
    stage.player.tap("SocialButton");
    stage.player.play(1);
    settings().setText("playerName", "bob");
    restart();
    EXPECT_EQ(starts, 2);
    ASSERT_TRUE(GameDataConfig::instance().fbLoggedInUserData);
    EXPECT_EQ(GameDataConfig::instance().fbLoggedInUserData->extID, "fb:bob");
    EXPECT_NE(secret("socialAccessToken"), "");

    settings().setInt("LoginMode", 2);
    restart();
    EXPECT_TRUE(isShown("SocialButton"));
    EXPECT_EQ(secret("socialAccessToken"), "");
}

TEST_F(LoginTest, WhoSignsOutInAMachineLeavesItsMusic) {
    makeFolder(assetFolder() + "Sounds");
    for (const char* name : {"bg-music", "machine"})
        writeFile(assetFolder() + "Sounds/" + name + ".wav", wavFile(40));
    restart();
    SoundController::instance()->playBackgroundMusic("Sounds/machine");
    takePlayedSounds();
    for (int time = 0; time < 2; ++time) {
        loadScene("Login");
        stage.player.play(1);
    }
    EXPECT_EQ(takePlayedSounds(), std::vector<std::string>{"bg-music"}) << "which then goes on";
}

TEST_F(LoginTest, SigningInOnAFullDeviceSaysSoAndLeavesTheChoice) {
    stage.player.tap("AcceptButton");
    settings().setText("playerName", "ann");
    restart();
    registerCoreTemplates();
    const std::string unwritable = dataFolder() + "secrets.json.new";
    std::filesystem::create_directories(unwritable + "/full");
    stage.player.tap("SocialButton");
    stage.player.play(1);
    EXPECT_EQ(starts, 0);
    EXPECT_TRUE(isShown("Your Device Is Full!"));
    EXPECT_FALSE(isShown("LoadingPanel"));
    EXPECT_FALSE(socialService().isLoggedIn());
    stage.player.backKey();
    stage.player.play(1);
    std::filesystem::remove_all(unwritable);
    stage.player.tap("SocialButton");
    stage.player.play(1);
    EXPECT_EQ(starts, 1);
}

// Older versions kept the token in the record itself.
TEST_F(LoginTest, ATokenInAnOldRecordMovesToTheSecretStore) {
    settings().setInt("GDPR", 1);
    settings().setInt("LoginCheck", 1);
    settings().setInt("LoginMode", 0);
    settings().setText("UserFBKey", R"({"id":"ben","extID":"fb:ben","accessToken":"old-token"})");
    restart();
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(GameDataConfig::instance().fbLoggedInUserData->accessToken, "old-token");
    EXPECT_EQ(settings().getText("UserFBKey").find("old-token"), std::string::npos);
    restart();
    EXPECT_EQ(GameDataConfig::instance().fbLoggedInUserData->accessToken, "old-token");
}

TEST_F(LoginTest, AChoiceThatCannotBeReadIsAskedForAgain) {
    settings().setInt("GDPR", 1);
    settings().setInt("LoginCheck", 1);
    for (const int mode : {0, 2, 99}) {
        settings().setInt("LoginMode", mode);
        settings().setText("UserFBKey", "{ broken");
        restart();
        EXPECT_TRUE(isShown("GuestButton")) << mode;
    }
    EXPECT_EQ(starts, 0);
}

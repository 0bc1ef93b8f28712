#include "scenes/settings_dialog.h"

#include <algorithm>
#include <filesystem>

#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/player_identity.h"
#include "engine/storage.h"
#include "engine/widgets.h"
#include "scenes/lobby_fixture.h"

class SettingsPanel : public LobbyTest {
protected:
    SettingsPanel() { add<SoundController>(Node::create("Sound")); }
    void fillDisk() {
        wallet().save();  // it has taken all so far
        for (const char* file : {"playerFiles.journal", "playerDeltasNew.json"})
            std::filesystem::create_directory(dataFolder() + file + ".new");  // where it is written first
    }
    void connectOnAFullDisk(bool isFullBefore = true) {
        if (isFullBefore) fillDisk();
        open<SettingsDialog>("SettingsDialog");
        play(1);
        stage.player.tap("ConnectButton");
        if (!isFullBefore) fillDisk();
        play(1);
        EXPECT_TRUE(isShown("Your Device Is Full!"));
        EXPECT_TRUE(GameController::instance()) << "the session goes on";
        EXPECT_FALSE(settings().has("UserFBKey")) << "nor does the next start sign anybody in";
    }
};

TEST_F(SettingsPanel, SwitchesShowAndStoreWhatIsSet) {
    settings().setInt("isMusicEnabled", 1);  // stored as "off"
    int told = 0;
    GameHandler::OnMaxBetClick().subscribe(*SoundController::instance(), [&] { ++told; });
    open<SettingsDialog>("SettingsDialog");
    play(1);
    EXPECT_EQ(textOf("MusicState") + textOf("SoundEffectsState") + textOf("DisableMaxBetState"), "OffOnNo");
    EXPECT_EQ(settings().getInt("isMusicEnabled", -1), 1);
    for (const char* name : {"Music", "SoundEffects", "DisableMaxBet"}) stage.player.tap(name);
    EXPECT_EQ(textOf("MusicState") + textOf("SoundEffectsState") + textOf("DisableMaxBetState"), "OnOffYes");
    EXPECT_EQ(settings().getInt("isMusicEnabled", -1), 0);
    EXPECT_EQ(settings().getInt("isSoundEnabled", -1), 1);
    EXPECT_TRUE(PlayerIdentity::instance().maxBetDisabled());
    EXPECT_EQ(told, 1);
}

TEST_F(SettingsPanel, NamesWhoPlays) {
    open<SettingsDialog>("SettingsDialog");
    play(1);
    EXPECT_EQ(textOf("PlayerDetails"), "User ID: " + PlayerIdentity::instance().mobileID());
    EXPECT_FALSE(isShown("ConnectButton"));  // nobody can sign in
    EXPECT_FALSE(isShown("SupportButton"));  // and nobody would answer
    stage.player.backKey();
    signIn("ann");
    open<SettingsDialog>("SettingsDialog");
    play(1);
    EXPECT_EQ(textOf("PlayerDetails"), "ann (User ID : ann)");
    EXPECT_EQ(textOf("ConnectButton"), "SIGN OUT");
}

TEST_F(SettingsPanel, AGuestDoesNotLeaveAFullDisk) {
    settings().setText("playerName", "ann");
    connectOnAFullDisk();
}

TEST_F(SettingsPanel, AGuestStaysWhenTheDiskFillsDuringTheSignIn) {
    settings().setText("playerName", "ann");
    connectOnAFullDisk(false);
}

TEST_F(SettingsPanel, NobodySignsOutOnAFullDisk) {
    signIn("ann");
    connectOnAFullDisk();
}

TEST_F(SettingsPanel, SupportOpensTheConfiguredPageOrAMail) {
    const std::pair<const char*, const char*> cases[] = {
        {"https://example.com/help", "opens https://example.com/help"}, {"help@example.com", "opens mailto"}};
    for (const auto& [address, logged] : cases) {
        settings().setText("supportAddress", address);
        open<SettingsDialog>("SettingsDialog");
        play(1);
        stage.takeLog();
        stage.player.tap("SupportButton");
        const std::vector<std::string> log = stage.takeLog();
        EXPECT_TRUE(std::ranges::any_of(log, [&](const std::string& line) { return line.ends_with(logged); }))
            << address;
        stage.player.backKey();
        play(.5);
    }
}

// Whose chips are whose when the disk is full, files are damaged or the server forgets a player.
#include "data/data_fixture.h"

namespace {

class PlayerFilesTest : public DataTest {
protected:
    PlayerFilesTest() { watchDisk(); }
    ~PlayerFilesTest() override { dropGame(); }

    PlayerData& player() { return PlayerData::instance(); }
    void watchDisk() {
        Disk disk = PlayerFiles::currentDisk();
        disk.write = [this, write = disk.write](const std::string& path, const std::string& text) {
            if (writesLeft == 0) throw std::runtime_error("no space left");
            --writesLeft;
            write(path, text);
        };
        PlayerFiles::currentDisk() = disk;
    }
    void restartWatched() {
        restart();
        watchDisk();
    }
    void playAsGuest(double chips) {
        startAsGuest();
        take("gameData").reply(compactJson({{"game_data", enciphered(smallDocument())}}));
        player().addFreeChips(chips, false);
        player().save();
    }
    double unsentOf(const std::string& ident) {
        startAs(ident);
        return take("load").playerDeltas["deltaChips"].get<double>();
    }

    static constexpr int plenty = 1 << 30;
    int writesLeft = plenty;
};

}  // namespace

TEST_F(PlayerFilesTest, NobodySignsInWhileTheGuestsFilesCannotBeSetAside) {
    playAsGuest(5000000);
    writesLeft = 0;
    startAs("fb:1");
    EXPECT_EQ(waiting("load"), 0);
    EXPECT_EQ(returnsToLogin, 1);
    EXPECT_GE(storageWarnings, 1);
    writesLeft = plenty;
    EXPECT_EQ(unsentOf("fb:1"), 0);
    resetGame();
    startAsGuest();
    EXPECT_EQ(player().chips(), 5100000);
}

// However far the last save came: what the player had is shown, and stored once there is room again.
TEST_F(PlayerFilesTest, AGameOnAFullDiskGoesOnWhereItWas) {
    for (const bool isLeft : {false, true}) {
        for (int writes = 0; writes < 4; ++writes) {
            playAsGuest(0);
            const double before = player().chips();
            writesLeft = writes;
            player().addFreeChips(7, false);
            player().setAwardedBonusForSlotMachine(12);
            const double stored = player().save() ? before + 7 : before;
            if (isLeft) resetGame();
            restartWatched();
            writesLeft = 0;
            startAsGuest();
            EXPECT_EQ(player().chips(), stored) << writes;
            writesLeft = plenty;
            EXPECT_TRUE(player().save());
            restartWatched();
            startAsGuest();
            EXPECT_EQ(player().chips(), stored) << writes;
        }
    }
}

TEST_F(PlayerFilesTest, ThePlayerIsToldOnceThatNothingCanBeSaved) {
    playAsGuest(0);
    for (int time = 1; time <= 2; ++time) {
        writesLeft = 0;
        for (int i = 0; i < 3; ++i) {
            player().addChips(1);
            EXPECT_FALSE(player().save());
        }
        EXPECT_EQ(storageWarnings, time);
        writesLeft = plenty;
        EXPECT_TRUE(player().save());
    }
}

// A reply for somebody who has left carries out what a full disk left half done.
TEST_F(PlayerFilesTest, ASaveThatAnotherFinishedIsNoTrouble) {
    signIn(recordWith());
    player().addChips(500);
    player().sync();
    const Asked late = take("sync");
    resetGame();
    playAsGuest(0);
    writesLeft = 1;
    player().addFreeChips(7, false);
    player().setAwardedBonusForSlotMachine(12);
    player().save();
    writesLeft = plenty;
    late.reply("FAILED_MSG");
    player().addFreeChips(7, false);
    EXPECT_TRUE(player().save());
    restart();
    startAsGuest();
    EXPECT_EQ(player().chips(), 100014);
    resetGame();
    EXPECT_EQ(unsentOf("fb:1"), 500);
}

TEST_F(PlayerFilesTest, AnAccountThatTheServerForgetsKeepsItsWallet) {
    signIn(recordWith({{"chips", 4000000}}));
    player().addFreeChips(30000000, false);
    player().save();
    restart();
    startAs("fb:1");
    take("load").reply("");
    EXPECT_EQ(player().chips(), 100000);
    resetGame();
    EXPECT_EQ(unsentOf("fb:1"), 30000000);
    EXPECT_EQ(player().chips(), 34000000);
}

TEST_F(PlayerFilesTest, AKeyWithABrokenLetterIsDamageLikeAnyOther) {
    playAsGuest(5000);
    std::string text = readFile(folder + "playerDataNew.json");
    text[text.find("\"chips\"") + 3] ^= '\x80';
    restart();
    writeFile(folder + "playerDataNew.json", text);
    startAsGuest();
    EXPECT_EQ(player().chips(), 105000);
}

TEST_F(PlayerFilesTest, OneLostFileCostsTheLastSaveAndGivesNothingAway) {
    for (const char* name : {"playerDataNew.json", "playerDeltasNew.json"}) {
        for (const bool hasCopy : {true, false}) {
            for (const bool isGone : {true, false}) {
                playAsGuest(5000);
                const double chips = player().chips();
                player().setAwardedBonusForSlotMachine(12);
                player().save();
                player().addFreeChips(3, false);
                player().save();
                restart();
                isGone ? removeFile(folder + name) : writeFile(folder + name, "{\"chips\": 12");
                if (!hasCopy) removeFile(folder + "playerFiles.journal.last");
                EXPECT_EQ(unsentOf("fb:1"), 0) << name;
                resetGame();
                startAsGuest();
                if (hasCopy) EXPECT_NEAR(player().chips(), chips, 3) << name;
            }
        }
    }
}

#include "data/data_fixture.h"
#include "engine/parts.h"

namespace {

class PeriodicBonusTest : public DataTest {
protected:
    PeriodicBonusTest() {
        Json document = smallDocument();
        document["periodicBonusFrameworkEnabled"] = true;
        document["periodicBonusConfiguration"] = parseJson(R"({
            "Daily_Bonus_Chips":{"cooldown":86400,"currencyType":"chips","amount":5000,"title":"Daily"},
            "Incentivized_Ad_Chips":{"currencyType":"chips"},
            "Away":{"timingRule":"incrementsWhileAppIsInBackgroundOnly","accumulationRate":2,
                "accumulationPower":1,"cooldown":9999999,"currencyType":"chips","predeterminedAwardAmount":0},
            "Bonus_FS_Tokens":{"timingRule":"incrementsWhileAppIsActiveOnly","minSpins":3,"cooldown":100,
                "currencyType":"freeSpinTokens","amount":3.7}})");
        GameData::instance().useDocument(document);
    }
    PeriodicBonusManager& bonuses() { return PeriodicBonusManager::instance(); }
    void pass(double seconds) { platform->step(seconds); }
    void stayAway(double seconds) {
        bonuses().handleAppDismiss();
        pass(seconds);
        bonuses().handleAppResume();
    }
};

}  // namespace

TEST_F(PeriodicBonusTest, ACooldownEndsToTheSecond) {
    const double before = PlayerData::instance().chips();
    EXPECT_TRUE(bonuses().collectBonus("Daily_Bonus_Chips"));
    EXPECT_FALSE(bonuses().collectBonus("Daily_Bonus_Chips"));
    EXPECT_EQ(PlayerData::instance().chips(), before + 5000);
    pass(100);
    EXPECT_EQ(bonuses().getTimeRemainingForBonus("Daily_Bonus_Chips"), 86300);
    pass(86299);
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Daily_Bonus_Chips"));
    pass(1);
    EXPECT_TRUE(bonuses().isPeriodicBonusAvailable("Daily_Bonus_Chips"));
    EXPECT_FALSE(bonuses().collectBonus("unknown"));
    EXPECT_EQ(bonuses().getFormattedAmountForBonus("unknown"), "?");
}

// The player's files are written first, the settings after them.
TEST_F(PeriodicBonusTest, AKillBetweenTheFilesLosesNothingAndGivesNothingTwice) {
    const Json document = GameData::instance().getGameData();
    PlayerData& player = PlayerData::instance();
    player.grantFreeSpinTokens(2, "Bonus_FS_Tokens");
    player.save();
    bonuses();
    const std::string settingsBefore = readFile(folder + "settings.json");

    EXPECT_TRUE(bonuses().collectBonus("Daily_Bonus_Chips"));
    player.deductFreeSpinToken();
    player.setTimeOfNextBonus();
    player.save();
    const double chips = player.chips();
    dropGame();
    platform.reset();
    writeFile(folder + "settings.json", settingsBefore);
    openEngine();
    GameData::instance().useDocument(document);

    EXPECT_EQ(PlayerData::instance().chips(), chips);
    EXPECT_EQ(PlayerData::instance().freeSpinTokens(), 1);
    EXPECT_GT(PlayerData::instance().timeOfNextBonus(), utcNow() + 3 * 3600);
    EXPECT_FALSE(bonuses().collectBonus("Daily_Bonus_Chips"));

    PlayerData::instance().deductFreeSpinToken();
    settings().flush();  // newer than the player's files: these must not bring the token back
    restart();
    EXPECT_EQ(PlayerData::instance().freeSpinTokens(), 0);
}

TEST_F(PeriodicBonusTest, NoWaitIsLongerThanTheRulesOwn) {
    const double rightTime = utcNow();
    double& clockError = platform->parts().clock.shiftedSeconds;
    clockError = 3 * 365 * 86400.;
    EXPECT_TRUE(bonuses().collectBonus("Daily_Bonus_Chips"));
    PlayerData::instance().setTimeOfNextBonus();

    clockError = 0;
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Daily_Bonus_Chips"));
    EXPECT_NEAR(PlayerData::instance().timeOfNextBonus(), rightTime + 4 * 3600, 1);
    pass(86400);
    EXPECT_TRUE(bonuses().isPeriodicBonusAvailable("Daily_Bonus_Chips"));
    EXPECT_LT(PlayerData::instance().timeOfNextBonus(), utcNow());
}

TEST_F(PeriodicBonusTest, SpinsCountOnlyWhileThePlayerStays) {
    const auto spin = [&](int times) {
        while (times-- > 0) bonuses().incrementSpinCountForForegroundBonuses();
    };
    bonuses().handleAppResume();
    spin(2);
    stayAway(60);
    spin(1);
    pass(50);
    EXPECT_TRUE(bonuses().isPeriodicBonusAvailable("Bonus_FS_Tokens"));
    stayAway(61);
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Bonus_FS_Tokens"));
    spin(3);
    pass(50);
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Bonus_FS_Tokens"));
    pass(50);
    EXPECT_TRUE(bonuses().collectBonus("Bonus_FS_Tokens"));
    EXPECT_EQ(PlayerData::instance().freeSpinTokens(), 3);
    EXPECT_EQ(PlayerData::instance().bonusKeyForFreeSpinTokens(), "Bonus_FS_Tokens");
}

TEST_F(PeriodicBonusTest, TimeAwayPaysOnce) {
    bonuses().handleAppResume();
    stayAway(600);
    const double before = PlayerData::instance().chips();
    EXPECT_TRUE(bonuses().collectBonus("Away"));
    EXPECT_FALSE(bonuses().collectBonus("Away"));
    EXPECT_EQ(PlayerData::instance().chips(), before + 1200);
}

TEST_F(PeriodicBonusTest, OneHeartbeatHoweverOftenTheAppReturns) {
    const int before = livingCounts().routines;
    for (int i = 0; i < 10; ++i) bonuses().handleAppResume();
    pass(0);
    EXPECT_EQ(livingCounts().routines, before + 1);
    bonuses().handleAppDismiss();
    pass(0);
    EXPECT_EQ(livingCounts().routines, before);
}

TEST_F(PeriodicBonusTest, AnAdvertsAwardEndsWithTheRun) {
    bonuses().setPredeterminedAwardAmount(500, "Incentivized_Ad_Chips");
    PeriodicBonusManager::reset();
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Incentivized_Ad_Chips"));
    bonuses().setPredeterminedAwardAmount(500, "Incentivized_Ad_Chips");
    EXPECT_TRUE(bonuses().collectBonus("Incentivized_Ad_Chips"));
    EXPECT_FALSE(bonuses().isPeriodicBonusAvailable("Incentivized_Ad_Chips"));
}

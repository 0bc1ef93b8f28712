#include "scenes/bonus_claims.h"

#include "core/game_controller.h"
#include "data/player_data.h"
#include "data/player_files.h"
#include "engine/storage.h"
#include "scenes/lobby_fixture.h"

using BonusClaims = LobbyTest;

TEST_F(BonusClaims, EachReplyShowsItsOutcomeAndPaysItsChips) {
    struct Case {
        BonusType type;
        const char *reply, *node, *text;
        double chips;
    };
    const Case cases[] = {
        {BonusType::DailyBonus, R"({"bonus":5000})", "Amount", "$5,000", 5000},
        {BonusType::DailyBonus, R"({"message":"m","collected":1000000,"currentServerTime":1003600})",
         "Passed", "You collected your bonus 01:00:00 ago.", 0},
        {BonusType::DailyBonus, R"({"message":"m","collected":1000000,"currentServerTime":1003600})",
         "Remaining", "You can claim it again in 23 h 00 min.", 0},
        {BonusType::WeeklyBonus, R"({"message":"m","collected":1000000,"currentServerTime":1183600})",
         "Passed", "You collected your bonus 2.03:00:00 ago.", 0},
        {BonusType::WeeklyBonus, R"({"message":"m","collected":1000000,"currentServerTime":1183600})",
         "Remaining", "You can claim it again in 5 days.", 0},
        {BonusType::PromoCode, R"({"message":"You have used this code."})", "Remaining",
         "You have used this code.", 0},
        {BonusType::PromoCode, R"({"message":"invalid code"})", "Remaining",
         "The code is invalid or has expired", 0},
        {BonusType::PromoCode, R"({"bonus":700})", "Amount", "$700", 700},
        {BonusType::DailyBonus, R"({"bonus":-1000000})", "Amount", "$0", 0},
        {BonusType::FriendsBarGift, R"({"message":"Hello!","bonus":9})", "Passed", "Hello!", 0},
        {BonusType::FriendsBarGift, R"({"bonus":9})", "Failed",
         "Nothing could be collected just now. Please try again later.", 0},
        {BonusType::WeeklyBonus, "{}", "Failed",
         "Nothing could be collected just now. Please try again later.", 0},
        {BonusType::DailyBonus, "FAILED_MSG", "Failed",
         "Nothing could be collected just now. Please try again later.", 0},
    };
    const double first = wallet().chips();
    for (const Case& c : cases) {
        const double before = wallet().chips();
        auto& popup = open<BonusClaim>("Prefabs/Popups/PfBonusClaimPopup");
        popup.showPopUp(c.reply, c.type);
        play(.5);
        EXPECT_EQ(textOf(c.node), c.text) << c.reply;
        EXPECT_EQ(wallet().chips() - before, c.chips) << c.reply;
        const double stored = readDouble(PlayerFiles().read().deltas, "deltaChips", 0);
        EXPECT_EQ(stored, wallet().chips() - first) << "a kill takes it: " << c.reply;
        stage.player.backKey();
        play(.2);
    }
}

TEST_F(BonusClaims, RewardLinks) {
    struct Case {
        const char *payload, *text;
        double chips;
    };
    const Case cases[] = {
        {R"({"callback":"TeakRewardCallback","message":"{\"status\":\"ok\",\"reward\":{\"chips\":2500}}"})",
         "$2,500 chips credited to your account.", 2500},
        {R"({"callback":"TeakRewardCallback","message":{"status":"ok","reward":{"chips":-2500}}})",
         "$0 chips credited to your account.", 0},
        {R"({"message":"expired"})", "Reward is expired.", 0},
        {R"({"message":"other"})", R"({"message":"other"})", 0},
    };
    for (const Case& c : cases) {
        const double before = wallet().chips();
        auto& popup = open<BonusClaim>("Prefabs/Popups/PfBonusClaimPopup");
        popup.showTeakPopUpMessage(c.payload);
        play(.5);
        EXPECT_EQ(textOf("RewardMessage"), c.text);
        EXPECT_EQ(wallet().chips() - before, c.chips);
        stage.player.backKey();
        play(.2);
    }
}

TEST_F(BonusClaims, ALinkAsksOnceForWhatItNames) {
    replies["/claimWeeklyBonus"] = R"({"bonus":25000})";
    const double before = wallet().chips();
    for (const char* link : {"", "nonsense", R"({"action":"dance"})", R"({"action":"weekly"})"}) {
        GameController::setParameters(link);
        consumeLaunchParameters();
        play(.3);
    }
    consumeLaunchParameters();
    play(.3);
    EXPECT_EQ(requests("/claimWeeklyBonus"), 1);
    EXPECT_EQ(wallet().chips(), before + 25000);
}

TEST_F(BonusClaims, AnAnswerThatCannotBeReadLeavesTheClaimOpen) {
    const auto isOpenAfter = [this](const char* reply) {
        replies["/claimDailyBonus"] = reply;
        GameController::setParameters(R"({"action":"daily"})");
        consumeLaunchParameters();
        play(.3);
        return !wallet().openClaims("/claimDailyBonus").empty();
    };
    EXPECT_TRUE(isOpenAfter(R"({"bonus":"much"})"));
    EXPECT_FALSE(isOpenAfter(R"({"bonus":"5000"})"));
}

// Its refusal would close the claim that the next one was granted.
TEST_F(BonusClaims, ABonusIsAskedForAgainOnlyOnceThereIsAnAnswer) {
    const double before = wallet().chips();
    const auto follow = [this](const char* reply) {
        replies["/claimDailyBonus"] = reply;
        GameController::setParameters(R"({"action":"daily"})");
        consumeLaunchParameters();
        play(.3);
    };
    follow("(no reply)");
    follow(R"({"bonus":5000})");
    EXPECT_EQ(requests("/claimDailyBonus"), 1);
    unanswered.finish({.ok = true, .status = 200, .body = R"({"message":"come back in a second"})"});
    play(.3);
    follow(R"({"bonus":5000})");
    EXPECT_EQ(wallet().chips(), before + 5000);
}

TEST_F(BonusClaims, ABonusIsForWhoClaimedIt) {
    const auto follow = [] {
        GameController::setParameters(R"({"action":"daily"})");
        consumeLaunchParameters();
    };
    replies["/claimDailyBonus"] = R"({"bonus":5000})";
    PlayerData::restoreGuestProgress();
    const double before = wallet().chips();
    follow();
    signIn("ann");  // before the answer
    EXPECT_EQ(wallet().chips(), 100000);
    EXPECT_FALSE(isShown("Amount"));

    PlayerData::restoreGuestProgress();
    follow();
    follow();
    play(.5);
    EXPECT_EQ(wallet().chips(), before + 5000);
}

TEST_F(BonusClaims, ABonusThatComesDuringTheLoginIsCreditedWithoutAScreen) {
    replies["/claimDailyBonus"] = R"({"bonus":5000})";
    PlayerData::restoreGuestProgress();
    const double before = wallet().chips();
    GameController::setParameters(R"({"action":"daily"})");
    consumeLaunchParameters();
    GameController::ResetGame();  // before the answer
    PlayerData::restoreGuestProgress();
    play(.5);
    EXPECT_EQ(wallet().chips(), before + 5000);
}

TEST_F(BonusClaims, AFriendsGiftIsForSignedInPlayersAndAGuestIsToldSo) {
    const char* const link =
        R"({"action":"friendBarGift","posterID":"fb:bob","toExtID":"","friendBarToken":"t"})";
    const auto follow = [&] {
        GameController::setParameters(link);
        consumeLaunchParameters();
        play(.5);
        return textOf("Passed");
    };
    settings().setText("playerName", "ann");  // so that signing in is possible
    EXPECT_NE(follow().find("Sign in under SETTINGS"), std::string::npos);
    EXPECT_EQ(requests("/claimFriendBarGift"), 0);
    stage.player.backKey();
    play(.2);
    replies["/claimFriendBarGift"] = R"({"message":"Hello!"})";
    signIn("ann");
    EXPECT_EQ(follow(), "Hello!");
}

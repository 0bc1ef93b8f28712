// The pot of a machine, with a server that answers late, wrongly or not at all.
#include "data/data_links.h"
#include "data/game_feeds.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/storage.h"
#include "engine/widgets.h"
#include "machines/classic/forced_reels.h"
#include "machines/classic/jackpot_machine.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/machine_jackpot.h"

namespace {

constexpr int sign = PClassic_SymbolIDs_New::JACKPOT;

class JackpotTest : public MachineTest {
protected:
    JackpotTest() : MachineTest({683, 384}) {
        Json& row = document["slotMachines"]["m.SlotMachine0"];
        row["mechanic"] = "classicProgressiveJackpot";
        row["progressiveJackpot"] = {{"redisKey", "pot"}, {"lines", 20}, {"lineBet", 5}};
        document["parsData"]["classicProgressiveJackpot"] = Json::object();
        useDocument();
        server = [this](const engine::WebCall& call, const engine::WebRequest& answer) {
            if (call.url.ends_with("/ios_update_progressive_jackpot")) {
                reports.push_back(answer);
                if (!isServerSlow) engine::deliver([answer] { answer.finish({.error = "nobody there"}); });
            }
            if (!call.url.ends_with("/ios_collect_progressive_jackpot")) return;
            for (const auto& [name, value] : call.headers)
                if (name == "X-Request-Number") claims.push_back({value, answer});
        };
    }

    void openJackpot() { jackpot = openClassicMachine(player(), "JackpotMachine"); }
    void spinAndWait(const Window& window) {
        jackpot->startSpin(&window);
        player().waitFor("the buttons", [this] { return !jackpot->runningSpin(); }, 60);
    }
    void answer(std::size_t claim, const std::string& body) {
        claims.at(claim).answer.finish({.ok = true, .status = 200, .body = body});
        play(.1);
    }
    bool isCelebrating() { return player().find("JackpotWon") != nullptr; }

    struct Claim {
        std::string number;
        engine::WebRequest answer;
    };
    std::vector<Claim> claims;
    std::vector<engine::WebRequest> reports;  // of spins; they feed the pot
    bool isServerSlow = false;
    Weak<ClassicMachineScript> jackpot;
    const Window win = classicWindow(
        {{0, {0, sign, 0}}, {1, {1, sign, 1}}, {2, {2, sign, 2}}, {3, {3, sign, 3}}, {4, {4, sign, 4}}});
    const std::string paid = R"({"pj_payout":"90000","pj_data":{"leaderboards":{"ProgressiveJackpot.pot":
                                 [{"playerName":"Ann","won":90000,"timestamp":9}]}}})";
};

TEST_F(JackpotTest, aWonPotIsPaidOnceAndShownWithItsWinner) {
    openJackpot();
    const double before = wallet().chips() - 100;
    spinAndWait(win);
    EXPECT_EQ(wallet().chips(), before);
    answer(0, paid);
    EXPECT_EQ(wallet().chips(), before + 90000);
    EXPECT_TRUE(isCelebrating());
    for (int taps = 0; taps < 2; ++taps) {
        play(1);
        player().tap("JackpotStage");
    }
    play(.5);
    EXPECT_TRUE(player().find("Ann just won"));
    spinAndWait(classicWindow());
    EXPECT_EQ(claims.size(), 1U);
    EXPECT_EQ(reports.size(), 2U);
}

// Overtaking each other, they would pay less than the pot shows.
TEST_F(JackpotTest, aPotIsAskedForWhenItHasBeenFed) {
    isServerSlow = true;
    openJackpot();
    spinAndWait(win);
    EXPECT_TRUE(claims.empty());
    spinAndWait(classicWindow());
    jackpot->startSpin(&win);
    EXPECT_EQ(reports.size(), 1U) << "the first still speaks for all";
    const std::string fed = R"({"pj_data":{"values":{"ProgressiveJackpot.pot":90000}}})";
    reports[0].finish({.ok = true, .status = 200, .body = fed});
    play(.1);
    ASSERT_FALSE(claims.empty());
    for (const Claim& claim : claims) EXPECT_EQ(claim.number, claims[0].number) << "its reels still turn";
    destroy(jackpot->node());
    const double before = wallet().chips();
    for (std::size_t i = 0; i < claims.size(); ++i) answer(i, paid);
    EXPECT_EQ(wallet().chips(), before + 90000);
}

// The server pays whoever asks. Who is still signing in has no token yet, like a guest.
TEST_F(JackpotTest, aPotIsNotAskedForWhileSomebodyElsePlays) {
    isServerSlow = true;
    openJackpot();
    const auto guest = dataLinks().signedInUser;
    for (const char* token : {"fb:bob", ""}) {
        spinAndWait(win);
        const auto bob = std::make_shared<FacebookUserData>();
        bob->extID = "fb:bob";
        bob->remotePlayerToken = token;
        dataLinks().signedInUser = [bob] { return bob; };
        reports.back().finish({.error = "too late"});
        play(.1);
        EXPECT_TRUE(claims.empty()) << token;
        dataLinks().signedInUser = guest;
    }
    collectMachineJackpots();  // as the lobby does
    EXPECT_EQ(claims.size(), 2U);
}

// Play goes on, and every spin asks again under the same number, also after the game was killed.
TEST_F(JackpotTest, aPotStaysOwedUntilItsAnswerCanBeRead) {
    openJackpot();
    spinAndWait(win);
    for (const char* spoilt : {"", "FAILED_MSG", "{", "[]", "{}", R"({"pj_payout":"much"})"}) {
        const double before = wallet().chips();
        answer(claims.size() - 1, spoilt);
        EXPECT_EQ(wallet().chips(), before) << spoilt;
        EXPECT_FALSE(isCelebrating()) << spoilt;
        spinAndWait(classicWindow());
        EXPECT_EQ(claims.back().number, claims.front().number) << spoilt;
    }
    kill();
    const double before = wallet().chips();
    collectMachineJackpots();  // as the lobby does
    EXPECT_EQ(claims.back().number, claims.front().number);
    answer(claims.size() - 1, paid);
    EXPECT_EQ(wallet().chips(), before + 90000);
    EXPECT_TRUE(isCelebrating());
    answer(claims.size() - 2, paid);
    EXPECT_EQ(wallet().chips(), before + 90000);
    kill();
    EXPECT_EQ(wallet().chips(), before + 90000);
}

TEST_F(JackpotTest, eachWonPotHasItsOwnNumber) {
    openJackpot();
    spinAndWait(win);
    spinAndWait(win);
    ASSERT_EQ(claims.size(), 3U);  // the first is asked for twice
    EXPECT_NE(claims[1].number, claims[2].number);
    const double before = wallet().chips();
    answer(1, paid);
    answer(2, paid);
    EXPECT_EQ(wallet().chips(), before + 180000);
}

TEST_F(JackpotTest, onlyTestBuildsOfferOutcomes) {
    openJackpot();
    if (GameConfiguration::debugFeaturesEnabled()) return expectOutcomeToPlay("forceJackpotWinButton");
    EXPECT_FALSE(player().find("Btn_Debug"));
}

TEST_F(JackpotTest, everybodyPlaysTheSameBet) {
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    openJackpot();
    jackpot->onLinesClick();
    jackpot->onChipsClick();
    EXPECT_EQ(jackpot->currentTotalBet(), 100);
    EXPECT_FALSE(jackpot->screen.lines->isInteractable());
    player().waitFor("the buttons", [this] { return !jackpot->runningSpin(); }, 60);
    const double before = wallet().chips();
    jackpot->startSpin(nullptr);
    EXPECT_EQ(wallet().chips(), before - 100);
}

TEST_F(JackpotTest, theLatestWinnersRunThroughTheirStripAgainAndAgain) {
    openJackpot();
    const Json winner{{"playerName", "Ann"}, {"won", 90000}, {"timestamp", 9}};
    GameFeeds::instance().setProgressiveJackpotData(
        {{"leaderboards", {{"ProgressiveJackpot.pot", {winner}}}}});
    const Node& strip = player().waitForNode("WinnerLabel");
    player().frameSeconds = .07;
    int passes = 0;
    for (double before = strip.anchoredPosition().x; passes < 6; play(1)) {
        const double now = strip.anchoredPosition().x;
        passes += now > before;
        ASSERT_TRUE(passes == 0 || now != before) << "it stands still in pass " << passes;
        before = now;
    }
}

TEST_F(JackpotTest, offLineItSaysSoOnceAndCanBeLeft) {
    engine::setNetworkAttached(false);
    openJackpot();
    play(.5);
    EXPECT_TRUE(player().find("Oops! This feature requires an internet connection."));
    DialogBoxQueue::instance().visible()->closeDialogBox();
    play(60);
    EXPECT_TRUE(DialogBoxQueue::instance().empty());
    jackpot->OnBackButtonPressed();
    player().frames(2);
    EXPECT_FALSE(jackpot);
}

TEST(ForcedReels, CountTheJackpotAndTheBonusSymbolAsTheMachinesDo) {
    const Window window = windowOf({{12, 13, 14}});
    EXPECT_EQ(window.at(0, 0), PClassic_SymbolIDs_New::JACKPOT);
    EXPECT_EQ(window.at(0, 1), PClassic_SymbolIDs_New::BONUS);
    EXPECT_EQ(window.at(0, 2), PClassic_SymbolIDs_New::TREASURE);
}

}  // namespace

// The shared jackpot on the machines whose bets play for it.
#include "core/common.h"
#include "data/game_feeds.h"
#include "machines/classic/tumble_machine.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/bet_chooser.h"
#include "ui/mega_pj_display.h"

namespace {

class SharedJackpotTest : public MachineTest {
protected:
    SharedJackpotTest() {
        document["megaPJDefs"] = {{{"min_bet", 500}, {"key", "bronze"}},
                                  {{"min_bet", 1000}, {"key", "silver"}}};
        useDocument();
        GameFeeds::instance().setProgressiveJackpotData(jackpots);
        server = [this](const engine::WebCall& call, const engine::WebRequest& answer) {
            if (!call.url.ends_with("/ios_update_mega_progressive_jackpot")) return;
            for (const auto& [name, value] : call.headers)
                if (name == "X-Request-Number") bets.push_back({value, answer});
        };
    }

    void openThemed() {
        open(diamonds, "ThemedMachine");
        while (machine->currentTotalBet() != 1000) machine->onRaiseBetButtonClicked();
    }
    void spinOnce() {
        const ForcedSpin nothing = findSpin([](const SpinResult& result) {
            return result.payout == 0 && result.freeSpins == 0 && result.pickItems.empty();
        });
        machine->spinWithTest(&nothing);
        waitForButtons();
    }
    void answer(std::size_t bet, const std::string& body) {
        bets.at(bet).answer.finish({.ok = true, .status = 200, .body = body});
        play(.1);
    }
    std::string value() { return get<Text>(*player().find("ProgressiveText"))->text(); }
    bool isCelebrating() { return player().find("JackpotWon") != nullptr; }

    struct Bet {
        std::string number;
        engine::WebRequest answer;
    };
    std::vector<Bet> bets;
    const Json jackpots{{"values", {{"bronze", 1000}, {"silver", 50000}}}};
    const std::string won = compactJson(
        {{"mega_pj_payout", 50000},
         {"pj_data",
          {{"values", {{"silver", 7}}},
           {"leaderboards", {{"silver", {{{"playerName", "Ann"}, {"won", 50000}, {"timestamp", 9}}}}}}}}});
};

TEST_F(SharedJackpotTest, theBadgeFollowsTheBet) {
    openThemed();
    EXPECT_EQ(value(), "$50,000");
    machine->onLowerBetButtonClicked();
    EXPECT_EQ(value(), "$1,000");
    EXPECT_FALSE(player().find("LockedBgImage"));
    machine->onLowerBetButtonClicked();
    EXPECT_TRUE(player().find("LockedBgImage"));
    player().tap("mpj_jp_lock_button");
    player().tap("Row 0");
    EXPECT_EQ(machine->currentTotalBet(), 1000);
    EXPECT_EQ(value(), "$50,000");
}

TEST_F(SharedJackpotTest, noOtherMachineSpeaksOfIt) {
    open(diamonds);
    while (machine->currentTotalBet() != 1000) machine->onRaiseBetButtonClicked();
    EXPECT_FALSE(findFirst<MegaPJDisplay>());
    player().tap("TotalBetButton");
    ASSERT_TRUE(findFirst<ChooseBetDialogBox>());
    EXPECT_FALSE(player().find("Jackpot"));
    player().backKey();
    spinOnce();
    EXPECT_TRUE(bets.empty());
}

TEST_F(SharedJackpotTest, whoIsRichHasToBetMoreWhereTheGameDataSaySo) {
    document["restrictedMegaPJEligibility"] = true;
    useDocument();
    openThemed();
    EXPECT_FALSE(player().find("LockedBgImage"));
    wallet().addFreeChips(1e9, false);
    openThemed();
    EXPECT_TRUE(player().find("LockedBgImage"));
    spinOnce();
    EXPECT_TRUE(bets.empty());
    player().tap("mpj_jp_lock_button");
    EXPECT_EQ(getBelow<Text>(*player().find("Row 0")->findBelow("Jackpot"))->text(), "No Jackpot");
}

// The next spin does not wait for the answer.
TEST_F(SharedJackpotTest, aWinIsCreditedWhenItComesAndShownWhenTheReelsRest) {
    openThemed();
    spinOnce();
    machine->SpinReels();
    play(.3);
    ASSERT_TRUE(machine->runningSpin());
    const double chips = wallet().chips();
    answer(0, won);
    EXPECT_EQ(wallet().chips(), chips + 50000);
    EXPECT_FALSE(isCelebrating());
    player().waitFor("the celebration", [this] { return isCelebrating(); });
    play(1);
    player().tap("JackpotStage");
    EXPECT_TRUE(player().find("$50,000"));
    player().tap("JackpotStage");
    play(.5);
    EXPECT_FALSE(isCelebrating());
    EXPECT_EQ(value(), "$7");
    EXPECT_TRUE(player().find("winnerLabel"));
}

TEST_F(SharedJackpotTest, aWinThatComesWithTheTotalOfFreeSpinsIsShownBehindIt) {
    open(vodiDore, "ThemedMachine");
    while (machine->currentTotalBet() < 1000) machine->onRaiseBetButtonClicked();
    spinOnce();
    const ForcedSpin series = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&series);
    player().waitFor(
        "the total", [this] { return machine->screen.freeSpinsWonAmount->node().isActive(); }, 300);
    answer(0, won);
    player().waitFor("the celebration", [this] { return isCelebrating(); });
}

TEST_F(SharedJackpotTest, automaticSpinsWaitForTheCelebration) {
    openThemed();
    machine->onAutoSpinClick();
    player().waitFor("a bet", [this] { return !bets.empty(); });
    answer(0, won);
    player().waitFor("the celebration", [this] { return isCelebrating(); });
    play(5);
    EXPECT_EQ(bets.size(), 1U);
    player().waitFor("the next spin", [this] { return bets.size() > 1; });
    EXPECT_FALSE(isCelebrating());
}

TEST_F(SharedJackpotTest, aWinIsPaidOnceWhoeverIsThere) {
    openThemed();
    spinOnce();
    spinOnce();  // before the first answer
    double chips = wallet().chips();
    player().backKey();
    ASSERT_FALSE(machine);
    answer(1, won);
    answer(0, won);
    answer(0, won);
    EXPECT_EQ(wallet().chips(), chips + 100000);
    kill();
    EXPECT_EQ(wallet().chips(), chips + 100000);

    openThemed();
    spinOnce();
    EXPECT_NE(bets[2].number, bets[0].number);
    chips = wallet().chips();
    kill();  // the answer finds nobody
    openThemed();
    spinOnce();
    EXPECT_EQ(bets[3].number, bets[2].number);
    answer(3, won);
    EXPECT_EQ(wallet().chips(), chips - 1000 + 50000);
}

TEST_F(SharedJackpotTest, aWinIsShownToAPlayerWhoHasGoneOn) {
    openThemed();
    spinOnce();
    player().backKey();
    ASSERT_FALSE(machine);
    openThemed();
    answer(0, won);
    ASSERT_TRUE(isCelebrating());
    player().tap("JackpotStage");
    player().tap("JackpotStage");
    play(1);
    EXPECT_EQ(get<Text>(*player().find("Chips"))->text(), Common::stringWithChips(wallet().chips()));
}

TEST_F(SharedJackpotTest, eachAnswerThatWasLostComesWithALaterBet) {
    openThemed();
    spinOnce();
    spinOnce();  // before the first answer
    kill();
    openThemed();
    for (const std::size_t lost : {0, 1}) {
        spinOnce();
        EXPECT_EQ(bets.back().number, bets[lost].number);
        answer(bets.size() - 1, won);
        player().tap("JackpotStage");
        player().tap("JackpotStage");
        play(.5);
    }
}

// What the bet has won is asked for again until an answer speaks of it.
TEST_F(SharedJackpotTest, aSpoiltAnswerWinsNothingAndHoldsUpNothing) {
    struct Case {
        const char* body;
        double payout;
        bool isAnswer;
    };
    const Case answers[] = {
        {"", 0, false},
        {"FAILED_MSG", 0, false},
        {"{", 0, false},
        {"[]", 0, false},
        {"{}", 0, false},
        {R"({"error":"busy"})", 0, false},
        {R"({"mega_pj_payout":0})", 0, true},
        {R"({"mega_pj_payout":-5})", 0, true},
        {R"({"mega_pj_payout":"much"})", 0, false},
        {R"({"mega_pj_payout":null,"pj_data":null})", 0, false},
        {R"({"pj_data":{}})", 0, true},
        {R"({"mega_pj_payout":300,"pj_data":"{"})", 300, true},
    };
    openThemed();
    for (const auto& [body, payout, isAnswer] : answers) {
        spinOnce();
        const double chips = wallet().chips();
        answer(bets.size() - 1, body);
        EXPECT_EQ(wallet().chips(), chips + payout) << body;
        EXPECT_EQ(isCelebrating(), payout > 0) << body;
        EXPECT_EQ(wallet().openClaims("").empty(), isAnswer) << body;
    }
}

TEST_F(SharedJackpotTest, tumblingMachinesPlayForItUnlessTheyShowATreasure) {
    document["slotMachines"]["m.SlotMachine0"]["mechanic"] = "tumble";
    document["parsData"]["tumble"] = Json::object();
    document["megaPJDefs"] = {{{"min_bet", 1}, {"key", "bronze"}}};
    useDocument();
    const auto tumble = openClassicMachine(player(), "TumbleMachine");
    EXPECT_EQ(value(), "$1,000");
    const Window plain = classicWindow(),
                 treasure = classicWindow({{2, {2, PClassic_SymbolIDs_New::TREASURE, 2}}});
    for (const Window* window : {&treasure, &plain}) {
        EXPECT_TRUE(bets.empty());
        tumble->startSpin(window);
        player().waitFor("the end of the spin", [&] { return !tumble->runningSpin(); }, 60);
    }
    EXPECT_EQ(bets.size(), 1U);
}

TEST_F(SharedJackpotTest, freeSpinsAndFeaturesPlayForNothing) {
    open(vodiDore, "ThemedMachine");
    while (machine->currentTotalBet() < 1000) machine->onRaiseBetButtonClicked();
    const ForcedSpin series = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&series);
    player().waitFor("the end of a free spin", [this] {
        const auto spin = machine->runningSpin();
        return spin && spin->isFree() && spin->isCredited;
    });
    EXPECT_TRUE(bets.empty());
}

}  // namespace

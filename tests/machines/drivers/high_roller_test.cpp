// What a player sees and gets on the machines' screens, spin by spin.
#include "base/number_text.h"
#include "core/common.h"
#include "core/game_handler.h"
#include "data/data_links.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/templates.h"
#include "machines/drivers/machine_fixture.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/gift_bonus_game.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/test_menu.h"
#include "machines/parts/win_ladder.h"
#include "spin/sample_sheets.h"

namespace {

ForcedSpin stops(std::array<int, maxReels> positions) { return {positions}; }

class SpinTest : public MachineTest {
protected:
    SpinTest() : MachineTest({683, 384}) {}
    // Plays one spin with this outcome to its end.
    void spinAndWait(const ForcedSpin& outcome) {
        machine->spinWithTest(&outcome);
        waitForButtons();
    }
    void useLevelForEachSpin() {
        document["playerLevels"] = Json::array();
        for (int level = 0; level < 6; ++level) {
            document["playerLevels"].push_back(
                {{"requiredXP", level * 1000 - 500}, {"levelUpReward", 700 * level}});
        }
        useDocument();
    }
};

TEST_F(SpinTest, aPaidSpinIsChargedAtOnceAndCreditedWhenTheLastReelStops) {
    struct Timing {
        int machine;
        double payoutAt;
    };
    for (const auto& [index, payoutAt] : {Timing{diamonds, 1.1}, Timing{vodiDore, 2.2}, Timing{rarav, 2.2}}) {
        auto& driver = open(index);
        const ForcedSpin win = findSpin([](const SpinResult& result) { return result.payout > 0; });
        const double before = wallet().chips(), bet = driver.currentTotalBet();
        driver.spinWithTest(&win);
        const double payout = driver.runningSpin()->payout;
        EXPECT_GT(payout, 0);
        play(payoutAt - .05);
        EXPECT_EQ(wallet().chips(), before - bet) << index;
        play(.1);
        EXPECT_EQ(wallet().chips(), before - bet + payout) << index;
        kill();
        EXPECT_EQ(wallet().chips(), before - bet + payout) << index;
    }
}

TEST_F(SpinTest, anOpenMachineTellsTheServerOnceAMinute) {
    int told = 0;
    dataLinks().requests.updateMobileData = [&told](const ServerReply& reply) {
        ++told;
        reply("{}");
    };
    open(darada);
    told = 0;
    play(130);
    EXPECT_EQ(told, 2);
}

TEST_F(SpinTest, aKillInMidSpinCostsNothing) {
    open(diamonds);
    const ForcedSpin win = findSpin([](const SpinResult& result) { return result.payout > 0; });
    const double before = wallet().chips();
    machine->spinWithTest(&win);
    const double after = before - machine->currentTotalBet() + machine->runningSpin()->payout;
    play(.4);
    kill();
    EXPECT_EQ(wallet().chips(), after);
    kill();
    EXPECT_EQ(wallet().chips(), after);
}

// Live events come from outside, and one is asked for between the charge and the outcome.
TEST_F(SpinTest, aBrokenLiveEventCostsNoBet) {
    document["liveOpsEvents"] = {{{"name", "xp"}, {"start", 1}, {"end", 9e9}, {"multiplier", "lots"}}};
    useDocument();
    open(diamonds);
    const ForcedSpin win = findSpin([](const SpinResult& result) { return result.payout > 0; });
    const double before = wallet().chips();
    machine->spinWithTest(&win);
    ASSERT_TRUE(machine->runningSpin());
    const double after = before - machine->currentTotalBet() + machine->runningSpin()->payout;
    waitForButtons();
    EXPECT_EQ(wallet().chips(), after);
}

TEST_F(SpinTest, winsShineOneAfterTheOtherAndALargeOneHasItsLadderFirst) {
    useSheet(diamonds, sample::diamonds);
    open(diamonds);
    const ForcedSpin three = findSpin([](const SpinResult& result) { return result.winLines.size() == 3; });
    machine->spinWithTest(&three);
    const double bets = machine->runningSpin()->payout / machine->currentTotalBet();
    const double ladder = bets >= 20 ? 12 : bets >= 10 ? 7 : bets > 5 ? 4 : 0;
    const double start = time() + 1.1 + ReelSpin::bounceSeconds + (ladder > 0 ? .8 + ladder + .3 : 0);
    const auto wins = machine->runningSpin()->result.winLines;
    for (std::size_t i = 0; i < wins.size(); ++i) {
        play(start + 1.5 * (double(i) + 1) + .1 - time());
        for (int row = 0; row < 3; ++row) EXPECT_EQ(isLit(0, row), wins[i].cells.has(0, row)) << i;
    }
    play(start + 6.1 - time());
    EXPECT_FALSE(isLit(0, 0) || isLit(0, 1) || isLit(0, 2));
}

// 4, 7 and 12 seconds; a tap shows the end, and one count leads the field of the last win.
TEST_F(SpinTest, theLadderIsAsLongAsTheWinIsLarge) {
    useSheet(diamonds, sample::diamonds);  // three lines
    open(diamonds);
    int seen = 0;
    const auto ladder = [this] { return getBelow<WinLadder>(*machine->screen.effects); };
    for (const auto& [low, high, seconds] :
         {std::tuple{0., 5., 0.}, {5.01, 9.99, 4.}, {10., 19.99, 7.}, {20., 900., 12.}}) {
        ForcedSpin win;
        try {
            win = findSpin([&, low = low, high = high](const SpinResult& result) {
                return result.payout > 0 && result.payout / 3 >= low && result.payout / 3 <= high;
            });
        } catch (const std::exception&) {
            continue;  // the sheet pays no such sum
        }
        machine->spinWithTest(&win);
        play(1.1 + ReelSpin::bounceSeconds + .9);
        ASSERT_EQ(ladder() != nullptr, seconds > 0) << low;
        if (seconds > 0) {
            ++seen;
            play(1.2);
            const std::string counted = getBelow<Text>(*ladder()->node().findBelow("WinAmount"))->text();
            EXPECT_NE(counted, Common::stringWithChips(machine->runningSpin()->payout)) << low;
            EXPECT_EQ(machine->screen.win->text(), counted) << low;
            const std::string balance = machine->screen.topHud->coinBalance->text();
            GameHandler::RefreshOnly();  // as after every exchange with the server
            EXPECT_EQ(machine->screen.topHud->coinBalance->text(), balance) << "it follows the ladder";
            play(seconds - 1.5);
            EXPECT_TRUE(ladder()) << low;
            play(1);
            EXPECT_FALSE(ladder()) << low;
            EXPECT_EQ(machine->screen.topHud->coinBalance->text(), Common::stringWithChips(wallet().chips()))
                << "its lines are still shown";
        }
        waitForButtons();
    }
    EXPECT_GE(seen, 2);
}

TEST_F(SpinTest, tenFreeSpinsArePlayedAtTheBetTheyWereWonAt) {
    open(vodiDore);
    machine->onLowerBetButtonClicked();
    const int bet = machine->currentBetAmountIndex();
    const ForcedSpin award =
        findSpin([](const SpinResult& result) { return result.freeSpins > 0 && result.payout > 0; });
    machine->spinWithTest(&award);
    int left = machine->runningSpin()->result.freeSpins;
    player().waitFor("the first free spin",
                     [this] { return machine->runningSpin() && machine->runningSpin()->isFree(); });
    EXPECT_EQ(machine->screen.freeSpinsRemaining->shownNumber(), std::to_string(left - 1));
    EXPECT_EQ(PlayerMachines::instance().freeSpins(vodiDore), left);
    const double experience = PlayerProgress::instance().XP(), chips = wallet().chips();
    double won = 0;
    std::shared_ptr<const SpinTicket> last;
    player().waitFor(
        "the end of the series",
        [&] {
            const auto ticket = machine->runningSpin();
            if (ticket && ticket != last) {
                EXPECT_TRUE(ticket->isFree());
                left += ticket->freeSpinsAwarded() - 1;
                won += ticket->payout;
                last = ticket;
            }
            machine->onRaiseBetButtonClicked();
            return !machine->isRunningFreeSpins() && !ticket;
        },
        600);
    EXPECT_EQ(left, 0);
    EXPECT_EQ(PlayerProgress::instance().XP(), experience);
    EXPECT_NEAR(wallet().chips(), chips + won, .001);
    EXPECT_EQ(PlayerMachines::instance().freeSpins(vodiDore), 0);
    EXPECT_EQ(last->betIndex, bet);
    EXPECT_EQ(machine->screen.freeSpinsWonAmount->shownNumber(), "$" + plainNumber(std::trunc(won)))
        << "what began the series was not won in it";
}

TEST_F(SpinTest, aSingleWinIsShownOnce) {
    open(vodiDore);
    const ForcedSpin win = findSpin([](const SpinResult& result) {
        return result.winLines.size() == 1 && result.freeSpins == 0 && result.payout < 20;
    });
    machine->spinWithTest(&win);
    play(2.2 + ReelSpin::bounceSeconds + 1.4);
    EXPECT_TRUE(isLit(0, 0) || isLit(0, 1) || isLit(0, 2));
    const Vec2 button = screenCentre(machine->screen.spin.button->node());
    player().press(button);
    play(.2);
    EXPECT_TRUE(isReady());
    player().release(button);
    play(.1);
    EXPECT_TRUE(isReady()) << "the press meant the show";
    player().tapAt(button);
    EXPECT_TRUE(machine->runningSpin());
}

TEST_F(SpinTest, aSeriesGoesOnAfterAKillWithItsWilds) {
    open(rarav);
    const ForcedSpin award = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&award);
    player().waitFor(
        "held wilds",
        [this] {
            const auto ticket = machine->runningSpin();
            return ticket && ticket->isFree() && ticket->after.remaining > 1 && !ticket->after.wilds.empty();
        },
        300);
    const FreeSpinSeries owed = machine->runningSpin()->after;
    const double worth = wallet().chips() + machine->runningSpin()->payout;
    play(.5);
    kill();
    EXPECT_NEAR(wallet().chips(), worth, .001);
    open(rarav);
    player().waitFor("the next free spin", [this] { return machine->runningSpin() != nullptr; });
    const auto next = machine->runningSpin();
    EXPECT_TRUE(next->isFree());
    EXPECT_EQ(next->before.remaining, owed.remaining);
    EXPECT_EQ(next->before.winnings, owed.winnings);
    EXPECT_EQ(next->before.wilds, owed.wilds);
}

// The second series of a visit has nothing of the first.
TEST_F(SpinTest, heldWildsEndWithTheirSeries) {
    open(rarav);
    const ForcedSpin award = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    for (int series = 0; series < 2; ++series) {
        machine->spinWithTest(&award);
        player().waitFor("the first free spin",
                         [this] { return machine->runningSpin() && machine->runningSpin()->isFree(); });
        EXPECT_TRUE(machine->runningSpin()->before.wilds.empty());
        waitForButtons(900);
    }
}

TEST_F(SpinTest, aWildWalksOffTheReelsInRespinsThatCostNothing) {
    open(zuraRuza);
    const ForcedSpin landing = findSpin(
        [](const SpinResult& result) { return result.wilds.count() == 1 && result.wilds.countOn(3) == 1; },
        {.reelSet = ReelSet::Wild});
    const double before = wallet().chips(), bet = machine->currentTotalBet();
    machine->spinWithTest(&landing);
    double won = 0;
    int respins = 0;
    std::shared_ptr<const SpinTicket> last;
    player().waitFor(
        "the end of the walk",
        [&] {
            const auto ticket = machine->runningSpin();
            if (ticket && ticket != last) {
                won += ticket->payout;
                respins += ticket->paidBy == SpinPaidBy::Respin;
                last = ticket;
            }
            return isReady();
        },
        200);
    EXPECT_GE(respins, 3);  // more when another wild lands
    EXPECT_NEAR(wallet().chips(), before - bet + won, .001);
}

TEST_F(SpinTest, theFirstPresentCountsAndTheOthersClose) {
    useSheet(zuraRuza, sample::zuraruza);
    open(zuraRuza);
    const ForcedSpin pick = stops({0, 0, 0, 0, 0});
    const double before = wallet().chips(), bet = machine->currentTotalBet();
    machine->spinWithTest(&pick);
    const auto ticket = machine->runningSpin();
    ASSERT_TRUE(ticket->pick);
    player().waitForNode("Pick 1");
    play(.5);
    EXPECT_NEAR(wallet().chips(), before - bet + ticket->payout, .001);
    player().tap("Pick 1");
    player().tapAt(screenCentre(player().waitForNode("Pick 2")));
    play(1.2);
    EXPECT_NEAR(wallet().chips(), before - bet + ticket->payout + ticket->prize, .001);
    EXPECT_EQ(PlayerMachines::instance().freeSpins(zuraRuza), ticket->pick->freeSpins);
}

// Whenever it is tapped: while the reels turn, while a win is shown, or between two spins.
TEST_F(SpinTest, stopOnlyStops) {
    open(vodiDore);
    const ForcedSpin win =
        findSpin([](const SpinResult& result) { return result.payout > 0 && result.freeSpins == 0; });
    const auto isResting = [this] { return !machine->runningSpin(); };
    for (const double seconds : {.5, 3., 0.}) {
        machine->enableOrDisableAutoSpin(true);
        const double before = wallet().chips(), bet = machine->currentTotalBet();
        machine->spinWithTest(&win);
        const double payout = machine->runningSpin()->payout;
        play(seconds);
        if (seconds == 0) player().waitFor("the pause", isResting);
        player().tap("STOP");
        waitForButtons();
        play(5);
        EXPECT_NEAR(wallet().chips(), before - bet + payout, .001) << seconds;
    }
}

TEST_F(SpinTest, automaticSpinsWaitUntilEveryDialogIsClosed) {
    useLevelForEachSpin();
    open(diamonds);
    machine->onAutoSpinClick();
    player().waitForNode("CollectReward", 60);
    play(.5);
    const double before = wallet().chips();
    play(60);
    EXPECT_EQ(wallet().chips(), before);
    player().backKey();
    player().waitFor("the next spin", [this] { return machine->runningSpin() != nullptr; }, 3);
}

TEST_F(SpinTest, anAwardOfFreeSpinsWaitsUntilEveryDialogIsClosed) {
    useLevelForEachSpin();
    open(vodiDore);
    const ForcedSpin award = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&award);
    player().waitForNode("CollectReward", 60);
    play(30);
    EXPECT_FALSE(machine->isRunningFreeSpins());
    player().tap("CollectReward");
    play(.5);
    EXPECT_TRUE(machine->screen.freeSpins->node().isActive());
}

TEST_F(SpinTest, nothingIsBoughtWhileTheReelsTurn) {
    open(diamonds);
    const Button& buy = *machine->screen.topHud->buyButton;
    EXPECT_TRUE(buy.isInteractable());
    machine->SpinReels();
    EXPECT_FALSE(buy.isInteractable());
    waitForButtons();
    EXPECT_TRUE(buy.isInteractable());
}

// A win is still being counted when the next bet is paid, or a reward comes.
TEST_F(SpinTest, theBalanceIsTheWallet) {
    open(diamonds);
    const auto shown = [this] { return machine->screen.topHud->coinBalance->text(); };
    const ForcedSpin win = findSpin([](const SpinResult& result) { return result.payout > 0; });
    machine->spinWithTest(&win);
    play(1.6);
    machine->SpinReels();
    play(.2);
    machine->SpinReels();
    ASSERT_TRUE(machine->runningSpin());
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(shown(), Common::stringWithChips(wallet().chips()));
        play(.5);
    }
    waitForButtons();
    wallet().addFreeChips(5000, false);
    GameHandler::RefreshOnly();
    play(3);
    EXPECT_EQ(shown(), Common::stringWithChips(wallet().chips()));
}

// A tap on the reels or on STOP brings them to rest and the payout with them, another one ends the show.
TEST_F(SpinTest, tapsSaveTimeAndNothingElse) {
    open(vodiDore);
    const ForcedSpin win = findSpin([](const SpinResult& result) {
        return result.winLines.size() >= 3 && result.freeSpins == 0 && result.payout < 20;
    });
    const Vec2 reels = screenCentre(machine->screen.reels->node()),
               button = screenCentre(machine->screen.spin.button->node());
    for (const Vec2 tapped : {reels, button}) {
        machine->spinWithTest(&win);
        const double before = wallet().chips();
        const auto ticket = machine->runningSpin();
        play(.3);
        player().tapAt(tapped);
        play(.8);
        EXPECT_FALSE(machine->screen.reels->isMoving());
        EXPECT_NEAR(wallet().chips(), before + ticket->payout, .001);
        player().tapAt(tapped);
        play(.2);
        EXPECT_TRUE(isReady());
    }
}

TEST_F(SpinTest, aTokenPaysWhenTheWalletCannot) {
    open(diamonds);
    wallet().addChips(-wallet().chips());
    machine->SpinReels();
    EXPECT_FALSE(machine->runningSpin());
    EXPECT_TRUE(machine->screen.lowChips->isActive());
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    machine->SpinReels();
    ASSERT_TRUE(machine->runningSpin());
    EXPECT_EQ(machine->runningSpin()->paidBy, SpinPaidBy::Token);
    EXPECT_EQ(wallet().freeSpinTokens(), 0);
    EXPECT_EQ(wallet().chips(), 0);
}

TEST_F(SpinTest, automaticSpinsEndWithTheChipsAndTheButtonsComeBack) {
    open(diamonds);
    player().hold(machine->screen.spin.button->node(), .7);
    player().waitFor("the offer of chips", [this] {
        wallet().addChips(-wallet().chips());
        return machine->screen.lowChips->isActive();
    });
    player().tap("LowChips/CloseButton");
    waitForButtons();
}

TEST_F(SpinTest, tokensAreNotPlayedAtTheBetOfTheFreeSpinsBeforeThem) {
    FreeSpinSeries{.remaining = 1, .betIndex = 3}.store(vodiDore);
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    open(vodiDore);
    EXPECT_EQ(machine->currentBetAmountIndex(), 3);
    player().waitFor("the free spin", [this] { return machine->runningSpin() != nullptr; });
    waitForButtons();
    EXPECT_EQ(machine->currentBetAmountIndex(), 0);
}

TEST_F(SpinTest, aTokenThatComesWhileTheMachineRestsIsPlayedAtItsOwnBetAndGivesTheChosenOneBack) {
    open(diamonds);
    machine->onMaxBetButtonClicked();
    const int highest = machine->currentBetAmountIndex();
    ASSERT_GT(highest, 0);
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    EXPECT_FALSE(machine->screen.bet.plus->isInteractable());
    machine->SpinReels();
    ASSERT_TRUE(machine->runningSpin());
    EXPECT_EQ(machine->runningSpin()->betIndex, 0);
    waitForButtons();
    EXPECT_EQ(machine->currentBetAmountIndex(), highest);
}

TEST_F(SpinTest, betButtonsGoAroundAndTheHighestBetStopsAtTheWallet) {
    open(diamonds);
    const int last = machine->visit.slotMachineData->numberOfPossibleBets() - 1;
    while (machine->currentBetAmountIndex() > 0) machine->onLowerBetButtonClicked();
    machine->onLowerBetButtonClicked();
    EXPECT_EQ(machine->currentBetAmountIndex(), last);
    machine->onRaiseBetButtonClicked();
    EXPECT_EQ(machine->currentBetAmountIndex(), 0);
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    machine->onRaiseBetButtonClicked();
    GameHandler::OnBetChoose().raise(0, 2, machine->visit.slotMachineData->totalBetForIndex(2));
    EXPECT_EQ(machine->currentBetAmountIndex(), 0) << "a token is played at its own bet";
    wallet().deductFreeSpinToken();
    machine->onMaxBetButtonClicked();
    EXPECT_EQ(machine->currentBetAmountIndex(), last);
    EXPECT_FALSE(machine->runningSpin());
    machine->onMaxBetButtonClicked();
    EXPECT_TRUE(machine->runningSpin());
}

TEST_F(SpinTest, theChosenBetIsTheOnePlayed) {
    open(diamonds);
    player().tap("TotalBetButton");
    auto* chooser = findFirst<ChooseBetDialogBox>();
    ASSERT_TRUE(chooser);
    const double lowest = chooser->bets().front();
    play(.5);
    player().tap("Row " + std::to_string(chooser->bets().size() - 1));
    EXPECT_EQ(machine->currentTotalBet(), lowest);
}

TEST_F(SpinTest, aNamedTestSpinsAtOnceOrWaitsForTheRunningSpin) {
    Json sheet = parseObject(sample::diamonds);
    sheet["tests"] = {{"first", {0, 0, 0}}, {"second", {1, 1, 1}}};
    useSheet(diamonds, sheet.dump());
    open(diamonds);
    const BaseSlotMachineData& data = *machine->visit.slotMachineData;
    const auto names = data.testNames();
    ASSERT_EQ(names.size(), 2U);
    machine->queueTest(names.front());
    const auto first = machine->runningSpin();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->result.stops, data.testForName(names.front())->stops);
    machine->queueTest(names.back());
    EXPECT_EQ(machine->runningSpin(), first);
    waitForButtons();
    machine->SpinReels();
    ASSERT_TRUE(machine->runningSpin());
    EXPECT_EQ(machine->runningSpin()->result.stops, data.testForName(names.back())->stops);
}

TEST_F(SpinTest, aTestThatSpeaksOfCoinsOrSpinsBringsThem) {
    open(zuraRuza);
    const auto stops = findSpin([](const SpinResult& result) { return !result.pickItems.empty(); }).stops;
    const Json pick{{"stops", *stops}, {"reel_set", "bonus"}};
    document["slotMachines"]["m.SlotMachine37"]["gen2data"]["gen2pars"]["tests"] = {{"Pick_Coins", pick},
                                                                                    {"pick_spins", pick}};
    kill();
    for (int luck = 0; luck < 12; ++luck) {
        const bool wantsSpins = luck % 2;
        open(zuraRuza);
        machine->queueTest(wantsSpins ? "pick_spins" : "Pick_Coins");
        ASSERT_TRUE(machine->runningSpin()->pick);
        EXPECT_EQ(machine->runningSpin()->pick->isFreeSpins, wantsSpins);
        kill();
        FreeSpinSeries().store(zuraRuza);
    }
}

TEST_F(SpinTest, theMenuOfTestsGivesTheNameThatWasTapped) {
    open(diamonds);
    std::string picked;
    std::vector<NamedTest> tests;
    for (int i = 0; i < 40; ++i) tests.push_back({"test " + std::to_string(i), "Test"});
    addTestMenu(machine->node(), tests, [&](const std::string& name) { picked = name; });
    play(.5);
    for (const char* name : {"test 0", "test 39"}) {
        player().tap(name);
        EXPECT_EQ(picked, name);
    }
}

TEST_F(SpinTest, onlyTestBuildsOfferOutcomes) {
    useSheet(diamonds, sample::diamonds);
    open(diamonds);
    if (GameConfiguration::debugFeaturesEnabled()) return expectOutcomeToPlay("nue_bonus");
    EXPECT_FALSE(machine->node().findBelow("Btn_Debug"));
    machine->onDebugButtonClicked();
    EXPECT_FALSE(machine->node().findBelow("PanelDebugMenu"));
    machine->clickedDebugButtonWithTestName("nue_bonus");
    EXPECT_FALSE(machine->runningSpin());
}

TEST_F(SpinTest, theRewardOfALevelIsPaidOnceHoweverItsDialogGoes) {
    enum class End { collected, backKey, killed };
    useLevelForEachSpin();
    for (const End end : {End::collected, End::backKey, End::killed}) {
        open(diamonds);
        const ForcedSpin any = stops({0, 0, 0});
        machine->spinWithTest(&any);
        ASSERT_TRUE(machine->runningSpin()->levelledUp);
        const double reward = levelUpReward();
        ASSERT_GT(reward, 0);
        const double chips = wallet().chips() + machine->runningSpin()->payout;
        player().waitForNode("CollectReward", 60);
        play(.5);
        EXPECT_FALSE(player().find("MaxBetWell")) << "no level raises the bets of this machine";
        EXPECT_EQ(wallet().chips(), chips);
        if (end == End::collected) player().tap("CollectReward");
        if (end == End::backKey) player().backKey();
        play(.1);
        if (end != End::killed) EXPECT_EQ(wallet().chips(), chips + reward);
        kill();
        EXPECT_EQ(wallet().chips(), chips + reward);
    }
}

TEST_F(SpinTest, twoLevelsBringBothRewards) {
    useLevelForEachSpin();
    open(diamonds);
    const ForcedSpin any = stops({0, 0, 0});
    double chips = wallet().chips();
    for (int level = 0; level < 2; ++level) {
        machine->spinWithTest(&any);
        const auto ticket = machine->runningSpin();
        chips += ticket->payout - machine->currentTotalBet() + levelUpReward();
        player().waitForNode("CollectReward", 60);
        machine->spinWithTest(&any);
        EXPECT_EQ(machine->runningSpin(), ticket) << "a spin waits until the new level was seen";
        waitForButtons();
        EXPECT_EQ(wallet().chips(), chips);
    }
}

// However short it was: in the lobby nothing else would tell of it.
TEST_F(SpinTest, eachVisitEndsWithASynchronisation) {
    int synchronisations = 0;
    dataLinks().requests.updateMobileData = [&](const ServerReply& reply) {
        ++synchronisations;
        deliver([reply] { reply("{}"); });
    };
    for (int visit = 1; visit <= 2; ++visit) {
        open(diamonds);
        waitForButtons();
        EXPECT_EQ(synchronisations, visit - 1);
        player().backKey();
        play(1);
        EXPECT_EQ(synchronisations, visit);
    }
}

TEST_F(SpinTest, nobodyLeavesWhileTheMachineOwesSomething) {
    open(diamonds);
    const ForcedSpin any = stops({0, 0, 0});
    machine->spinWithTest(&any);
    play(.5);
    player().backKey();
    EXPECT_TRUE(machine);
    player().tapAt(screenCentre(machine->screen.back->node()));
    EXPECT_TRUE(machine);
    waitForButtons();
    Node& presents = instantiate("Prefabs/Popups/SelectGiftBonusGame");
    player().backKey();
    EXPECT_TRUE(machine);
    destroy(presents);
    player().backKey();
    EXPECT_FALSE(machine);
}

// Whichever presents are opened; a second one in a round brings nothing.
TEST_F(SpinTest, pickedPresentsHoldWhatWasDrawn) {
    auto& game = *getBelow<CollectItemsBonusGame>(instantiate("Prefabs/Popups/SelectGiftBonusGame"));
    game.CurrentBetAmount = 1000;
    const double drawn = game.drawPrizes();
    const Weak<Node> popup = game.node();
    double shown = 0;
    for (int round = 0; round < 3; ++round) {
        play(.7);
        const int picked = round + 1;
        player().tap("Gift " + std::to_string(picked));
        player().tapAt(screenCentre(player().waitForNode("Gift 4")));
        shown += *ungroup(game.gift[static_cast<std::size_t>(picked)].prize->text().substr(1));
        play(1.6);
    }
    EXPECT_GT(drawn, 0);
    EXPECT_EQ(shown, drawn);
    EXPECT_EQ(game.totalAmountWonText->text(), "$" + grouped(drawn));
    play(3.2);
    EXPECT_FALSE(popup);
}

class WindowTest : public MachineTest, public ::testing::WithParamInterface<Vec2> {
protected:
    WindowTest() : MachineTest(GetParam()) {}
};

TEST_P(WindowTest, theReelsStandBetweenTheBars) {
    const auto edges = [](const Node& node) {
        const Transform onScreen = toScreen(node);
        return std::pair{onScreen(node.size() * -.5f).y, onScreen(node.size() / 2).y};
    };
    for (const int index : {diamonds, rarav}) {
        open(index);
        const auto [stageBottom, stageTop] = edges(*machine->node().findBelow("Stage"));
        const auto [bottom, top] = edges(machine->screen.frame->node());
        EXPECT_GT(bottom, stageBottom) << index;
        EXPECT_LT(top, stageTop) << index;
        EXPECT_LT(screenCentre(machine->screen.title->node()).y, stageTop) << index;
    }
}

INSTANTIATE_TEST_SUITE_P(Shapes, WindowTest,
                         ::testing::Values(Vec2{1366, 768}, Vec2{1560, 720}, Vec2{2400, 800},
                                           Vec2{900, 1400}));

TEST(Reels, runLongerWhileOneMoreScatterMayCome) {
    const SpinStyle style{.landings = {1, 2, 3, 4, 5}, .suspense = 2};
    const std::pair<CellSet, std::vector<double>> cases[] = {
        {{}, {1, 2, 3, 4, 5}},
        {{{1, 0, 2, 0, 0}}, {1, 2, 3, 6, 7}},
        {{{3, 0, 0, 0, 1}}, {1, 2, 3, 4, 5}},  // two on one reel count once
    };
    for (const auto& [scatters, landings] : cases) EXPECT_EQ(landingsOf(style, 5, scatters), landings);
}

TEST(Bets, theChooserOffersTheFiveAroundTheBetInPlayAndOfEachTierTheSmallest) {
    const std::vector<double> bets{100, 200, 500, 1000, 2000, 5000};
    struct Case {
        std::vector<double> tiers;
        double inPlay;
        std::vector<double> offered;
    };
    const Case cases[] = {
        {{500, 1000, 10000}, 100, {100, 200, 500, 1000}},
        {{500, 1000, 10000}, 5000, {100, 200, 500, 1000, 5000}},
        {{100, 150}, 100, {100, 200}},  // no bet is taken twice
        {{}, 5000, {200, 500, 1000, 2000, 5000}},
        {{}, 100, {100, 200, 500, 1000, 2000}},
        {{}, 1000, {200, 500, 1000, 2000, 5000}},
    };
    for (const auto& [tiers, inPlay, offered] : cases) EXPECT_EQ(offeredBets(bets, tiers, inPlay), offered);
}

}  // namespace

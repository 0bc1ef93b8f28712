// What a player sees and gets on a classic machine, spin by spin.
#include "base/number_text.h"
#include "core/count_up.h"
#include "data/player_collections.h"
#include "data/player_identity.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/widgets.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/free_spin_panel.h"
#include "machines/parts/machine_level_up.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

constexpr int bonus = Symbols::BONUS, scatter = Symbols::SCATTER, treasure = Symbols::TREASURE;

class ClassicTest : public MachineTest {
protected:
    ClassicTest() : MachineTest({683, 384}) {}

    void openClassic() { classic = openClassicMachine(player()); }
    void leaveAndReturn() {
        classic->OnBackButtonPressed();
        player().frames(2);
        ASSERT_FALSE(classic);
        openClassic();
    }
    bool isReady() { return !classic->runningSpin() && classic->screen.back->isInteractable(); }
    void takeRewards() {
        for (const char* button : {"StartBonusPool", "CollectReward"})
            if (player().canTap(button)) player().tap(button);
    }
    void waitUntilReady() {
        player().waitFor("the buttons", [this] { return isReady(); }, 120);
    }
    void spinAndWait(const Window& window) {
        classic->startSpin(&window);
        waitUntilReady();
    }
    bool isShown(const char* name) { return player().find(name) != nullptr; }
    Window bonusOn(int reel) { return classicWindow({{reel, {reel, bonus, reel}}}); }

    Weak<ClassicMachineScript> classic;
};

TEST_F(ClassicTest, aSpinIsChargedAtOnceAndCreditedWithTheLastReel) {
    openClassic();
    const double before = wallet().chips(), bet = classic->bet().total();
    const Window win = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}});
    classic->startSpin(&win);
    const double payout = classic->runningSpin()->payout;
    EXPECT_GT(payout, 0);
    play(1.2);
    EXPECT_EQ(wallet().chips(), before - bet);
    play(.1);
    EXPECT_EQ(wallet().chips(), before - bet + payout);
}

TEST_F(ClassicTest, anOutcomeThatIsChosenWhileASpinRunsIsThatOfTheNextOne) {
    openClassic();
    const Window loss = classicWindow(), win = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}});
    classic->startSpin(&loss);
    const auto first = classic->runningSpin();
    const double before = wallet().chips();
    classic->startSpin(&win);
    EXPECT_EQ(classic->runningSpin(), first);
    player().waitFor("the next spin", [&] { return classic->runningSpin() != first && !isReady(); });
    ASSERT_TRUE(classic->runningSpin());
    EXPECT_EQ(classic->runningSpin()->result.window, win);
    EXPECT_EQ(wallet().chips(), before - classic->bet().total());
}

TEST_F(ClassicTest, aTapEndsTheShowOfWinsAndTheNextOneSpins) {
    openClassic();
    const Window win = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}});
    for (Node* place : {&classic->screen.spin.button->node(), &classic->screen.reels->node()}) {
        classic->startSpin(&win);
        play(1.7);
        const double before = wallet().chips();
        player().tap(*place);
        play(.2);
        EXPECT_TRUE(isReady());
        EXPECT_EQ(wallet().chips(), before);
    }
    player().tap(classic->screen.spin.button->node());
    EXPECT_TRUE(classic->runningSpin());
}

TEST_F(ClassicTest, maxBetStaysOffForThoseWhoDoNotWantIt) {
    PlayerIdentity::instance().setMaxBetDisabled(true);
    openClassic();
    EXPECT_FALSE(classic->screen.maxBet->isInteractable());
    PlayerIdentity::instance().setMaxBetDisabled(false);
}

TEST_F(ClassicTest, tokensAreNotBet) {
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    openClassic();
    for (const auto& button : {classic->screen.lines, classic->screen.coins, classic->screen.chooseBet})
        EXPECT_FALSE(button->isInteractable());
    spinAndWait(classicWindow());
    EXPECT_TRUE(classic->screen.lines->isInteractable());
}

TEST_F(ClassicTest, maxBetTakesWhatTheWalletCanPay) {
    document["chooseHighestBetForMaxBet"] = true;
    Json& lines = document["payLines"];
    while (lines.size() < 30) lines.push_back(lines[lines.size() - 20]);
    useDocument();
    for (const auto& [chips, payLines] : {std::pair{50., 30}, {20., 20}}) {
        wallet().addChips(chips - wallet().chips());
        openClassic();
        classic->onBetMaxClick();
        ASSERT_TRUE(classic->runningSpin()) << chips;
        EXPECT_EQ(classic->bet().perLine, 1);
        EXPECT_EQ(classic->bet().payLines, payLines);
        kill();
    }
}

// The levels promise more bets than the list has.
TEST_F(ClassicTest, theBetsOfALevelEndWithTheList) {
    document["playerBets"] = {1, 2};
    useDocument();
    openClassic();
    classic->onChipsClick();
    EXPECT_EQ(classic->bet().perLine, 2);
    classic->onChipsClick();
    EXPECT_EQ(classic->bet().perLine, 1);
}

TEST_F(ClassicTest, aPoolThatWasNeverPaidIsPaidOnceOnEntry) {
    for (int reel = 0; reel < classicReels; ++reel)
        PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel), classicMachine);
    const double before = wallet().chips();
    openClassic();
    const double after = wallet().chips();
    EXPECT_GE(after, before + 250);
    player().backKey();  // the dialog is to be answered
    EXPECT_TRUE(classic);
    player().tap("CollectBonusPool");
    play(.5);
    leaveAndReturn();
    EXPECT_EQ(wallet().chips(), after);
    EXPECT_FALSE(isShown("CollectBonusPool"));
}

TEST_F(ClassicTest, aPoolThatCannotBePaidLocksNobodyIn) {
    document["slotMachineConstants"]["bonusMultipliers"] = Json::array();
    useDocument();
    for (int reel = 0; reel < classicReels; ++reel)
        PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel), classicMachine);
    FreeSpinSeries{.remaining = 1}.store(classicMachine);
    openClassic();
    player().waitFor("the free spin", [this] { return classic->runningSpin() != nullptr; });
    waitUntilReady();
}

TEST_F(ClassicTest, theLineWinsOfASpinThatOpensAPoolFollowItsDialog) {
    openClassic();
    const Window window = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}, {4, {4, bonus, 4}}});
    const double before = wallet().chips() - classic->bet().total();
    classic->startSpin(&window);
    const double payout = classic->runningSpin()->payout;
    play(4);
    EXPECT_EQ(wallet().chips(), before);
    player().tap("StartBonusPool");
    play(.2);
    EXPECT_EQ(wallet().chips(), before + payout);
    EXPECT_TRUE(isShown("BonusPoolMeter"));
}

// The time of a pool runs out while its dialog is open: the spin goes on, and nothing of the pool is left.
TEST_F(ClassicTest, anExpiredPoolHoldsNothingUpAndLeavesNoSymbols) {
    openClassic();
    const Window first = bonusOn(1), second = bonusOn(3);
    classic->startSpin(&first);
    play(3);
    EXPECT_TRUE(isShown("StartBonusPool"));
    stage->setUtc(utcNow() + 5 * 3600);
    waitUntilReady();
    EXPECT_FALSE(isShown("BonusPoolMeter"));
    classic->startSpin(&second);
    EXPECT_EQ(classic->runningSpin()->bonus->pool.count(), 1);
}

TEST_F(ClassicTest, theFifthBonusSymbolPaysThePoolOnceAndBeginsAnew) {
    openClassic();
    for (int reel = 0; reel < classicReels; ++reel) {
        const Window window = bonusOn(reel);
        const double before = wallet().chips() - classic->bet().total();
        classic->startSpin(&window);
        const double won = classic->runningSpin()->prize;
        play(3);
        EXPECT_EQ(wallet().chips(), before + won);
        EXPECT_EQ(won > 0, reel == 4);
        if (reel == 0) player().tap("StartBonusPool");
        if (reel == 4) player().tap("CollectBonusPool");
        waitUntilReady();
        EXPECT_EQ(wallet().chips(), before + won);
    }
    EXPECT_FALSE(isShown("BonusPoolMeter"));
    EXPECT_EQ(BonusPool::of(classicMachine).count(), 0);
}

TEST_F(ClassicTest, theFieldOfTheLastWinAddsThePoolToTheLines) {
    for (int reel = 0; reel < 4; ++reel)
        PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel), classicMachine);
    openClassic();
    const Window window = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}, {4, {4, bonus, 4}}});
    classic->startSpin(&window);
    const auto ticket = classic->runningSpin();
    ASSERT_GT(ticket->prize, 0);
    player().waitForNode("CollectBonusPool", 60);
    EXPECT_EQ(classic->screen.win->text(), chipsText(ticket->payout)) << "its wins are shown first";
    play(1);
    player().tap("CollectBonusPool");
    waitUntilReady();
    EXPECT_EQ(classic->screen.win->text(), chipsText(ticket->payout + ticket->prize));
}

TEST(BonusWheel, runsFromOneToTenInACircle) {
    const std::pair<int, std::array<int, 5>> cases[] = {
        {1, {9, 10, 1, 2, 3}}, {2, {10, 1, 2, 3, 4}}, {5, {3, 4, 5, 6, 7}}, {10, {8, 9, 10, 1, 2}}};
    for (const auto& [won, wheel] : cases) EXPECT_EQ(bonusWheelAround(won), wheel) << won;
}

TEST_F(ClassicTest, aLevelThatRoseWithATreasureIsTold) {
    openClassic();
    PlayerProgress::instance().addXP(4990, classicMachine);
    const Window window = classicWindow({{2, {2, treasure, 2}}});
    const double before = wallet().chips() - classic->bet().total();
    classic->startSpin(&window);
    ASSERT_TRUE(classic->runningSpin()->levelledUp);
    const double won = treasureChips(*classic->runningSpin());
    EXPECT_EQ(won, 2 * classic->bet().total());
    player().waitForNode("CollectReward", 60);
    play(.5);
    EXPECT_EQ(findFirst<Machine::LevelUpDialogBox>()->newMaxBetText->text(), "$10 per line");
    player().tap("CollectReward");
    play(.2);
    EXPECT_EQ(wallet().chips(), before + won + 1000);
}

TEST_F(ClassicTest, aChestPaysWholeChipsAndAtLeastOne) {
    document["treasureBoxChoices"][0][1]["Resource.CasinoChips"] = .07;
    useDocument();
    openClassic();
    const Window window = classicWindow({{2, {2, treasure, 2}}});
    for (const auto& [bet, chips] : {std::pair{20, 2}, {1, 1}}) {
        EXPECT_EQ(classic->bet().total(), bet);
        classic->startSpin(&window);
        EXPECT_EQ(treasureChips(*classic->runningSpin()), chips);
        waitUntilReady();
        classic->onLinesClick();  // all were chosen
    }
}

TEST_F(ClassicTest, aLevelThatLeavesTheHighestBetAsItWasDoesNotNameIt) {
    document["playerLevels"][1]["maxBetIndex"] = document["playerLevels"][0]["maxBetIndex"];
    useDocument();
    openClassic();
    PlayerProgress::instance().addXP(4990, classicMachine);
    const Window window = classicWindow();
    classic->startSpin(&window);
    player().waitForNode("CollectReward", 60);
    EXPECT_TRUE(player().find("RewardWell"));
    EXPECT_FALSE(player().find("MaxBetWell"));
}

// The field of the last win shows its chips, and the celebration counts on from there.
TEST_F(ClassicTest, aChestShowsWhatItHeldUntilATapEndsIt) {
    giveCollection(document, 9, 3);
    useDocument();
    const int wild = Symbols::WILD;
    const Window window = classicWindow({{0, {0, wild, 0}},
                                         {1, {1, wild, treasure}},
                                         {2, {2, wild, 2}},
                                         {3, {3, wild, 3}},
                                         {4, {4, wild, 4}}});
    struct Case {
        int level;
        bool isTapped;
    };
    for (const auto& [level, isTapped] : {Case{0, false}, Case{0, true}, Case{5, false}}) {
        if (level > 0) PlayerCollections::instance().setLevel(level, classicMachine);
        openClassic();
        classic->startSpin(&window);
        const auto ticket = classic->runningSpin();
        player().waitForNode("TreasureWin");
        play(1);
        EXPECT_EQ(classic->screen.win->text(), chipsText(treasureChips(*ticket)));
        EXPECT_TRUE(isShown("Item Resource.A"));
        if (isTapped) player().tap(classic->screen.reels->node());
        play(1.2);
        EXPECT_EQ(isShown("TreasureWin"), !isTapped);
        EXPECT_EQ(isShown("CollectionPopup"), !isTapped && level == 0) << "a complete collection takes none";
        player().waitForNode("WinAmount", 20);
        CountUp& field = CountUp::on(*classic->screen.win);
        for (double before = treasureChips(*ticket); isShown("WinAmount"); play(.1)) {
            EXPECT_GE(field.shown(), before);
            before = field.shown();
        }
        EXPECT_EQ(field.shown(), ticket->payout);
        kill();
    }
}

TEST_F(ClassicTest, aSeriesEndsWithAllThatItHasWon) {
    openClassic();
    const Window scatters = classicWindow({{0, {0, scatter, 0}}, {2, {2, 2, scatter}}, {4, {scatter, 4, 4}}});
    classic->startSpin(&scatters);
    double won = 0;
    std::shared_ptr<const ClassicTicket> last;
    const auto isOver = [&] {
        const auto ticket = classic->runningSpin();
        if (ticket && ticket != last && ticket->isFree()) won += ticket->payout;
        if (ticket) last = ticket;
        takeRewards();
        return isReady();
    };
    player().waitFor("the end of the series", isOver, 900);
    ASSERT_GT(last->payout, 0) << "its last spin must win for this test";
    EXPECT_EQ(classic->screen.freeSpinsWonAmount->shownNumber(), "$" + plainNumber(std::trunc(won)));
    EXPECT_EQ(classic->screen.win->text(), chipsText(won)) << "until the next spin";
    play(5);
    EXPECT_EQ(classic->screen.effects->childCount(), 0) << "nothing of it is left";
}

TEST_F(ClassicTest, freeSpinsWaitUntilTheirPlayerSeesThem) {
    openClassic();
    PlayerProgress::instance().addXP(4990, classicMachine);
    const Window window = classicWindow({{0, {0, scatter, 0}}, {2, {2, 2, scatter}}, {4, {scatter, 4, 4}}});
    classic->startSpin(&window);
    player().waitForNode("CollectReward", 60);
    play(30);
    EXPECT_FALSE(classic->isRunningFreeSpins());
    player().tap("CollectReward");
    play(ClassicMachineScript::freeSpinsWonSeconds + 1);
    EXPECT_TRUE(classic->isRunningFreeSpins());
}

TEST_F(ClassicTest, itIsEveningWhileFreeSpinsRun) {
    openClassic();
    Image& evening = *classic->screen.evening;
    evening.setSprite(Sprite::fromPixels(1, 1, std::vector<std::uint32_t>{0xff402080}, {}));
    const Window window = classicWindow({{0, {0, scatter, 0}}, {2, {2, 2, scatter}}, {4, {scatter, 4, 4}}});
    classic->startSpin(&window);
    EXPECT_FALSE(evening.node().isActive());
    player().waitFor("free spins", [this] { return classic->isRunningFreeSpins(); }, 60);
    play(.5);
    EXPECT_TRUE(evening.node().isActive());
    player().waitFor("their end", [this] { return !classic->isRunningFreeSpins(); }, 600);
    play(ClassicMachineScript::freeSpinsUIShowDuration + .1);
    EXPECT_FALSE(evening.node().isActive());
}

// A series goes on at the bet it was won at, also after the machine was left or the game was killed.
TEST_F(ClassicTest, freeSpinsKeepTheirBet) {
    openClassic();
    classic->onLinesClick();  // from all lines to one
    ASSERT_EQ(classic->bet().payLines, 1);
    const Window window = classicWindow({{0, {0, scatter, 0}}, {2, {2, 2, scatter}}, {4, {scatter, 4, 4}}});
    classic->startSpin(&window);
    EXPECT_EQ(classic->runningSpin()->after.remaining, 5);
    play(.5);
    const double before = wallet().chips();
    kill();
    openClassic();
    EXPECT_EQ(wallet().chips(), before);
    EXPECT_EQ(classic->bet().payLines, 1);
    player().waitFor("the first free spin", [this] { return classic->runningSpin() != nullptr; });
    EXPECT_TRUE(classic->runningSpin()->isFree());
    EXPECT_EQ(classic->runningSpin()->after.remaining - classic->runningSpin()->result.freeSpins, 4);
    const auto isOver = [this] {
        takeRewards();
        return isReady();
    };
    player().waitFor("their end", isOver, 900);
    EXPECT_GT(classic->bet().payLines, 1) << "as the machine opens";
}

TEST_F(ClassicTest, aMachineMayPlayAllItsLines) {
    document["slotMachines"]["m.SlotMachine0"]["playsAllLines"] = true;
    document["chooseHighestBetForMaxBet"] = true;
    useDocument();
    openClassic();
    const int all = classic->bet().payLines;
    classic->onLinesClick();
    EXPECT_EQ(classic->bet().payLines, all);
    EXPECT_FALSE(classic->screen.lines->isInteractable());
    wallet().addChips(all - 1 - wallet().chips());
    classic->onBetMaxClick();
    EXPECT_EQ(classic->bet().total(), all);
    EXPECT_TRUE(classic->screen.lowChips->isActive()) << "it offers chips, not fewer lines";
}

TEST_F(ClassicTest, theLastTokenGivesTheBetBackOnce) {
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    openClassic();
    const double before = wallet().chips();
    spinAndWait(classicWindow());
    EXPECT_EQ(wallet().chips(), before);
    EXPECT_EQ(wallet().freeSpinTokens(), 0);
    classic->onLinesClick();
    const int chosen = classic->bet().payLines;
    spinAndWait(classicWindow());
    EXPECT_EQ(classic->bet().payLines, chosen);
}

TEST_F(ClassicTest, aTapOnStopEndsTheAutomaticSpinsAfterTheRunningOne) {
    openClassic();
    classic->onAutoSpinClick();
    const auto first = classic->runningSpin();
    player().waitFor("the second spin",
                     [&] { return classic->runningSpin() && classic->runningSpin() != first; });
    player().waitFor("its payout", [&] { return classic->runningSpin()->isCredited; });
    classic->onSpinClick();
    const double before = wallet().chips();
    if (classic->runningSpin()->result.freeSpins == 0) {
        waitUntilReady();
        play(5);
        EXPECT_EQ(wallet().chips(), before);
    }
}

// Tables that cannot be read cost nothing.
TEST_F(ClassicTest, aSpinWithoutOddsIsRefused) {
    document["slotMachines"]["m.SlotMachine0"]["parsDecide"] = Json::parse(R"([["default", "unknown"]])");
    useDocument();
    openClassic();
    const double before = wallet().chips();
    classic->onSpinClick();
    EXPECT_EQ(wallet().chips(), before);
    EXPECT_TRUE(isReady());
}

TEST_F(ClassicTest, anEventWithOddsThatTheMachineLacksLeavesItsOwn) {
    document["liveOpsEvents"] = {{{"name", "pars"},
                                  {"pars_name", "generous"},
                                  {"machines", {classicMachine}},
                                  {"start", 0},
                                  {"end", 4102444800}}};
    useDocument();
    openClassic();
    classic->onSpinClick();
    EXPECT_TRUE(classic->runningSpin());
}

// What those who test the game are promised, and players cannot have.
TEST_F(ClassicTest, cheatsGiveWhatTheySay) {
    openClassic();
    using Check = std::function<bool(const ClassicTicket&)>;
    const auto isType = [](ClassicSlotWinType type) {
        return [type](const ClassicTicket& spin) { return spin.result.winType == type; };
    };
    const std::pair<const char*, Check> cases[] = {
        {"forceTreasureWinButton", [](const ClassicTicket& spin) { return !spin.treasures.empty(); }},
        {"forceBogaWinButton", [](const ClassicTicket& spin) { return spin.result.boga.count() == 3; }},
        {"forceScatterWinButton", [](const ClassicTicket& spin) { return spin.result.freeSpins == 10; }},
        {"forceBigWinButton", isType(ClassicSlotWinType::BIG_WIN)},
        {"force4xWinButton", isType(ClassicSlotWinType::FOUR_OF_A_KIND_WIN)},
        {"force5xWinButton", isType(ClassicSlotWinType::FIVE_OF_A_KIND_WIN)},
        {"forceJackpotWinButton", isType(ClassicSlotWinType::JACKPOT_WIN)},
        {"forceBonusPoolButton",
         [](const ClassicTicket& spin) { return spin.bonus && spin.bonus->reel == 0; }},
    };
    for (const auto& [key, holds] : cases) {
        kill();
        openClassic();
        PlayerMachines::instance().setFreeSpins(0, classicMachine);
        PlayerMachines::instance().clearBonusPoolForSlotMachine(classicMachine);
        const auto window = cheatWindow(key, {});
        ASSERT_TRUE(window) << key;
        classic->startSpin(&*window);
        EXPECT_TRUE(holds(*classic->runningSpin())) << key;
    }
}

TEST_F(ClassicTest, onlyTestBuildsOfferOutcomes) {
    openClassic();
    if (GameConfiguration::debugFeaturesEnabled()) return expectOutcomeToPlay("forceJackpotWinButton");
    classic->onDebugCheatClicked("forceJackpotWinButton");
    EXPECT_FALSE(classic->runningSpin());
    EXPECT_FALSE(isShown("Btn_Debug"));
}

TEST_F(ClassicTest, payLinesHaveTheirOwnColours) {
    openClassic();
    const std::pair<int, int> cases[] = {{0, 3}, {3, 0}, {15, 12}};
    for (const auto& [line, row] : cases) {
        PayLineBoard& board = *classic->screen.winningPaylines;
        board.clear();
        board.drawPayLine(line, PayLine{1, 1, 1, 1, 1}, {});
        const auto& [red, green, blue] = ClassicFiveReelsSlotMachineData::payLineColour(row);
        const Colour colour = get<Polyline>(*board.node().child(1))->colour;  // over its dark edge
        EXPECT_EQ(colour, Colour(float(red) / 255, float(green) / 255, float(blue) / 255)) << line;
    }
}

TEST_F(ClassicTest, payLinesDrawThemselvesUpToTheLastWinner) {
    openClassic();
    PayLineBoard& board = *classic->screen.winningPaylines;
    const auto end = [&board] {
        float x = 0;
        for (const Node* line : board.node().children())
            for (const Vec2 point : get<Polyline>(*line)->points) x = std::max(x, point.x);
        return x;
    };
    CellSet winners;
    for (int reel = 0; reel < 3; ++reel) winners.add(reel, 1);
    const float left = board.node().size().x / 2 + classic->screen.reels->cellCentre(2, 1).x;
    for (const PayLineLook look : {PayLineLook::bare, PayLineLook::framed}) {
        board.clear();
        board.drawPayLine(0, PayLine{1, 1, 1, 1, 1}, winners, look);
        play(.1);
        EXPECT_LT(end(), left);
        play(.9);
        EXPECT_GE(end(), left);
        EXPECT_LE(end(), left + classic->screen.cell.x / 2);
    }
}

class NarrowWindowTest : public MachineTest {
protected:
    NarrowWindowTest() : MachineTest({1024, 768}) {}
};

TEST_F(NarrowWindowTest, whatWasWonStandsRightOverTheLastWin) {
    const auto classic = openClassicMachine(player());
    const Window win = classicWindow({{0, {0, 5, 6}}, {1, {1, 0, 1}}, {2, {0, 2, 2}}});
    classic->startSpin(&win);
    const Node &tally = *classic->screen.winTally->node().parent(),
               &field = *classic->screen.win->node().parent();
    player().waitFor("the tally", [&] { return tally.isActive(); });
    play(1.1);
    const auto cornerOf = [](const Node& node, Vec2 corner) {
        return toScreen(node)((corner - node.place().pivot) * node.size());
    };
    for (const float side : {0.f, 1.f}) {
        const Vec2 below = cornerOf(tally, {side, 0}), above = cornerOf(field, {side, 1});
        EXPECT_NEAR(below.x, above.x, 1);
        EXPECT_NEAR(below.y, above.y, 1);
    }
}

}  // namespace

#include "machines/framework/game_layer.h"

#include <set>

#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "engine/services.h"
#include "machines/drivers/machine_fixture.h"

namespace {

// A fresh player who spins at the same bet, whatever the screen shows meanwhile.
class Session : public MachineTest {
public:
    struct Result {
        double chips = 0, experience = 0;
        int level = 0, freeSpins = 0;
        bool operator==(const Result&) const = default;
    };

    Result playOn(std::string_view screen, int index) {
        wallet().addFreeChips(1e6, false);
        open(index, screen);
        for (int spins = 0; spins < 30; ++spins) {
            machine->SpinReels();
            finishSpin();
        }
        const auto& progress = PlayerProgress::instance();
        return {wallet().chips(), progress.XP(), progress.level(), freeSpins_};
    }

private:
    void TestBody() override {}
    void finishSpin() {
        std::shared_ptr<const SpinTicket> seen;
        for (int steps = 0; !isReady() || player().canTap("CollectReward"); ++steps) {
            if (steps > 4000) throw std::runtime_error("a spin that does not end");
            player().play(.2);
            if (const auto now = machine->runningSpin(); now && now != seen) {
                seen = now;
                freeSpins_ += now->isFree();
            }
            for (const char* name :
                 {"CollectReward", "Pick 0", "Pick 1", "Pick 2", "StartFreeSpins", "CollectFreeSpins"})
                if (player().canTap(name)) player().tap(name);
            machine->onReelsTapped();
        }
    }
    int freeSpins_ = 0;
};

class BothScreensTest : public ::testing::TestWithParam<int> {};

TEST_P(BothScreensTest, giveTheSameForTheSameLuck) {
    const auto usual = Session().playOn("HighRollerMachine", GetParam());
    const auto themed = Session().playOn("ThemedMachine", GetParam());
    EXPECT_EQ(usual, themed);
    EXPECT_NE(usual.chips, 1'100'000);
}

struct ThemedTest : MachineTest {
    // A tap on the button brings the prize of a spin whose lines win, too.
    void expectSumAsLastWin(const ForcedSpin& both, const std::string& button) {
        machine->spinWithTest(&both);
        const auto ticket = machine->runningSpin();
        ASSERT_GT(ticket->payout, 0);
        player().waitFor(button, [&] { return player().canTap(button); }, 20);
        player().tap(button);
        waitForButtons();
        play(1);
        EXPECT_EQ(machine->screen.win->text(), chipsText(ticket->payout + ticket->prize));
    }
};

TEST_F(ThemedTest, onlyTestBuildsOfferOutcomes) {
    open(doziviz);
    if (GameConfiguration::debugFeaturesEnabled()) return expectOutcomeToPlay("big_win");
    machine->onDebugButtonClicked();
    EXPECT_FALSE(player().find("Btn_Debug") || player().find("DebugPane"));
}

TEST_F(ThemedTest, whoWinsFreeSpinsIsAskedForTheirKindUntilTheyAnswer) {
    const auto isAsked = [this] { return player().canTap("expandingWildsButton"); };
    open(doziviz);
    const ForcedSpin bonus = findSpin([](const SpinResult& result) { return result.choosesFreeSpins; });
    machine->spinWithTest(&bonus);
    kill();  // before the reels have come to rest
    open(doziviz);
    player().waitFor("the choice", isAsked, 20);
    kill();
    open(doziviz);
    player().waitFor("the choice after it was not made", isAsked, 20);
    player().tap("expandingWildsButton");
    play(.1);
    kill();
    EXPECT_EQ(FreeSpinSeries::of(doziviz).remaining, 5);
    open(doziviz);
    player().waitFor("a free spin", [this] { return machine->runningSpin() != nullptr; }, 20);
    EXPECT_FALSE(isAsked());
    EXPECT_EQ(machine->runningSpin()->result.reelSet, ReelSet::Zeus);
    EXPECT_EQ(machine->screen.title->sprite().name(), "bonus_zeus_title");
    EXPECT_EQ(machine->runningSpin()->after.remaining, 4 + machine->runningSpin()->freeSpinsAwarded());
}

struct LongPlayTest : MachineTest {
    LongPlayTest() : MachineTest({170, 96}) {}
};

// The usual screen of such a machine ends them with the first free spin.
TEST_F(LongPlayTest, automaticSpinsOutlastFreeSpins) {
    for (const auto& [screen, goOn] : {std::pair("HighRollerMachine", false), {"ThemedMachine", true}}) {
        open(beer, screen);
        machine->enableOrDisableAutoSpin(true);
        const ForcedSpin bonus = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
        machine->spinWithTest(&bonus);
        player().waitFor("free spins", [this] { return machine->isRunningFreeSpins(); }, 60);
        const auto isOver = [this] {
            const auto ticket = machine->runningSpin();
            for (const char* button : {"CollectReward", "CollectFreeSpins"})
                if (player().canTap(button)) player().tap(button);
            machine->onReelsTapped();
            return !machine->isRunningFreeSpins() && (isReady() || (ticket && !ticket->isFree()));
        };
        player().waitFor("the end of the series", isOver, 900);
        EXPECT_EQ(machine->runningSpin() != nullptr, goOn) << screen;
        kill();
    }
}

TEST_F(ThemedTest, freeSpinsReportThemselvesLikeAllOthers) {
    FreeSpinSeries{.remaining = 3}.store(beer);
    open(beer);
    takeAnalyticsEvents();
    std::set<std::shared_ptr<const SpinTicket>> spins;
    player().eachFrame = [&] { spins.insert(machine->runningSpin()); };
    waitForButtons(300);
    spins.erase(nullptr);
    EXPECT_GE(spins.size(), 3U);
    EXPECT_EQ(std::ranges::count(takeAnalyticsEvents(), "OnSpinClick"), std::ssize(spins));
}

TEST_F(ThemedTest, aBetFromTheChooserSoundsLikeThatOfAButton) {
    add<SoundController>(Node::create("Sound"));
    open(beer);
    for (const auto& [index, sound] : {std::pair{2, "Bet_Plus"}, {1, "Bet_Minus"}}) {
        engine::takePlayedSounds();
        GameHandler::OnBetChoose().raise(0, 0, machine->visit.slotMachineData->totalBetForIndex(index));
        EXPECT_EQ(machine->currentBetAmountIndex(), index);
        EXPECT_EQ(engine::takePlayedSounds(), std::vector<std::string>{sound});
    }
}

TEST_F(ThemedTest, eachWindowOfACascadeAddsItsWinAndStopBringsTheLastOneAtOnce) {
    open(dravin);
    const ForcedSpin cascade = findSpin([](const SpinResult& result) {
        return result.steps.size() == 4 && result.payout < 100 && result.freeSpins == 0;
    });
    const double lineBet = machine->visit.slotMachineData->lineBetForIndex(machine->currentBetAmountIndex());
    for (const bool isStopped : {false, true}) {
        const double before = wallet().chips() - machine->currentTotalBet();
        machine->spinWithTest(&cascade);
        const auto ticket = machine->runningSpin();
        const std::vector<CascadeStep>& windows = ticket->result.steps;
        std::set<std::string> seen;
        player().waitFor("the payout", [&] {
            seen.insert(machine->screen.win->text());
            if (isStopped && !ticket->isCredited) player().tap("SpinButton");
            return ticket->isCredited;
        });
        double won = 0;
        for (std::size_t window = 0; window + 1 < windows.size() && !isStopped; ++window)
            EXPECT_TRUE(seen.contains(chipsText(won += windows[window].payout * lineBet))) << window;
        for (int reel = 0; reel < 5; ++reel)
            for (int row = 0; row < 3; ++row)
                EXPECT_EQ(machine->screen.reels->reel(reel).shown()[row],
                          windows.back().window.at(reel, row));
        waitForButtons();
        EXPECT_EQ(wallet().chips(), before + ticket->payout);
    }
}

// The windows have counted it up already: ladder and balance begin with the whole sum.
TEST_F(ThemedTest, theLadderOfACascadeCountsNothingAgain) {
    open(dravin);
    const int lines = machine->visit.slotMachineData->spinSheet()->lineCount();
    const ForcedSpin large = findSpin(
        [&](const SpinResult& result) { return result.steps.size() > 2 && result.payout > 12. * lines; });
    machine->spinWithTest(&large);
    const std::string won = chipsText(machine->runningSpin()->payout);
    player().waitFor("the ladder", [this] { return player().find("WinAmount") != nullptr; }, 60);
    play(.1);
    EXPECT_EQ(getBelow<Text>(player().waitForNode("WinAmount"))->text(), won);
    EXPECT_EQ(machine->screen.win->text(), won);
    play(2.1);
    EXPECT_EQ(machine->screen.topHud->coinBalance->text(), chipsText(wallet().chips()));
}

TEST_F(ThemedTest, allWinsOfACascadeShareTenSecondsAndATapEndsTheShowOfAWindow) {
    const Json strip{"AA", "AA", "AA", "BB", "CC", "DD"};
    Json lines = Json::array();
    for (int line = 0; line < 27; ++line) lines.push_back({line % 3, line / 3 % 3, line / 9, 0, 0});
    useSheet(dravin, compactJson({{"reels_normal", {strip, strip, strip, strip, strip}},
                                  {"reels_free", {strip, strip, strip, strip, strip}},
                                  {"lines", lines},
                                  {"paytable", {{"AA", {{"5", 1}}}}}}));
    open(dravin);
    const auto secondsWith = [&](const std::function<void()>& tap) {
        const ForcedSpin allLinesWin{.stops = std::array{0, 0, 0, 0, 0}};
        machine->spinWithTest(&allLinesWin);
        const auto ticket = machine->runningSpin();
        const double from = time();
        player().waitFor("the payout", [&] {
            tap();
            return ticket->isCredited;
        });
        const double seconds = time() - from;
        waitForButtons();
        return seconds;
    };
    EXPECT_NEAR(secondsWith([] {}), 12, 1.5) << "they fall, too";
    EXPECT_LT(secondsWith([this] { player().tapAt(screenCentre(machine->screen.reels->node())); }), 4);
    EXPECT_LT(secondsWith([this] { player().tap("SpinButton"); }), 4);
}

TEST_F(ThemedTest, theBonusWheelWaitsForItsTapAndOwesItsPrizeMeanwhile) {
    open(wheel);
    const ForcedSpin sign = findSpin([](const SpinResult& result) { return result.wheelStop >= 0; });
    for (const bool isTurned : {true, false}) {
        const double before = wallet().chips();
        machine->spinWithTest(&sign);
        const auto ticket = machine->runningSpin();
        EXPECT_GT(ticket->prize, 0);
        player().waitFor("the wheel", [this] { return player().canTap("SpinBonusWheel"); }, 20);
        EXPECT_EQ(wallet().chips(), before - ticket->totalBet + ticket->payout);
        if (isTurned) {
            player().tap("SpinBonusWheel");
            waitForButtons();
        } else {
            kill();
        }
        EXPECT_EQ(wallet().chips(), before - ticket->totalBet + ticket->payout + ticket->prize);
    }
}

// The field of the last win follows the ladder, and the balance comes after it.
TEST_F(ThemedTest, aLargePrizeOfTheWheelIsCountedOnce) {
    open(wheel);
    ForcedSpin mega = findSpin([](const SpinResult& result) { return result.wheelStop >= 0; });
    mega.wheelStop = 11;
    machine->spinWithTest(&mega);
    const auto ticket = machine->runningSpin();
    const std::string before = machine->screen.topHud->coinBalance->text();
    player().waitFor("the wheel", [this] { return player().canTap("SpinBonusWheel"); }, 20);
    player().tap("SpinBonusWheel");
    const Text& amount = *getBelow<Text>(player().waitForNode("WinAmount"));
    play(2);
    EXPECT_NE(amount.text(), chipsText(ticket->prize));
    EXPECT_EQ(machine->screen.win->text(), amount.text());
    EXPECT_EQ(machine->screen.topHud->coinBalance->text(), before);
    waitForButtons();
    EXPECT_EQ(machine->screen.win->text(), chipsText(ticket->payout + ticket->prize));
    EXPECT_EQ(machine->screen.topHud->coinBalance->text(), chipsText(wallet().chips()));
}

TEST_F(ThemedTest, theFieldOfTheLastWinAddsTheWheelToTheLines) {
    open(wheel);
    const ForcedSpin both =
        findSpin([](const SpinResult& result) { return result.wheelStop >= 0 && !result.winLines.empty(); });
    expectSumAsLastWin(both, "SpinBonusWheel");
}

TEST_F(ThemedTest, theFieldOfTheLastWinAddsThePresentToTheLines) {
    document["slotMachines"]["m.SlotMachine37"]["gen2data"]["gen2pars"]["bonus_game_items"] = {
        {"3", {"coins_5"}}};
    useDocument();
    open(zuraRuza);
    const ForcedSpin both = findSpin(
        [](const SpinResult& result) { return !result.pickItems.empty() && !result.winLines.empty(); });
    expectSumAsLastWin(both, "Pick 1");
}

TEST_F(ThemedTest, theFieldOfTheLastWinAddsThePresentsInPlaceOfFreeSpinsToTheWays) {
    open(geisha, "WaysMachine");
    const ForcedSpin both =
        findSpin([](const SpinResult& result) { return result.freeSpins > 0 && result.payout > 0; });
    const double before = wallet().chips() - machine->currentTotalBet();
    machine->spinWithTest(&both);
    player().waitFor("the choice", [&] { return player().canTap("miniSelectorGame"); }, 60);
    player().tap("miniSelectorGame");
    const auto areOpen = [&] {
        if (player().canTap("Gift 3")) player().tap("Gift 3");
        return isReady();
    };
    player().waitFor("all presents", areOpen, 60);
    play(1);
    EXPECT_EQ(machine->screen.win->text(), chipsText(wallet().chips() - before));
}

TEST_F(ThemedTest, theTimedJackpotPaysWhatItHasGrownToAndStartsAnew) {
    open(wheel);
    const auto shown = [this] { return get<Text>(*player().find("Value"))->text(); };
    const std::string atFirst = shown();
    stage->setUtc(utcNow() + 3600);
    play(1.1);
    EXPECT_NE(shown(), atFirst);
    const std::string grown = shown();
    const ForcedSpin jackpot = findSpin([](const SpinResult& result) { return result.jackpot; });
    machine->spinWithTest(&jackpot);
    const auto won = machine->runningSpin();
    const double before = wallet().chips();  // the bet is charged
    play(2);
    EXPECT_EQ(shown(), grown) << "it stands there until it has been paid";
    kill();  // it was won once, and starts anew all the same
    open(wheel);
    EXPECT_EQ(shown(), atFirst);
    EXPECT_EQ(wallet().chips(), before + won->payout + won->prize);
    stage->setUtc(utcNow() + 1e6);
    play(1.1);
    EXPECT_EQ(shown(), atFirst) << "by itself, after its time";
    stage->setUtc(utcNow() - 1e6);
    play(1.1);
    stage->setUtc(utcNow() + 3600);
    play(1.1);
    EXPECT_EQ(shown(), grown) << "also when the clock ran ahead for a while";
}

TEST_F(ThemedTest, theLineOfTheTimedJackpotIsLitOnceItHasBeenCelebrated) {
    open(wheel);
    const ForcedSpin jackpot = findSpin([](const SpinResult& result) { return result.jackpot; });
    machine->spinWithTest(&jackpot);
    const Window window = machine->runningSpin()->result.window;
    player().waitForNode("JackpotStage", 20);
    EXPECT_FALSE(isLit(0, 0) || isLit(0, 1) || isLit(0, 2));
    player().waitFor("its line", [this] { return isLit(0, 0) || isLit(0, 1) || isLit(0, 2); }, 60);
    for (int reel = 0; reel < window.reels; ++reel)
        for (int row = 0; row < window.rows; ++row)
            if (isLit(reel, row)) EXPECT_EQ(symbolName(SlotFamily::Wheel, window.at(reel, row)), "JP");
}

TEST_F(ThemedTest, presentsInPlaceOfFreeSpinsArePaidOnceWheneverTheGameEnds) {
    const auto isAsked = [this] { return player().canTap("miniSelectorGame"); };
    open(geisha, "WaysMachine");
    const ForcedSpin bonus = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&bonus);
    player().waitFor("the choice", isAsked, 20);
    kill();
    open(geisha, "WaysMachine");
    player().waitFor("the choice after it was not made", isAsked, 20);
    const double before = wallet().chips();
    player().tap("miniSelectorGame");
    play(.1);
    const double paid = wallet().chips() - before;
    EXPECT_GE(paid, machine->currentTotalBet());
    kill();  // with all presents still closed
    EXPECT_EQ(wallet().chips(), before + paid);
    EXPECT_EQ(FreeSpinSeries::of(geisha).remaining, 0);
    open(geisha, "WaysMachine");
    waitForButtons(5);
    EXPECT_FALSE(isAsked());
    EXPECT_EQ(wallet().chips(), before + paid);
}

TEST_F(ThemedTest, eachWinOnWaysTellsWhatItPaysAndTheBestComesFirst) {
    open(geisha, "WaysMachine");
    const ForcedSpin wins = findSpin([](const SpinResult& result) {
        return result.winLines.size() == 3 && result.freeSpins == 0 && !result.scattersCount;
    });
    machine->spinWithTest(&wins);
    std::vector<std::string> expected, seen;
    std::vector<WinLine> lines = machine->runningSpin()->result.winLines;
    std::ranges::sort(lines, {}, &WinLine::symbol);
    for (const WinLine& win : lines) expected.push_back(chipsText(win.pay));
    for (int steps = 0; machine->runningSpin() && steps < 200; ++steps, play(.1)) {
        Node* shown = player().find("Payout");
        const std::string payout = shown ? get<Text>(*shown)->text() : "";
        if (!payout.empty() && (seen.empty() || seen.back() != payout)) seen.push_back(payout);
    }
    EXPECT_EQ(seen, expected);
}

INSTANTIATE_TEST_SUITE_P(Families, BothScreensTest, ::testing::Values(41, 49, 42, 37, 40, 45, 58, 48));

class ThemedMachineTest : public MachineTest {
protected:
    std::string title() const { return machine->screen.title->sprite().name(); }
    const std::vector<int>& shown(int reel) const { return machine->screen.reels->reel(reel).shown(); }
    bool shows(int reel, int symbol) const { return std::ranges::count(shown(reel), symbol) > 0; }
    void spinForFreeSpins() {
        const ForcedSpin series = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
        machine->spinWithTest(&series);
        player().waitForNode("StartFreeSpins", 60);
        play(.5);
        player().tap("StartFreeSpins");
    }
};

TEST_F(ThemedMachineTest, titlesTakeTurnsAndRestWhileFreeSpinsRun) {
    open(egypt);
    std::vector<std::string> seen;
    for (int i = 0; i < 4; ++i, play(5)) seen.push_back(title());
    const std::vector<std::string> turns{"qoe_message_freespin01", "qoe_message_freespin02",
                                         "qoe_message_title", "qoe_message_freespin01"};
    EXPECT_EQ(seen, turns);
    spinForFreeSpins();
    player().waitFor("free spins", [this] { return machine->isRunningFreeSpins(); }, 60);
    for (int i = 0; i < 3; ++i, play(5)) EXPECT_EQ(title(), "qoe_message_spinsremaining");
    waitForButtons(400);
    EXPECT_EQ(title(), "qoe_message_freespin01");
}

TEST_F(ThemedMachineTest, aWildFillsTheMiddleReelAndAMirrorShowsTheReelBeforeIt) {
    open(dezeVivor);
    spinForFreeSpins();
    const SymbolId wild = wildSymbol(SlotFamily::DezeVivor);
    const std::vector<int> wilds(3, wild);
    const auto isGrowing = [&] { return player().find("Copies") != nullptr; };
    player().waitFor("a wild on the middle reel", isGrowing, 400);
    EXPECT_TRUE(shows(2, wild));
    EXPECT_NE(shown(2), wilds);
    EXPECT_NE(shown(3), shown(1));
    player().waitFor("the end of the show", [&] { return !isGrowing(); }, 10);
    EXPECT_EQ(shown(2), wilds);
    EXPECT_EQ(shown(3), shown(1));
}

TEST_F(ThemedMachineTest, mysterySymbolsTurnOverTogetherBeforeTheyPay) {
    open(vedizavuz);
    const SymbolId closed = mysterySymbol(SlotFamily::Vedizavuz);
    const auto closedReels = [&] {
        int count = 0;
        for (int reel = 0; reel < 5; ++reel) count += shows(reel, closed);
        return count;
    };
    const auto towers = findSpin([](const SpinResult& result) {
        return findCells(result.window, symbolFromName(SlotFamily::Vedizavuz, "P2")).count() > 6;
    });
    machine->spinWithTest(&towers);
    play(1);
    player().waitFor("the reels", [&] { return !machine->screen.reels->isMoving(); }, 20);
    EXPECT_GT(closedReels(), 1);
    EXPECT_FALSE(machine->runningSpin()->isCredited);
    player().waitFor("the credit", [&] { return machine->runningSpin()->isCredited; }, 5);
    EXPECT_EQ(closedReels(), 0);
}

TEST_F(ThemedMachineTest, reelsThatChangeGlowAndTheirClosedSymbolsShowOnePicture) {
    open(thirdParty);
    const SymbolId closed = mysterySymbol(SlotFamily::ThirdParty);
    const auto changed = findSpin([](const SpinResult& result) { return result.changedReels[1]; });
    const auto count = std::ranges::count(changed.changedReels, true);
    machine->spinWithTest(&changed);
    play(.5);
    EXPECT_EQ(player().find("ChangedReels")->children().size(), static_cast<std::size_t>(count));
    player().waitFor("the reels", [&] { return !machine->screen.reels->isMoving(); }, 20);
    EXPECT_TRUE(shows(1, closed));
    player().waitFor("the credit", [&] { return machine->runningSpin()->isCredited; }, 5);
    EXPECT_TRUE(shows(1, changed.mystery));
    play(.5);
    EXPECT_FALSE(player().find("ChangedReels"));
}

TEST_F(ThemedMachineTest, scattersThatOnlyPayAreShown) {
    open(doziviz);
    const ForcedSpin pair = findSpin([](const SpinResult& result) {
        return result.scatterPay > 0 && result.winLines.empty() && !result.choosesFreeSpins;
    });
    machine->spinWithTest(&pair);
    const CellSet scatters = machine->runningSpin()->result.scatters;
    int reel = 0;
    while (scatters.countOn(reel) == 0) ++reel;
    const Node& cell = *machine->screen.reels->reel(reel).node().childNamed(
        "Cell " + std::to_string(scatters.rowsOn(reel)[0]));
    player().waitFor("their light", [&] { return cell.childNamed("Frame")->isActiveInTree(); }, 10);
}

TEST_F(ThemedMachineTest, theFieldOfTheLastWinAddsUpASeries) {
    open(beer);
    const ForcedSpin series = findSpin([](const SpinResult& result) { return result.freeSpins > 0; });
    machine->spinWithTest(&series);
    std::shared_ptr<const SpinTicket> last;
    int wins = 0;
    player().eachFrame = [&] {
        const auto ticket = machine->runningSpin();
        if (!ticket || !ticket->isFree() || ticket == last) return;
        last = ticket;
        wins += ticket->payout > 0;
        EXPECT_EQ(machine->screen.win->text(), chipsText(ticket->before.winnings));
    };
    waitForButtons(400);
    ASSERT_GT(wins, 1);
    EXPECT_EQ(machine->screen.win->text(), chipsText(last->seriesWinnings()));
}

}  // namespace

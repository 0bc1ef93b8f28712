// How long the moments around a spin last, on the game's own clock: the good ones can be read, and nobody
// waits for the others.
#include "data/player_machines.h"
#include "engine/clock.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/reel_tumble.h"
#include "machines/parts/win_ladder.h"

namespace {

constexpr double frames = .1;  // what a few of them may add
constexpr SymbolId bonus = PClassic_SymbolIDs_New::BONUS, treasure = PClassic_SymbolIDs_New::TREASURE;

bool awardsSpins(const SpinResult& result) { return result.freeSpins > 0; }

class MomentsTest : public MachineTest {
protected:
    MomentsTest() : MachineTest({683, 384}) {
        player().eachFrame = [this, before = time()]() mutable {
            if (findFirst<WinLadder>()) celebrated_ += time() - before;
            before = time();
        };
    }
    void spinFor(const std::function<bool(const SpinResult&)>& wanted) {
        const ForcedSpin outcome = findSpin(wanted);
        machine->spinWithTest(&outcome);
    }
    // From the moment it is so until it is over; the ladders of large wins don't count.
    double secondsOf(const std::string& what, const std::function<bool()>& isOn) {
        player().waitFor(what, isOn, 400);
        const double from = time(), celebratedBefore = celebrated_;
        player().waitFor("the end of " + what, [&] { return !isOn(); }, 60);
        return time() - from - (celebrated_ - celebratedBefore);
    }
    // Between the payout and the next spin.
    template <class Machine>
    double secondsToNextSpin(Machine& playing) {
        const auto spin = playing.runningSpin();
        return secondsOf("a spin's show", [&] {
            const auto now = playing.runningSpin();
            return spin->isCredited && (!now || now == spin);
        });
    }

private:
    double celebrated_ = 0;
};

TEST_F(MomentsTest, whatFreeSpinsBringStandsUntilItIsRead) {
    struct Case {
        int machine;
        double won, total;  // 0: until a tap
    };
    for (const auto& [index, won, total] : {Case{vodiDore, 3, 2}, Case{beer, 3, 3}, Case{egypt, 0, 0}}) {
        SCOPED_TRACE(index);
        open(index);
        spinFor(awardsSpins);
        const auto expectToStand = [&](FreeSpinCounterAndRewards& panel, double seconds, const char* button) {
            const auto isOn = [&] { return panel.node().isActive(); };
            if (seconds > 0) {
                EXPECT_NEAR(secondsOf("a panel", isOn), seconds, frames);
                return;
            }
            player().waitFor("a panel", isOn, 400);
            play(20);
            player().tap(button);
            play(1);
            EXPECT_FALSE(isOn()) << button;
        };
        expectToStand(*machine->screen.freeSpins, won, "StartFreeSpins");
        expectToStand(*machine->screen.freeSpinsWonAmount, total, "CollectFreeSpins");
        waitForButtons();
        kill();
    }
}

TEST_F(MomentsTest, theLastNumberOfALongCountCanBeRead) {
    auto& panel = addFreeSpinPanel(Node::create("Root"), "Notice", fixed({620, 380}), true);
    panel.shownSeconds = 3;
    for (const int spins : {0, 6, 25, 99, 250}) {
        bool isOver = false;
        panel.setPanelActive(true);
        panel.countToSpinsWithAnimation(spins, spins, {}, [&](int) { isOver = true; });
        const double start = time();
        player().waitFor("the last number", [&] { return panel.shownNumber() == std::to_string(spins); }, 3);
        const double counted = time() - start;
        player().waitFor("the end", [&] { return isOver; }, 4);
        EXPECT_LT(counted, 2) << spins;
        EXPECT_NEAR(time() - start, 3, frames) << spins;
        panel.setPanelActive(false);
    }
}

// A lost one is over at once, and the lines of a won one take three seconds at most.
TEST_F(MomentsTest, freeSpinsFollowEachOther) {
    for (const int index : {vodiDore, beer, dravin}) {
        FreeSpinSeries{.remaining = 20}.store(index);
        open(index);
        player().waitFor("the first one", [this] { return machine->runningSpin() != nullptr; });
        int lost = 0, withManyLines = 0;
        while (machine->runningSpin() && machine->runningSpin()->after.remaining > 0) {
            const auto spin = machine->runningSpin();
            const double seconds = secondsToNextSpin(*machine);
            if (spin->freeSpinsAwarded() > 0) continue;
            lost += spin->payout == 0;
            withManyLines += spin->result.winLines.size() > 2;
            if (spin->payout > 0)
                EXPECT_LT(seconds, ReelSpin::bounceSeconds + .8 + 3 + 1.3 + 3 * frames);
            else
                EXPECT_NEAR(seconds, .4, frames);
        }
        EXPECT_GT(lost, 0) << index;
        EXPECT_GT(withManyLines, 0) << index;
        kill();
    }
}

TEST_F(MomentsTest, lostFreeSpinsOfClassicMachinesAreOverAtOnce) {
    for (const std::string mechanic : {"", "tumble"}) {
        SCOPED_TRACE(mechanic);
        if (!mechanic.empty()) {
            document["slotMachines"]["m.SlotMachine0"]["mechanic"] = mechanic;
            document["parsData"][mechanic] = Json::object();
            useDocument();
        }
        for (int reel = 0; reel < 4; ++reel)  // so that no pool opens meanwhile
            PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel),
                                                          classicMachine);
        FreeSpinSeries{.remaining = 12, .payLines = 25}.store(classicMachine);
        const auto classic =
            openClassicMachine(player(), mechanic.empty() ? "ClassicMachine" : "TumbleMachine");
        player().waitFor("the first one", [&] { return classic->runningSpin() != nullptr; });
        int lost = 0;
        while (classic->runningSpin() && classic->runningSpin()->after.remaining > 0) {
            const auto spin = classic->runningSpin();
            const double seconds = secondsToNextSpin(*classic);
            if (spin->payout > 0 || spin->result.freeSpins > 0 || spin->hasBonus()) continue;
            ++lost;
            EXPECT_NEAR(seconds, .4, frames);
        }
        EXPECT_GT(lost, 0);
        kill();
    }
}

// All windows of a tumble share the time that other machines have for their lines.
TEST_F(MomentsTest, tumblesAreNotHeldUpByTheirWindows) {
    const auto lieStill = [this] {
        for (int reel = 0; reel < machine->screen.reels->reelCount(); ++reel)
            if (get<ReelTumble>(machine->screen.reels->reel(reel).node())->isMoving()) return false;
        return true;
    };
    constexpr double burst = .28 + frames;
    const auto expectToTake = [&](double seconds) {
        const auto spin = machine->runningSpin();
        const double windows = static_cast<double>(spin->result.steps.size()) - 1;
        double still = 0;
        while (!spin->isCredited) {
            play(1. / 60);
            still += lieStill() ? 1. / 60 : 0;
        }
        EXPECT_LT(still, std::max(seconds, .3 * windows) + burst * windows);
        return windows;
    };
    open(dravin);
    machine->enableOrDisableAutoSpin(true);
    const double lines = machine->visit.slotMachineData->lineCount();
    spinFor([&](const SpinResult& result) {
        return result.payout > 0 && result.payout < lines && result.winLines.size() > 1;
    });
    expectToTake(.8);
    kill();
    FreeSpinSeries{.remaining = 30}.store(dravin);
    open(dravin);
    double most = 0;
    player().waitFor("the first one", [this] { return machine->runningSpin() != nullptr; });
    while (machine->runningSpin() && machine->runningSpin()->after.remaining > 0) {
        most = std::max(most, expectToTake(3));
        secondsToNextSpin(*machine);
    }
    EXPECT_GE(most, 2) << "too few windows to tell";
}

TEST_F(MomentsTest, anAutomaticSpinThatWonLessThanItsBetHoldsNobodyUp) {
    for (const int index : {vodiDore, beer}) {
        open(index);
        machine->enableOrDisableAutoSpin(true);
        const double lines = machine->visit.slotMachineData->lineCount();
        spinFor([&](const SpinResult& result) {
            return result.payout > 0 && result.payout < lines && result.winLines.size() > 1 &&
                   result.freeSpins == 0;
        });
        EXPECT_NEAR(secondsToNextSpin(*machine), 1.5, frames) << index;
        kill();
    }
    document["slotMachines"]["m.SlotMachine0"]["parsChoices"]["normal"]["payTable"]["Symbol.Minor1"]["3"] =
        10;
    useDocument();
    const auto classic = openClassicMachine(player());
    play(2);
    classic->enableOrDisableAutoSpin(true);
    const Window window = classicWindow({{0, {0, 5, 6}}, {1, {1, 0, 1}}, {2, {0, 2, 2}}});
    classic->startSpin(&window);
    const auto spin = classic->runningSpin();
    ASSERT_TRUE(spin->payout > 0 && spin->payout < spin->totalBet) << spin->payout / spin->totalBet;
    EXPECT_NEAR(secondsToNextSpin(*classic), 1.5, frames);
}

double chipsIn(const Text& text) {
    std::string digits;
    for (const char sign : text.text()) {
        if (sign == '.') break;
        if (std::isdigit(static_cast<unsigned char>(sign))) digits += sign;
    }
    return digits.empty() ? 0 : std::stod(digits);
}

// The tally over the reels, the field of the last win and the panel of free spins are one count, also when a
// tap has ended the show of a chest before its chips were counted.
TEST_F(MomentsTest, aWinIsTheSameNumberEverywhere) {
    FreeSpinSeries{.remaining = 1, .winnings = 700, .payLines = 25}.store(classicMachine);
    const auto classic = openClassicMachine(player());
    const Window window =
        classicWindow({{0, {0, 5, 6}}, {1, {1, 0, 1}}, {2, {0, 2, 2}}, {4, {4, 4, treasure}}});
    int different = 0;
    for (const double before : {700., 0.}) {
        player().waitFor("a free spin", [&] { return before == 0 || classic->runningSpin(); });
        if (before == 0) {
            player().waitFor("the end of the series", [&] { return !classic->runningSpin(); });
            classic->startSpin(&window);
        }
        const auto spin = classic->runningSpin();
        double last = 0;
        while (classic->runningSpin() == spin) {
            play(.1);
            if (player().find("TreasureWin") && chipsIn(*classic->screen.win) > 0) classic->onReelsTapped();
            if (!classic->screen.winTally->node().parent()->isActive()) continue;
            const double tally = chipsIn(*classic->screen.winTally), field = chipsIn(*classic->screen.win);
            EXPECT_EQ(field, before + tally);
            if (before > 0) EXPECT_EQ(field, chipsIn(*classic->screen.seriesTotal));
            different += tally != std::exchange(last, tally);
        }
    }
    EXPECT_GT(different, 5) << "nothing was counted";
}

TEST_F(MomentsTest, linesDoNotHoldUpAFullPool) {
    for (int reel = 0; reel < 4; ++reel)
        PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel), classicMachine);
    const auto classic = openClassicMachine(player());
    play(2);
    const Window window = classicWindow({{1, {0, 0, 0}}, {2, {0, 0, 0}}, {3, {0, 0, 0}}, {4, {4, bonus, 4}}});
    classic->startSpin(&window);
    const auto spin = classic->runningSpin();
    ASSERT_GT(spin->result.winLines.size(), 4U);
    EXPECT_LT(secondsOf("the wins", [&] { return spin->isCredited && spin->owesPrize; }), 7.5);
    player().tap("CollectBonusPool");
}

TEST_F(MomentsTest, aLargeTotalIsNotCountedAgain) {
    FreeSpinSeries{.remaining = 1, .winnings = 5e6}.store(vodiDore);
    open(vodiDore);
    player().waitFor(
        "the total", [this] { return machine->screen.freeSpinsWonAmount->node().isActive(); }, 60);
    const std::string total = machine->screen.win->text();
    const Text& amount = *getBelow<Text>(player().waitForNode("WinAmount"));
    for (int i = 0; i < 10; ++i) {
        play(.2);
        EXPECT_EQ(amount.text(), total);
        EXPECT_EQ(machine->screen.win->text(), total);
    }
}

// What is in it, the others dark and closed; what it multiplies is read until the series ends.
TEST_F(MomentsTest, thePresentIsSeenAndItsMultiplierStaysWithItsSpins) {
    document["slotMachines"]["m.SlotMachine37"]["gen2data"]["gen2pars"]["bonus_game_items"] = {
        {"3", {"spins_8_x3"}}};
    useDocument();
    open(zuraRuza);
    spinFor([](const SpinResult& result) { return !result.pickItems.empty(); });
    const auto shows = [this](const char* name, const char* text) {
        const Node* node = player().find(name);
        return node && getBelow<Text>(*node)->text() == text;
    };
    player().waitForNode("Pick 1");
    play(.5);
    player().tap("Pick 1");
    EXPECT_TRUE(shows("Prize", "8"));
    EXPECT_TRUE(shows("Multiplier", "3x Multiplier"));
    EXPECT_FALSE(player().find("PICK!"));
    EXPECT_NEAR(secondsOf("the card", [this] { return player().find("Prize") != nullptr; }), 2, 3 * frames);
    int seen = 0;
    while (!isReady()) {
        play(.5);
        const auto spin = machine->runningSpin();
        if (!spin || !spin->isFree() || spin->isCredited) continue;
        ++seen;
        EXPECT_TRUE(shows("FreeSpinMultiplier", "x3"));
    }
    EXPECT_GE(seen, 8);
    EXPECT_FALSE(player().find("FreeSpinMultiplier"));
}

}  // namespace

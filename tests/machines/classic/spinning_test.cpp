// The classic machine that keeps its player hoping.
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "machines/classic/spinning_machine.h"
#include "machines/drivers/classic_fixture.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

// Opens the spinning machine through the shared fixture and times its spins. Calls depend on
// openSpinning() having filled the weak reference first.
class SpinningTest : public MachineTest {
protected:
    SpinningTest() : MachineTest({683, 384}) {}
    void openSpinning() { spinning = openClassicMachine(player(), "SpinningMachine"); }
    // From the start of a spin to its payout.
    double secondsOf(const Window& window) {
        spinning->startSpin(&window);
        // The ticket is kept apart from the machine because runningSpin() turns false at the end,
        // while isCredited is still read from the ticket.
        const auto ticket = spinning->runningSpin();
        double seconds = 0;
        // Time advances in steps of .05, so the result may exceed the true moment of the payout by
        // up to one step.
        for (; !ticket->isCredited; seconds += .05) play(.05);
        player().waitFor("the buttons", [this] { return !spinning->runningSpin(); }, 60);
        return seconds;
    }
    Weak<ClassicMachineScript> spinning;
};

TEST_F(SpinningTest, theReelsBehindAChanceTakeTheirTimeOnce) {
    openSpinning();
    const int scatter = Symbols::SCATTER, boga = Symbols::BOGA;
    // Puts the symbol in the middle row and the reel's own number above and below: on(2, scatter)
    // gives reel 2 the column {2, scatter, 2}.
    const auto on = [](int reel, int symbol) { return std::pair{reel, std::array{reel, symbol, reel}}; };
    const double usual = secondsOf(classicWindow());
    const double suspense = usual + SpinningMachineScript::suspenseSeconds;
    // Scatters on reels 3 and 4 complete their pair on the last reel, so none is left to slow
    // down. The last case holds both kinds of chance and still expects the extra time once.
    const std::pair<Window, double> cases[] = {
        {classicWindow({on(0, scatter), on(2, scatter)}), suspense},
        {classicWindow({on(3, scatter), on(4, scatter)}), usual},
        {classicWindow({on(0, boga), on(1, boga)}), suspense},
        {classicWindow({on(0, boga), {1, {1, scatter, boga}}, on(2, scatter), on(3, boga)}), suspense},
    };
    for (const auto& [window, seconds] : cases) EXPECT_NEAR(secondsOf(window), seconds, .11);
}

TEST_F(SpinningTest, itsOddsSayHowMuchExperienceABetGives) {
    document["slotMachines"]["m.SlotMachine0"]["parsChoices"]["normal"]["xpm"] = 3;
    useDocument();
    for (const auto& [screen, times] : {std::pair("ClassicMachine", 1), {"SpinningMachine", 3}}) {
        spinning = openClassicMachine(player(), screen);
        const double before = PlayerProgress::instance().XP();
        const Window window = classicWindow();
        spinning->startSpin(&window);
        EXPECT_EQ(PlayerProgress::instance().XP() - before, times * spinning->currentTotalBet()) << screen;
        kill();
    }
}

TEST_F(SpinningTest, aMachineThatIsClosedAgainTakesNoBetAndIsLeftWithTheAnswer) {
    document["slotMachines"]["m.SlotMachine0"]["requiredPlayerLevel"] = 7;
    useDocument();
    openSpinning();
    const double before = wallet().chips();
    spinning->onAutoSpinClick();
    play(3);
    EXPECT_EQ(wallet().chips(), before);
    EXPECT_FALSE(spinning->isAutoSpinning());
    EXPECT_TRUE(player().find("Machine promotion has expired!"));
    DialogBoxQueue::instance().visible()->closeDialogBox();
    play(.5);
    // The reference is weak, so it turns false when closing the answer has taken the machine away.
    EXPECT_FALSE(spinning);
}

}  // namespace

// What a player sees and gets while symbols burst and fall.
#include "engine/display.h"
#include "machines/classic/tumble_machine.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/spin/strips.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

class TumbleTest : public MachineTest {
protected:
    TumbleTest() : MachineTest({683, 384}) { useMechanic("tumble"); }

    // Changes the document that machines are opened from, so it has to run before openTumble().
    // The mechanic also gets an empty entry of its own under parsData.
    void useMechanic(const char* mechanic) {
        document["slotMachines"]["m.SlotMachine0"]["mechanic"] = mechanic;
        document["parsData"][mechanic] = Json::object();
        useDocument();
    }
    void openTumble() {
        // The cast is unchecked and relies on the "TumbleMachine" screen carrying a
        // TumbleMachineScript.
        tumble = static_cast<TumbleMachineScript*>(openClassicMachine(player(), "TumbleMachine").get());
    }
    std::vector<int> shownOn(int reel) { return tumble->screen.reels->reel(reel).shown(); }
    // The multiplier shown serves as the number of the window: it reads 2 at the second window and
    // 3 at the third.
    void waitForWindow(int times) {
        player().waitFor("the next window", [&] { return tumble->multipliers->shown() == times; });
    }

    Weak<TumbleMachineScript> tumble;
};

// The middle row pays, then what fell into it, then nothing.
TEST_F(TumbleTest, eachWindowShowsItsOwnWinAndTheirSumIsPaidOnce) {
    openTumble();
    // The bet is subtracted beforehand, so this is the balance expected while the spin runs and
    // nothing has been paid.
    const double before = wallet().chips() - tumble->currentTotalBet();
    const Window window = classicWindow(
        {{0, {0, 5, 1}}, {1, {1, 5, 2}}, {2, {2, 5, Symbols::TREASURE}}, {3, {3, 4, 3}}, {4, {4, 1, 0}}});
    // One list per reel of what falls in, used up from the front. Reels 0 and 1 lose their 5 and
    // take a 6 each; reel 2 loses its 5 and its treasure and takes two, 3 and 6. The three 6s then
    // win and burst, which lets in 0, 1 and 2.
    tumble->startSpin(&window, {{{6, 0}, {6, 1}, {3, 6, 2}, {}, {}}});
    const auto ticket = tumble->runningSpin();
    const std::vector<CascadeStep>& steps = ticket->result.steps;
    ASSERT_EQ(steps.size(), 3U);
    ASSERT_EQ(ticket->treasures.size(), 1U);
    // The treasure lies in the first window, so its chips belong to the first win. No multiplier
    // is applied here: a step's payout has to include its own already.
    const double perLine = ticket->bet.perLine, first = steps[0].payout * perLine + treasureChips(*ticket);
    EXPECT_EQ(ticket->payout, first + steps[1].payout * perLine);

    waitForWindow(2);
    EXPECT_EQ(tumble->screen.win->text(), "$" + std::to_string(int(first)));
    waitForWindow(3);
    // Two wins have been shown by now, yet the wallet has only lost the bet, because the sum is
    // credited in one go at the end.
    EXPECT_EQ(wallet().chips(), before);
    player().waitFor("the payout", [&] { return ticket->isCredited; });
    EXPECT_EQ(wallet().chips(), before + ticket->payout);
    for (int reel = 0; reel < classicReels; ++reel)
        for (int row = 0; row < classicRows; ++row)
            if (steps[2].window.at(reel, row) <= Symbols::WILD)
                EXPECT_EQ(shownOn(reel)[row], steps[2].window.at(reel, row)) << reel << " " << row;
    player().waitFor("the buttons", [&] { return !tumble->runningSpin(); }, 60);
    // Checked again after the buttons return, since a second credit at the end of the spin would
    // go unnoticed above.
    EXPECT_EQ(wallet().chips(), before + ticket->payout);
}

TEST_F(TumbleTest, fiveOfAKindLinesUpWhatHasWonAndBurst) {
    document["slotMachines"]["m.SlotMachine0"]["parsChoices"]["normal"]["payTable"]["Symbol.Minor1"]["5"] = 9;
    useDocument();
    openTumble();
    const Window window =
        classicWindow({{0, {5, 0, 6}}, {1, {1, 0, 1}}, {2, {2, 0, 2}}, {3, {3, 0, 3}}, {4, {4, 0, 4}}});
    // The middle row is 0 on all five reels, so one cell bursts on each and one new symbol per
    // reel is enough.
    tumble->startSpin(&window, {{{7}, {6}, {5}, {7}, {6}}});
    const Node& row = player().waitForNode("Row");
    ASSERT_EQ(row.childCount(), classicReels);
    for (const Node* symbol : row.children()) EXPECT_EQ(get<Image>(*symbol)->sprite().name(), "symbol 0");
}

// The items are credited with the payout, but a chest shows them as the player's.
TEST_F(TumbleTest, theCollectionGrowsWithEachChestOfATumble) {
    giveCollection(document, 9, 2);
    useDocument();
    openTumble();
    const int chest = Symbols::TREASURE;
    const Window window = classicWindow({{2, {2, 2, chest}}});
    // The chest at the bottom of reel 2 leaves a gap that lets in a second chest, and that one's
    // gap lets in the 3. Each chest adds two items, hence 2/9 and then 4/9.
    tumble->startSpin(&window, {{{}, {}, {chest, 3}, {}, {}}});
    ASSERT_EQ(tumble->runningSpin()->treasures.size(), 2U);
    for (const char* count : {"2/9", "4/9"}) {
        player().waitForNode(count);
        // The first chest has to be gone before the next count is awaited, or the wait after it
        // could end on the old chest.
        player().waitFor("the end of the chest", [&] { return !player().find("TreasureChest"); });
    }
}

TEST_F(TumbleTest, theArrowOfTheTokensHidesNoMultiplier) {
    wallet().grantFreeSpinTokens(12, "Bonus_FS_Tokens");
    openTumble();
    play(1);
    // Gives the screen x of a node's left edge for side 0 and of its right edge for side 1. With a
    // pivot of .5 and a width of 100, these are -50 and 50 in the node's own space.
    const auto edge = [](const Node& node, float side) {
        return toScreen(node)({(side - node.place().pivot.x) * node.size().x, 0}).x;
    };
    // The arrow's left edge has to lie to the right of the last multiplier's right edge.
    EXPECT_GT(edge(player().waitForNode("_arrowSprite"), 0), edge(player().waitForNode("Times 5"), 1));
}

TEST_F(TumbleTest, nothingCutsATumbleShort) {
    openTumble();
    const double before = wallet().chips() - tumble->currentTotalBet();
    const Window window =
        classicWindow({{0, {0, 5, 1}}, {1, {1, 5, 2}}, {2, {2, 5, 3}}, {3, {3, 4, 3}}, {4, {4, 1, 0}}});
    tumble->startSpin(&window, {{{6, 0}, {6, 1}, {6, 2}, {}, {}}});
    const auto ticket = tumble->runningSpin();
    waitForWindow(2);
    EXPECT_FALSE(tumble->screen.spin.button->isInteractable());
    // The signal is raised directly, as a tap on the reels would do. The multiplier must still
    // read 2 shortly afterwards, so the tap has not skipped ahead to the third window.
    tumble->screen.reels->tapped.raise();
    play(.3);
    EXPECT_EQ(tumble->multipliers->shown(), 2);
    waitForWindow(3);
    player().waitFor("the payout", [&] { return ticket->isCredited; });
    EXPECT_EQ(wallet().chips(), before + ticket->payout);
}

// Those above a gap come down by it; the motion ends on the given column, and each that fell lands once.
TEST_F(TumbleTest, symbolsFallAsDeepAsTheGapsBelowThem) {
    openTumble();
    Node& place = tumble->screen.reels->reel(0).node();
    ReelColumn& column = *get<ReelColumn>(place);
    ReelTumble& falling = *get<ReelTumble>(place);
    const float cell = column.shape().cell.y;
    int landed = 0;
    falling.landed.subscribe(*tumble, [&] { ++landed; });
    // Bit 1 marks row 1 as the gap, and the list is the column as it should look afterwards. The 1
    // comes down one cell into row 1, a new 7 enters at the top, and the 2 stays.
    falling.fillGaps(0b010, {7, 1, 2});  // the middle one has burst
    // The height is relative to the symbol's own row: 0 means it has arrived, and one cell means
    // it still hangs a row above.
    const auto heightOf = [&](int row) { return column.symbolAt(row).node().anchoredPosition().y; };
    EXPECT_GT(heightOf(0), cell);
    EXPECT_EQ(heightOf(1), cell);
    EXPECT_EQ(heightOf(2), 0);
    play(1);
    EXPECT_FALSE(falling.isMoving());
    // Two symbols moved, those of rows 0 and 1; the resting one in row 2 reports no landing.
    EXPECT_EQ(landed, 2);
    EXPECT_EQ(column.shown(), (std::vector{7, 1, 2}));
    EXPECT_EQ(heightOf(0), 0);
}

TEST_F(TumbleTest, bogasFallOnlyWhereTheMechanicHasThem) {
    Json& pars = document["slotMachines"]["m.SlotMachine0"]["parsChoices"];
    pars["normal"]["reels"]["Symbol.Boga0"] = {900, 900, 900, 900, 900};
    pars["normal"]["reels"]["Symbol.Bonus0"] = {900, 0, 0, 0, 0};
    // Copied after the weights are set, so that both sets of reels carry them.
    pars["normal_tumble"] = pars["normal"];
    for (const char* mechanic : {"tumble", "tumbleBoga"}) {
        useMechanic(mechanic);
        openTumble();
        int bogas = 0;
        for (int n = 0; n < 5; ++n) {
            // Without a given window the spin draws its own. The weights of 900 make bogas so
            // frequent that five spins are enough to tell the two mechanics apart.
            tumble->startSpin(nullptr);
            const ClassicResult& result = tumble->runningSpin()->result;
            bogas += result.boga.count();
            // Reel 0 gives the bonus symbol a high weight too, yet no window of a tumble may
            // contain one.
            for (const CascadeStep& step : result.steps)
                EXPECT_EQ(findCells(step.window, Symbols::BONUS).count(), 0);
            player().waitFor("the buttons", [&] { return !tumble->runningSpin(); }, 90);
        }
        EXPECT_EQ(bogas > 0, mechanic == std::string("tumbleBoga"));
        kill();
    }
}

TEST_F(TumbleTest, onlyTestBuildsOfferOutcomes) {
    openTumble();
    // Which half runs depends on the build: with debug features the forced outcome has to play,
    // and the checks below are skipped.
    if (GameConfiguration::debugFeaturesEnabled()) return expectOutcomeToPlay("forceJackpotWinButton");
    EXPECT_FALSE(player().find("Btn_Debug"));
    // Calls the handler without its button, so the handler itself has to refuse, not merely stay
    // out of sight.
    tumble->onDebugButtonClicked();
    player().frames(2);
    EXPECT_FALSE(player().find("force4xWinButton"));
}

}  // namespace

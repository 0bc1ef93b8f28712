#include "engine/clock.h"
#include "machines/drivers/machine_fixture.h"
#include "spin/sample_sheets.h"

namespace {

ForcedSpin stops(std::array<int, maxReels> positions) { return {positions}; }

TEST_F(MachineTest, aPaidSpinIsChargedAtOnceAndCreditedWhenTheLastReelStops) {
    useSheet(diamonds, sample::diamonds);
    auto& driver = open(diamonds);
    const double before = wallet().chips(), bet = driver.currentTotalBet();
    const ForcedSpin win = stops({0, 0, 0});  // three lines: D D D and two lines of mixed bars
    driver.spinWithTest(&win);
    EXPECT_EQ(wallet().chips(), before - bet);
    EXPECT_TRUE(SpinJournal::isOpen());
    const double payout = driver.runningSpin()->payout;
    EXPECT_GT(payout, 0);
    play(1.05);
    EXPECT_EQ(wallet().chips(), before - bet);
    play(.1);
    EXPECT_EQ(wallet().chips(), before - bet + payout);
    EXPECT_FALSE(SpinJournal::isOpen());
    waitForButtons();
    EXPECT_EQ(wallet().chips(), before - bet + payout);
}

}  // namespace

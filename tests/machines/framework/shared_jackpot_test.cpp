// The shared jackpot on the machines whose bets play for it.
#include "data/game_feeds.h"
#include "machines/drivers/machine_fixture.h"
#include "machines/parts/bet_chooser.h"
#include "ui/mega_pj_display.h"

namespace {

class SharedJackpotTest : public MachineTest {
protected:
    SharedJackpotTest() {
        document["megaPJDefs"] = {{{"min_bet", 500}, {"key", "bronze"}}, {{"min_bet", 1000}, {"key", "silver"}}};
        useDocument();
        GameFeeds::instance().setProgressiveJackpotData({{"values", {{"bronze", 1000}, {"silver", 50000}}}});
    }
    std::string value() { return get<Text>(*player().find("ProgressiveText"))->text(); }
};

TEST_F(SharedJackpotTest, theBadgeFollowsTheBet) {
    open(diamonds, "ThemedMachine");
    while (machine->currentTotalBet() != 1000) machine->onRaiseBetButtonClicked();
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
    EXPECT_FALSE(findFirst<MegaPJDisplay>());
    player().tap("TotalBetButton");
    ASSERT_TRUE(findFirst<ChooseBetDialogBox>());
    EXPECT_FALSE(player().find("Jackpot"));
}

}  // namespace

// The code-built bars with the player's data behind them.
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "data/player_clock.h"
#include "engine/clock.h"
#include "paged_lobby/bottom_hud.h"
#include "paged_lobby/top_hud.h"
#include "scenes/lobby_fixture.h"
#include "ui/free_spin_arrow.h"

class CodeBuiltBars : public LobbyTest {
protected:
    CodeBuiltBars() {
        document["megaPJDefs"] = {{{"min_bet", 10}, {"key", "bronze"}},
                                  {{"min_bet", 20}, {"key", "silver"}},
                                  {{"min_bet", 30}, {"key", "gold"}},
                                  {{"min_bet", 40}, {"key", "mega"}}};
        useDocument();
        setJackpots({{"gold", 1234.96}, {"mega", 1234.94}});
    }
    static void setJackpots(const Json& values) {
        GameData::instance().setProgressiveJackpotData({{"values", values}, {"estRates", {{"gold", 10}}}});
        GameData::progressiveJackpotDataUpdated.raise();
    }
    Node& screen = add<Canvas>(Node::create("Screen")).node();
};

TEST_F(CodeBuiltBars, ChipsCountUpInTenStepsWithoutStartingAnew) {
    ChipCounter& counter = ChipCounter::chipCounterWithChips(screen, 100000);
    play(.5);
    EXPECT_EQ(textOf("ChipsTF"), "$100,000");
    wallet().setChips(101000);
    counter.updateChipsWithDefaultIncrement();
    play(.65);
    EXPECT_EQ(textOf("ChipsTF"), "$100,300");
    wallet().setChips(50000);
    PeriodicBonusManager::chipsWalletUpdated.raise();
    EXPECT_EQ(textOf("ChipsTF"), "$50,000");
}

TEST_F(CodeBuiltBars, TheBuyButtonOutlivesItsSale) {
    const auto end = static_cast<std::int64_t>(utcNow()) + 90;
    replies["/sale"] = compactJson({{"sale", {{"endTime", end}, {"hudCountdownEnabled", true}}}});
    GameData::instance().getSaleData();
    play(.1);
    ChipCounter& counter = ChipCounter::chipCounterWithChips(screen, 1);
    int opened = 0;
    counter.buyChipsClicked.subscribe(counter, [&] { ++opened; });
    play(30);
    EXPECT_TRUE(isShown("SALE!"));
    EXPECT_EQ(textOf("TimerTxt").substr(0, 5), "00:00");  // hours : minutes : seconds
    play(65);
    EXPECT_FALSE(isShown("SALE!"));
    stage.player.tap("BuyBtn");
    counter.disable();
    stage.player.tap("BuyBtn");
    EXPECT_EQ(opened, 1);
}

TEST_F(CodeBuiltBars, TheBadgeFollowsTheTierAndKeepsTheMegaJackpotWhenLocked) {
    TopHUD& bar = TopHUD::topHUDWithInitialChipCount(screen, 1);
    MegaPJDisplay& badge = *bar.megaPJDisplay;
    const auto look = [&] {
        std::string parts = textOf("ProgressiveText");
        for (const char* part : {"LockedBgImage", "mpj_jp_lock_button", "mpj_jp_up"})
            parts += isShown(part) ? " 1" : " 0";
        return parts;
    };
    EXPECT_EQ(look(), "$1,234 0 0 0");
    badge.updateProgressiveJackpotLevel(MEGA_JACKPOT);
    EXPECT_EQ(look(), "$1,234 0 0 0");
    badge.updateProgressiveJackpotLevel(NO_JACKPOT);
    EXPECT_EQ(look(), "$1,234 1 1 0");
    badge.updateProgressiveJackpotLevel(GOLD_JACKPOT);
    EXPECT_EQ(look(), "$1,235 0 0 1");
    play(10);  // between the feeds it grows by five a step
    const std::string grown = textOf("ProgressiveText");
    EXPECT_GE(grown, "$1,280");
    EXPECT_LE(grown, "$1,340");
    setJackpots({{"mega", 1}});
    EXPECT_EQ(textOf("ProgressiveText"), "$0");
}

TEST_F(CodeBuiltBars, EachBubbleHasItsOwnTenSeconds) {
    MegaPJDisplay& badge = MegaPJDisplay::showMegaPJDisplay(screen);
    const auto isOpen = [&] { return isShown("megaPJTooltipWithType"); };
    badge.onMegaPJDisplayClick();
    play(9);
    EXPECT_TRUE(isOpen());
    badge.onMegaPJDisplayClick();
    EXPECT_FALSE(isOpen());
    badge.onMegaPJDisplayClick();
    play(9);
    EXPECT_TRUE(isOpen());
    play(1.1);
    EXPECT_FALSE(isOpen());
}

TEST_F(CodeBuiltBars, TheArrowGoesWithTheLastToken) {
    wallet().grantFreeSpinTokens(2, "");
    FreeSpinTokenIndicatorArrow::createInstance(screen);
    play(5);
    wallet().grantFreeSpinTokens(1, "");
    EXPECT_EQ(textOf("Tokens"), "3");
    for (int i = 0; i < 3; ++i) wallet().deductFreeSpinToken();
    EXPECT_FALSE(isShown("Tokens"));
}

TEST_F(CodeBuiltBars, TheWheelsTimeEndsInItsButton) {
    PlayerClock::instance().setTimeOfNextBonus();
    std::string tapped;
    BottomHUD& bar = BottomHUD::initHUD(screen, [&](const std::string& name) { tapped += name; });
    EXPECT_EQ(textOf("WheelTime").substr(0, 6), "03:59:");
    EXPECT_FALSE(isShown("CollectBonusButton"));
    stage.setUtc(utcNow() + 4 * 3600);
    play(2.5);
    EXPECT_EQ(textOf("CollectBonusLabel"), "Bonus Spin!");
    stage.player.tap("CollectBonusButton");
    EXPECT_EQ(tapped, "Bonus");
    const int tweens = livingCounts().tweens, routines = livingCounts().routines;
    for (int i = 0; i < 5; ++i) bar.showCollectBonusButton();
    EXPECT_EQ(livingCounts().tweens, tweens);
    EXPECT_EQ(livingCounts().routines, routines);
}

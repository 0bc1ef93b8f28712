#include "data/player_counters.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "engine/services.h"
#include "scenes/buy_chips_popup.h"
#include "scenes/game_manager.h"
#include "scenes/lobby_fixture.h"

class ChipStore : public LobbyTest {
protected:
    void openStore() {
        GameManager::instance()->ShowBuyChipsPopup();
        stage.player.waitForNode("Packs");
        play(.5);
    }
    void ask(const char* pack) {
        stage.player.tap(pack);
        stage.player.waitForNode("ConfirmPurchase");
        play(.5);
    }
};

TEST_F(ChipStore, ShowsThePacksAndSellsThem) {
    openStore();
    for (const auto& [node, text] :
         std::map<std::string, std::string>{{"Pack pack1/Coins", "$150,000"},
                                            {"Pack pack1/CoinsBefore", "$100,000"},
                                            {"Pack pack1/Percent", "+50%"},
                                            {"Buy pack1", "$4.99"},
                                            {"Pack pack1/BestTag", "BEST VALUE"},
                                            {"Pack pack1/PopularTag", "MOST POPULAR"},
                                            {"Pack pack2/Coins", "$3,000,000,000"}}) {
        EXPECT_EQ(textOf(node), text) << node;
    }
    EXPECT_FALSE(isShown("Pack pack2/BestTag") || isShown("Pack pack2/PopularTag"));

    const double before = wallet().chips();
    takeAnalyticsEvents();
    ask("Buy pack1");
    stage.player.backKey();
    play(.5);
    EXPECT_TRUE(isShown("Packs"));
    EXPECT_EQ(wallet().chips(), before);
    ask("Buy pack2");
    stage.player.tap("ConfirmPurchase");
    play(.5);
    EXPECT_EQ(wallet().chips(), before + 3e9);  // more than 32 bits hold
    EXPECT_FALSE(isShown("Packs"));
    EXPECT_EQ(takeAnalyticsEvents(), (std::vector<std::string>{"CoinPackOnClick", "CoinPackFailedOrClosed",
                                                               "CoinPackOnClick", "CoinPackPurchased"}));
}

// An event of the server may name a machine that these game data lack.
TEST_F(ChipStore, SellsAlsoWhileASaleOpensAMachineThatIsNotThere) {
    beginSale({41});
    openStore();
    EXPECT_TRUE(isShown("Buy pack1"));
}

TEST_F(ChipStore, KeepsWhatItPromisedWhenTheSaleEndsBeforeTheTap) {
    document["slotMachines"]["m.SlotMachine1"] = {
        {"name", "Fruit"}, {"mechanic", "spinning"}, {"requiredPlayerLevel", 9}, {"noCollection", true}};
    document["slotMachines"]["m.SlotMachine2"] = {
        {"name", "Open to all"}, {"mechanic", "spinning"}, {"noCollection", true}};
    useDocument();
    beginSale({1, 2}, {{"end", utcNow() + 20}});
    openStore();
    EXPECT_EQ(textOf("UnlocksText"), "Any pack opens Fruit!");
    play(20);
    ask("Buy pack1");
    stage.player.tap("ConfirmPurchase");
    play(.5);
    EXPECT_FALSE(PlayerProgress::instance().isSlotMachineLocked(1));
}

// The money is in the wallet at once; the balance counts when the coins have flown there.
TEST_F(ChipStore, CoinsBringWhatWasBoughtToTheBalance) {
    openLobby();
    openStore();
    ask("Buy pack1");
    stage.player.tap("ConfirmPurchase");
    play(.3);
    EXPECT_EQ(wallet().chips(), 250000);
    EXPECT_EQ(textOf("TopBar/Chips"), "$100,000");
    EXPECT_TRUE(isShown("FlyingCoins"));
    play(3);
    EXPECT_EQ(textOf("TopBar/Chips"), "$250,000");
    EXPECT_FALSE(isShown("FlyingCoins"));
}

TEST_F(ChipStore, ABoughtPackIsCreditedAfterThePageHasGone) {
    const double before = wallet().chips();
    openStore();
    ask("Buy pack1");
    destroy(stage.player.waitForNode("Packs").root());
    stage.player.tap("ConfirmPurchase");
    play(.5);
    EXPECT_EQ(wallet().chips(), before + 150000);
}

// Paid for in a run that ended before the chips arrived.
TEST_F(ChipStore, GoodsOfAnEarlierRunAreCreditedOnce) {
    const double before = wallet().chips();
    EXPECT_TRUE(creditEarlierPurchase("pack1", "t1"));
    EXPECT_TRUE(creditEarlierPurchase("superspin", "t2"));
    EXPECT_FALSE(creditEarlierPurchase("unknown", "t3"));
    EXPECT_EQ(wallet().chips(), before + 150000);
    EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperSpins(), 1);
}

TEST_F(ChipStore, ASecondTapOpensNothingTwice) {
    GameManager::instance()->ShowBuyChipsPopup();
    openStore();
    stage.player.backKey();
    play(.5);
    EXPECT_FALSE(isShown("Packs"));
}

TEST_F(ChipStore, WithoutPacksThePageClosesAgain) {
    document.erase("newMobileEconomyBuyPageData");
    useDocument();
    GameManager::instance()->ShowBuyChipsPopup();
    play(1);
    EXPECT_FALSE(isShown("Packs"));
}

// What is bought reaches the wallet once, whatever ends the game between the store and the player's files.
#include "data/data_fixture.h"
#include "engine/services.h"
#include "net/store_manager.h"
#include "scenes/buy_chips_popup.h"

namespace {

struct PurchasesTest : DataTest {
    PurchasesTest() { GameStore::instance().LoadIAP(); }
    ~PurchasesTest() override { setPurchaseQuestion(nullptr); }
    double chips() const { return PlayerData::instance().chips(); }
    // A store whose buyer always answers the same.
    void openStore(bool agrees) {
        settings().setText("serverHost", "127.0.0.1:1");
        setPurchaseQuestion(
            [agrees](const StoreProduct&, const std::function<void(bool)>& answer) { answer(agrees); });
        GameStore::instance().storeManager = std::make_shared<StoreManager>();
        GameStore::instance().storeManager->Load({{.productID = "pack.1"}});
        frames();
    }
    void frames() {
        for (int frame = 0; frame < 5; ++frame) platform->step(.01);
    }
};

}  // namespace

TEST_F(PurchasesTest, APurchaseThatIsDeliveredAgainCountsOnce) {
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t1"));
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t1"));
    EXPECT_EQ(chips(), 250000);
    restart();  // before the store noted that it was booked
    GameStore::instance().LoadIAP();
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t1"));
    EXPECT_TRUE(creditEarlierPurchase("super.1", "t2"));
    EXPECT_TRUE(creditEarlierPurchase("super.1", "t2"));
    EXPECT_EQ(chips(), 250000);
    EXPECT_EQ(PlayerData::instance().bonusWheelSuperSpins(), 1);
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t3"));
    EXPECT_EQ(chips(), 400000);
    EXPECT_FALSE(creditEarlierPurchase("unknown", "t4"));
}

TEST_F(PurchasesTest, ANotifiedPurchaseOutlivesTheNextExchange) {
    const Json record = recordWith();
    signIn(record);
    PlayerData::instance().coinsPurchased = 150000;
    purchaseNotification.raise();
    const Asked sync = take("sync");
    EXPECT_EQ(sync.playerDeltas["deltaChips"], 150000) << "the server learns of it";
    EXPECT_DOUBLE_EQ(sync.playerData["totalPurchases"], 49.9);
}

// The next run learns of the sale only later, or never.
TEST_F(PurchasesTest, APackThatIsCreditedInALaterRunOpensTheMachineItWasSoldWith) {
    GameFeeds::instance().updateLiveOpsData();
    const Json sale = {{"name", "sale"},     {"start", utcNow() - 10}, {"end", utcNow() + 10},
                       {"_id", "PRESERVES"}, {"unlockMachine", true},  {"machines", {41}}};
    take("liveOps").reply(compactJson({{"live_ops_events", {sale}}}));
    buyChipPack("pack.1", {41}, [] {});
    restart();
    GameStore::instance().LoadIAP();
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t1"));
    EXPECT_TRUE(PlayerData::instance().unlockPurchasedForSlotMachine(41));
    EXPECT_FALSE(PlayerData::instance().unlockPurchasedForSlotMachine(12));
}

TEST_F(PurchasesTest, ACancelledPurchaseOpensNothingLater) {
    openStore(false);
    PlayerProgress& progress = PlayerProgress::instance();
    progress.setMachinesSoldWith("pack.1", {12});  // with a pack that the store still holds
    buyChipPack("pack.1", {41}, [] {});
    frames();
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "old"));
    EXPECT_TRUE(progress.unlockPurchasedForSlotMachine(12));
    EXPECT_FALSE(progress.unlockPurchasedForSlotMachine(41));
}

TEST_F(PurchasesTest, EachPackIsCountedOnceWithItsCredit) {
    PlayerCounters& counters = PlayerCounters::instance();
    counters.incrementSpins();
    openStore(true);
    buyChipPack("pack.1", {}, [] {});
    frames();
    EXPECT_EQ(chips(), 250000);
    EXPECT_EQ(counters.spinsSinceChipPurchase(), 0u);
    EXPECT_DOUBLE_EQ(counters.totalPurchases(), 49.9);
    creditEarlierPurchase("pack.1", "t2");
    PlayerCounters::instance().incrementSpins();
    creditEarlierPurchase("pack.1", "t2");
    restart();
    EXPECT_DOUBLE_EQ(PlayerCounters::instance().totalPurchases(), 99.8);
    EXPECT_EQ(PlayerCounters::instance().spinsSinceChipPurchase(), 1u);
    EXPECT_EQ(PlayerCounters::instance().totalSpins(), 2u);
}

TEST_F(PurchasesTest, ALateAnswerWaitsForTheGameDataThatSayWhatWasBought) {
    openStore(true);
    buyChipPack("pack.1", {}, [] {});
    GameData::Reset();  // the player has signed out and in again
    frames();
    EXPECT_EQ(chips(), 100000);
    GameData::instance().useDocument(smallDocument());
    StoreManager store;
    store.listener().OnRestorePurchaseSuccess = [](const ProductData& product, const std::string& id) {
        return creditEarlierPurchase(product.productID, id);
    };
    store.Load({{.productID = "pack.1"}});
    frames();
    store.listener().OnRestorePurchaseSuccess = nullptr;
    EXPECT_EQ(chips(), 250000);
}

// The store must not hear that it is done with a purchase that is on no disk.
TEST_F(PurchasesTest, WhatCannotBeStoredStaysWithTheStore) {
    bool isFull = false;
    Disk disk = Disk::device();
    disk.write = [&isFull, write = disk.write](const std::string& path, const std::string& text) {
        if (isFull) throw std::runtime_error("no space left");
        write(path, text);
    };
    PlayerFiles::currentDisk() = disk;
    PlayerData::instance();
    isFull = true;
    EXPECT_THROW(creditEarlierPurchase("pack.1", "t1"), std::runtime_error);
    isFull = false;
    EXPECT_TRUE(creditEarlierPurchase("pack.1", "t1"));
    EXPECT_EQ(chips(), 250000);
    dropGame();
}

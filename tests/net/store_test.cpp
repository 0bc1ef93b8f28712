#include <gtest/gtest.h>

#include "core/game_controller.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "data/player_files.h"
#include "engine/clock.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "net/store_manager.h"
#include "net/store_receipts.h"
#include "scenes/game_manager.h"

namespace {

// Does what the test tells it; a receipt is good when it says so.
struct ScriptedStore : StoreService {
    void initialise(std::vector<StoreProduct> products, StoreListener* to) override {
        wanted = std::move(products);
        listener = to;
    }
    void buy(const std::string& productId, const std::string&) override { bought.push_back(productId); }
    void confirm(const StoreProduct& product) override { confirmed.push_back(product.id); }
    bool isReceiptValid(const StoreProduct& product) override { return product.receipt == "good"; }
    std::vector<StoreProduct> wanted;
    std::vector<std::string> bought, confirmed;
    StoreListener* listener = nullptr;
};

class StoreManagerTest : public testing::Test {
protected:
    StoreManagerTest() {
        auto service = std::make_unique<ScriptedStore>();
        store = service.get();
        engine::Setup setup;
        setup.store = std::move(service);
        stage = std::make_unique<Stage>(std::move(setup));
    }
    ~StoreManagerTest() override {
        PlayerData::Reset();
        GameData::Reset();
    }
    void open() {
        manager.Initialize({{.productID = "small"}, {.productID = "large"}, {.productID = "withdrawn"}});
        manager.onInitialized({{.id = "small", .priceText = "1,99 €"}, {.id = "large"}, {.id = "foreign"}});
    }
    void buy(const std::string& product) {
        manager.PurchaseProduct(
            product,
            [this](const ProductData& got, const std::string& id, const std::string&) {
                told += "got " + got.productID + " " + id + ";";
            },
            [this](const ProductData* of, const std::string& id, PurchaseFailure reason) {
                told += "no " + (of ? of->productID : "product") + " " + id +
                        std::string(failureName(reason)) + ";";
            });
    }
    // Whether the store is told, now or when the wallet is on the disk, that it is done with the purchase.
    bool deliver(const std::string& product, const std::string& receipt = "good") {
        store->confirmed.clear();
        const auto answer = manager.onPurchase({.id = product, .receipt = receipt, .transactionId = "T"});
        stage->player.frames(2);
        return answer == PurchaseAnswer::complete || store->confirmed == std::vector{product};
    }
    std::unique_ptr<Stage> stage;
    ScriptedStore* store = nullptr;
    IAPManager manager;
    std::string told;
};

}  // namespace

TEST_F(StoreManagerTest, OnlyWhatTheStoreConfirmsIsSold) {
    open();
    EXPECT_EQ(manager.products().size(), 2u);
    EXPECT_EQ(manager.GetProduct("small")->storeProduct->priceText, "1,99 €");
    buy("withdrawn");
    EXPECT_EQ(told, "no product ProductUnavailable;");
    EXPECT_TRUE(store->bought.empty());
}

TEST_F(StoreManagerTest, OnePurchaseAtATimeAndAlwaysANextOne) {
    open();
    buy("small");
    buy("large");
    EXPECT_EQ(told, "no large ExistingPurchasePending;");
    EXPECT_EQ(store->bought, std::vector<std::string>{"small"});
    EXPECT_TRUE(deliver("small"));
    buy("large");
    manager.onPurchaseFailed({.id = "large", .transactionId = "F "}, PurchaseFailure::UserCancelled);
    buy("large");
    EXPECT_TRUE(deliver("large", "forged"));
    buy("large");
    deliver("large");
    EXPECT_EQ(told,
              "no large ExistingPurchasePending;got small T;no large F UserCancelled;"
              "no large TSignatureInvalid;got large T;");
    manager.onPurchaseFailed({.id = "large"}, PurchaseFailure::Unknown);  // nobody asked
    EXPECT_FALSE(manager.isProcessingPurchase());
}

TEST_F(StoreManagerTest, WhatCouldNotBeBookedIsDeliveredAgain) {
    open();
    manager.PurchaseProduct(
        "small", [](const auto&, const auto&, const auto&) { throw std::runtime_error("disk full"); }, {});
    EXPECT_FALSE(deliver("small"));
    EXPECT_FALSE(manager.isProcessingPurchase());
}

TEST_F(StoreManagerTest, WhatSomebodyElseBoughtWaitsForTheBuyer) {
    open();
    StoreProduct bought{.id = "small", .receipt = "good", .transactionId = "T", .buyer = PlayerFiles::guest};
    buy("small");
    EXPECT_EQ(manager.onPurchase(bought), PurchaseAnswer::pending) << "the login asks who plays next";
    PlayerData::restoreGuestProgress();
    bought.buyer = "fb:ann";
    buy("small");
    EXPECT_EQ(manager.onPurchase(bought), PurchaseAnswer::pending);
    EXPECT_EQ(told, "");
}

TEST_F(StoreManagerTest, WhatNobodyAskedForWaitsUntilItIsCredited) {
    open();
    EXPECT_FALSE(deliver("small"));
    manager.OnRestorePurchaseSuccess = [this](const ProductData& product, const std::string&) {
        told += "credited " + product.productID + ";";
        return true;
    };
    EXPECT_TRUE(deliver("small"));
    EXPECT_TRUE(deliver("small", "forged"));
    // An old small pack is not taken for the large one under way.
    buy("large");
    EXPECT_TRUE(deliver("small"));
    EXPECT_TRUE(manager.isProcessingPurchase());
    deliver("large");
    EXPECT_EQ(told, "credited small;credited small;got large T;");
}

TEST_F(StoreManagerTest, RefreshesAndKnowsWhatIsPaidFor) {
    std::string refreshed;
    Scope scope;
    manager.onRefreshProducts.subscribe(scope, [&](bool went) { refreshed += went ? "yes " : "no "; });
    manager.Refresh();
    manager.Initialize({{.productID = "club", .productType = "subscription"}, {.productID = "small"}});
    StoreProduct club{.id = "club", .receipt = "good", .available = true, .expiresUtc = utcNow()};
    manager.onInitialized({club, {.id = "small"}});
    EXPECT_TRUE(manager.CheckSubscription("club"));
    EXPECT_FALSE(manager.CheckSubscription("small"));
    stage->player.play(2);
    EXPECT_FALSE(manager.CheckSubscription("club"));
    manager.Refresh();
    EXPECT_EQ(store->wanted.size(), 2u);
    club.expiresUtc += 60;
    manager.onInitialized({club, {.id = "small"}});
    EXPECT_TRUE(manager.CheckSubscription("club"));
    EXPECT_EQ(refreshed, "no yes ");
    std::string restored;
    manager.RestorePurchases(
        [&](RestoreResult result) { restored += std::to_string(static_cast<int>(result)); });
    buy("small");
    manager.RestorePurchases([&](RestoreResult) { restored += "again"; });
    EXPECT_EQ(restored, "2");
}

TEST_F(StoreManagerTest, ReadsItsCatalogue) {
    const auto products = readProductCatalogue(
        R"({"products":[{"id":"p","type":"NONconsumable","usdPrice":"4.99",
            "idOverrides":{"googlePlay":"g","corner shop":"x"},"payouts":[{"type":1,"subtype":"chips"}]},{"id":"q"}]})");
    ASSERT_EQ(products.size(), 2u);
    EXPECT_EQ(products[0].productType, "nonconsumable");
    EXPECT_EQ(products[0].storeIDs, (std::vector<std::pair<std::string, std::string>>{{"GooglePlay", "g"}}));
    EXPECT_EQ(products[0].payouts[0].type + " " + products[0].payouts[0].subtype, "Currency chips");
    EXPECT_EQ(products[0].payouts[0].quantity, 1);
    EXPECT_EQ(products[1].productType, "consumable");
    EXPECT_EQ(stage->takeLog().size(), 1u) << "the unknown store";
    EXPECT_THROW(readProductCatalogue(R"({"products":[{"type":"consumable"}]})"), DocumentError);
}

TEST(StoreReceipts, AreReadBackAsTheyWereWritten) {
    const std::string text =
        R"({"Store":"GooglePlay","TransactionID":"T1","Payload":"{\"json\":\"J\",\"signature\":\"S\"}"})";
    const GooglePlayReceipt receipt(text);
    EXPECT_EQ(receipt.storeID + receipt.transactionID + receipt.appReceipt + receipt.receiptSignature,
              "GooglePlayT1JS");
    const GooglePlayReceipt again(compactJson(receipt.Serialize()));
    EXPECT_EQ(again.appReceipt + again.receiptSignature, "JS");
    const AppleReceipt apple(R"({"Store":"AppleAppStore","Payload":"abc"})");
    EXPECT_EQ(apple.appReceipt, "abc");
    EXPECT_EQ(apple.transactionID, "");
    EXPECT_EQ(AppleReceipt(compactJson(apple.Serialize())).appReceipt, "abc");
    for (const char* bad : {"[]", "x", R"({"Store":"GooglePlay"})", R"({"Payload":"{\"json\":\"J\"}"})"})
        EXPECT_ANY_THROW(GooglePlayReceipt{bad}) << bad;
}

// ---- The whole way: paid for in one run, credited in the next. The game data here is so small that the
// screens' refresh fails after the credit, which must not bring it twice.

namespace {

struct DyingGame : StoreListener {  // gone before it could credit anything
    void onInitialized(std::vector<StoreProduct>) override {}
    void onInitializeFailed(std::string) override {}
    PurchaseAnswer onPurchase(StoreProduct) override { return PurchaseAnswer::pending; }
    void onPurchaseFailed(StoreProduct, PurchaseFailure) override {}
};

void buyPackAndDie(Stage& stage, const std::string& buyer) {
    settings().setText("serverHost", "127.0.0.1:1");
    setPurchaseQuestion([](const StoreProduct&, const std::function<void(bool)>& answer) { answer(true); });
    DyingGame dying;
    storeService().initialise({{.id = "pack"}}, &dying);
    storeService().buy("pack", buyer);
    stage.player.frames(3);
    stage.restart();
}

double chipsAfterStart(Stage& stage) {
    settings().setText("serverHost", "127.0.0.1:1");
    GameData::instance().useDocument({{"initialChips", 1000},
                                      {"superSpinSKU", "super"},
                                      {"newMobileEconomySKUTable", {{"pack", {100, 50, 150, 4.99, 9.99}}}}});
    PlayerData::restoreGuestProgress();
    add<GameManager>(Node::create("GameManager")).LoadIAP();
    stage.player.frames(5);
    const double chips = PlayerData::instance().chips();
    PlayerData::Reset();
    GameData::Reset();
    return chips;
}

}  // namespace

TEST(Store, APurchaseThatItsRunDidNotLiveToSeeIsCreditedOnce) {
    Stage stage;
    buyPackAndDie(stage, PlayerFiles::guest);
    const double credited = chipsAfterStart(stage);
    stage.restart();
    EXPECT_EQ(credited, 1150);
    EXPECT_EQ(chipsAfterStart(stage), 1150);
    setPurchaseQuestion(nullptr);
}

TEST(Store, NobodyIsCreditedWhatAnotherPlayerBought) {
    Stage stage;
    buyPackAndDie(stage, "fb:ann");
    EXPECT_EQ(chipsAfterStart(stage), 1000) << "a guest plays next";
    setPurchaseQuestion(nullptr);
}

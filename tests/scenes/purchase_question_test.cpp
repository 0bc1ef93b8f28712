#include "scenes/purchase_question.h"

#include <gtest/gtest.h>

#include "data/game_data.h"
#include "engine/services.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "engine/widgets.h"

namespace {

struct Listener : engine::StoreListener {
    void onInitialized(std::vector<engine::StoreProduct>) override {}
    void onInitializeFailed(std::string) override {}
    engine::PurchaseAnswer onPurchase(engine::StoreProduct product) override {
        outcome += "bought " + product.id + ";";
        return engine::PurchaseAnswer::complete;
    }
    void onPurchaseFailed(engine::StoreProduct, engine::PurchaseFailure reason) override {
        outcome += reason == engine::PurchaseFailure::UserCancelled ? "cancelled;" : "failed;";
    }
    std::string outcome;
};

}  // namespace

// Nothing is bought without a tap on the green button, and the next purchase can always be asked for.
TEST(PurchaseQuestion, OnlyAYesBuys) {
    engine::Stage stage;
    engine::settings().setText("serverHost", "127.0.0.1:8443");
    GameData::instance().useDocument(
        {{"superSpinSKU", "superspin"},
         {"newMobileEconomySKUTable", {{"pack1", {100000, 50, 150000, 4.99, 9.99}}}}});
    openLocalStore();
    Listener listener;
    engine::storeService().initialise({{.id = "pack1"}}, &listener);
    const auto buy = [&](const std::function<void()>& react) {
        engine::storeService().buy("pack1", "");
        stage.player.waitForNode("ConfirmPurchase");
        stage.player.play(1);
        react();
        stage.player.play(1);
    };
    buy([&] { stage.player.tap("CancelPurchase"); });
    buy([&] { stage.player.backKey(); });
    buy([&] { engine::destroy(stage.player.waitForNode("ConfirmPurchase").root()); });
    buy([&] { stage.player.tap("ConfirmPurchase"); });
    EXPECT_EQ(listener.outcome, "cancelled;cancelled;cancelled;bought pack1;");
    engine::setPurchaseQuestion(nullptr);
    GameData::Reset();
}

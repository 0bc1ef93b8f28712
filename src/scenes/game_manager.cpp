#include "scenes/game_manager.h"

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_store.h"
#include "engine/engine.h"
#include "engine/storage.h"
#include "net/store_manager.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/buy_chips_popup.h"

void GameManager::created() {
    Single::created();
    if (!isTheOne()) return;
    setFrameRate(60);
    keepAcrossScenes(node());
    GameController::wasReset().subscribe(*this, [this] {
        Reset();
        GameHandler::OnRefresh().clear();
    });
    // The host table is read later, so this address has a setting of its own.
    const std::string local = settings().getText("serverHost");
    const std::string host = local.empty() ? settings().getText("contentHost", "localhost") : local;
    remoteConfigURL = "https://" + host + "/prod/content/RemoteConfig.json";
}

void GameManager::LoadScene(const std::string& sceneName) { start(*this, load(sceneName)); }

Routine GameManager::load(std::string sceneName) {
    const SceneLoad loading = loadScene(sceneName, false);
    setActive(loadingPanel.get(), true);
    while (loading.progress() < .9) co_await nextFrame();
    setActive(loadingPanel.get(), false);
    loading.allowActivation();
}

void GameManager::LoadIAP() {
    if (isIAPInitialized || !GameConfiguration::exists()) return;
    isIAPInitialized = true;
    std::vector<ProductData> products;
    for (const auto& [id, row] : GameStore::instance().skuTable.rows()) {
        ProductData product;
        product.productID = id;
        product.usdPrice = row.price();
        products.push_back(std::move(product));
    }
    StoreManager& store = *GameStore::instance().storeManager;
    store.listener().OnRestorePurchaseSuccess = [](const ProductData& product,
                                                   const std::string& transactionID) {
        return creditEarlierPurchase(product.productID, transactionID);
    };
    store.Load(std::move(products));
}

void GameManager::checkInternet(const std::function<void()>& succeeded, const std::function<void()>& failed) {
    Common::CheckInternetConnection([succeeded, failed](bool online) {
        const auto& next = online ? succeeded : failed;
        if (next) next();
        auto* here = instance();
        if (online || !here || here->noConnection_) return;
        here->noConnection_ = Common::ShowErrorDialog(
            [succeeded, failed] {
                if (auto* manager = instance()) manager->checkInternet(succeeded, failed);
            },
            {});
    });
}

void GameManager::ShowBuyChipsPopup() {
    checkInternet([] {
        if (auto* sounds = SoundController::instance()) sounds->PlaySoundByLable("button");
        auto* manager = instance();
        const auto* lobby = BaseLobbyScene::instance();
        if (lobby && lobby->machineLaunch->isOpening()) return;
        if (manager && !manager->chipStore_) manager->chipStore_ = instantiate(manager->buyChipsPopup);
    });
}

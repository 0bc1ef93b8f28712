#include "data/data_links.h"

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "engine/names.h"
#include "net/store_manager.h"
#include "net/url_request.h"
#include "scenes/game_manager.h"

namespace {

// Endpoints answer a result that arrives later; here whoever asked is told whatever has been reset since.
auto answering(URLRequest::Answer (*ask)()) {
    return [ask](const ServerReply& reply) { ask().then(reply); };
}

ServerRequests realRequests() {
    ServerRequests requests;
    requests.getGameData = answering(URLRequest::getGameDataWithDelegate);
    requests.updateMobileData = answering(URLRequest::updateMobileDataWithDelegate);
    requests.getLiveOpsData = answering(URLRequest::getLiveOpsDataWithDelegate);
    requests.getGen2SlotMachinesData = answering(URLRequest::getGen2SlotMachinesDataWithDelegate);
    requests.getCurrentProgressiveJackpotData =
        answering(URLRequest::getCurrentProgressiveJackpotDataWithDelegate);
    requests.getSaleData = answering(URLRequest::getSaleDataWithDelegate);
    requests.getPlayerAndGameDataForIdent = [](const std::string& ident, const Json& playerData,
                                               const Json& playerDeltas, bool firstSync,
                                               bool requestFBConnectBonus, const ServerReply& reply) {
        URLRequest::getPlayerAndGameDataForIdent(ident, playerData, playerDeltas, firstSync,
                                                 requestFBConnectBonus)
            .then(reply);
    };
    requests.syncDataForPlayerWithToken = [](const std::string& token, const Json& playerData,
                                             const Json& playerDeltas, const ServerReply& reply) {
        URLRequest::syncDataForPlayerWithToken(token, playerData, playerDeltas).then(reply);
    };
    requests.getInboxForPlayerWithToken = [](const std::string& token, const std::string& accessToken,
                                             const ServerReply& reply) {
        URLRequest::getInboxForPlayerWithToken(token, accessToken).then(reply);
    };
    return requests;
}

void sayDeviceIsFull() {
    ErrorDialog dialog = ErrorDialog::deviceIsFull();
    auto* manager = GameManager::instance();
    if (manager && manager->startFailure) return void(manager->startFailure = dialog);
    dialog.showActionBtn = false;
    static Weak<Node> shown;
    if (!shown) shown = Common::ShowErrorDialog({}, {}, dialog);
}

}  // namespace

DataLinks& dataLinks() {
    static DataLinks it;
    return it;
}

DataLinks::DataLinks() : requests(realRequests()) {
    signedInUser = [] {
        auto* controller = GameController::instance();
        return controller ? controller->fbUserData : FacebookUser();
    };
    startRoutine = [](Routine routine) { return GameController::startOtherCoroutines(std::move(routine)); };
    stopRoutine = [](const RoutineHandle& handle) { GameController::stopOtherCoroutine(handle); };
    backToLogin = [] {
        auto* manager = GameManager::instance();
        if (manager) manager->startFailure = ErrorDialog();
        GameController::ResetGame();
        if (manager) manager->LoadScene("Login");
    };
    tellStorageFull = sayDeviceIsFull;
    continueAsGuest = [] {
        if (auto* controller = GameController::instance()) controller->fbUserData = nullptr;
        if (auto* manager = GameManager::instance()) manager->currentLoginMode = LoginMode::Device;
    };
    purchaseNotification = []() -> Event<>& { return GameController::modalNotifyChips(); };
    makeStoreManager = [] { return std::make_shared<StoreManager>(); };
    loadStoreProducts = [] {
        if (auto* manager = GameManager::instance()) manager->LoadIAP();
    };
    refreshed = [] { GameHandler::RefreshOnly(); };
    isSoundEnabled = [] {
        auto* sounds = SoundController::instance();
        return !sounds || sounds->isSoundEnabled();
    };
    isMusicEnabled = [] {
        auto* sounds = SoundController::instance();
        return !sounds || sounds->isMusicEnabled();
    };
}

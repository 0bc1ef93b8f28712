#include "core/game_controller.h"

#include "core/common.h"
#include "core/play_timer.h"
#include "core/prefab_canvas.h"
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "data/player.h"
#include "data/player_data.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/services.h"
#include "engine/templates.h"
#include "net/game_data_config.h"

namespace {

Weak<GameController> registered;
std::string launchParameters;

// The heartbeat and the play timer belong to the registered controller. They stop before the data goes, and
// never create it anew.
void stopTimers() {
    if (GameData::exists() && GameData::instance().periodicBonusFrameworkEnabled()) {
        PeriodicBonusManager::instance().handleAppDismiss();
    }
    PlayTimer::instance().stopTimer();
}

}  // namespace

GameController* GameController::instance() { return registered.get(); }

void GameController::created() {
    if (instance()) {
        destroy(node());
        log(LogLevel::information, "Destroyed Gamecontroller");
    } else {
        registered = *this;
        keepAcrossScenes(node());
    }
    guarded("host table", [] { Common::LoadURLSwitchDC(); });
    hasHosts_ = !Common::getHostByRole(HostRole::APIHostRole).empty();
}

void GameController::started() {
    GameData::instance();
    Player::instance();
    PlayerData::instance();
    onFlashVars();
}

// In letters that need no file, and with a word to tap: pictures and fonts may be missing, too.
void GameController::reportDamage() {
    Node& node =
        Common::ShowErrorDialog([] { quit(); }, [] { quit(); },
                                {.title = "The game is damaged",
                                 .message = "Some of its files are missing. Please install it again.",
                                 .action = "Quit"});
    const auto& dialog = *getBelow<ErrorScript>(node);
    for (const auto* text : {&dialog.TF_Title, &dialog.TF_Msg, &dialog.TF_ErrorAction}) (*text)->setFont("");
}

void GameController::onFlashVars() {
    fbUserData = GameDataConfig::instance().fbLoggedInUserData;
    log(LogLevel::information, "onFlashVars loadingScene.init();");
    if (startLoading) hasHosts_ ? startLoading() : reportDamage();
    SetCrashUserMetaData();
}

void GameController::SetCrashUserMetaData() {
    crashService().customKey("UserData", fbUserData ? fbUserData->id : PlayerData::instance().mobileID());
    crashService().customKey("Environment", Common::buildTypeName());
}

void GameController::paused() {
    if (!isRegistered()) return;
    stopTimers();
    PlayerData& player = PlayerData::instance();
    player.save();
    if (player.haveRemoteGameData()) player.sync();  // nobody knows whether the game comes back
}

void GameController::resumed() {
    if (!isRegistered()) return;
    if (GameData::instance().periodicBonusFrameworkEnabled())
        PeriodicBonusManager::instance().handleAppResume();
    PlayTimer::instance().startTimer();
    PlayerData::instance().resetAllShareDialogShows();
    PlayerData::instance().resetAllErrorDialogShows();
}

void GameController::destroyed() {
    if (isRegistered()) stopTimers();
}

void GameController::ResetGame() {
    const Weak<GameController> leaving = registered;
    if (leaving) stopTimers();
    registered = {};
    PlayerData::Reset();
    GameData::Reset();
    wasReset().raise();
    if (leaving) destroy(leaving->node());
}

RoutineHandle GameController::startOtherCoroutines(Routine routine) {
    if (auto* host = instance()) return start(*host, std::move(routine));
    log(LogLevel::warning, "A routine was started without a controller");
    return {};
}

void GameController::stopOtherCoroutine(const RoutineHandle& handle) { stop(handle); }

void GameController::addExceptionInfo(const std::exception& error) {
    log(LogLevel::error, std::string("!!!Exception ::: ") + error.what());
}

UIPrefabCanvas& GameController::prefab() {
    if (!prefab_) prefab_ = get<UIPrefabCanvas>(instantiate("Prefabs/UIPrefabCanvas"));
    return *prefab_;
}

bool GameController::IsMachineLockedByRemoteConfig(int id, bool isClassicMachine) {
    const GameController* controller = instance();
    return controller && controller->machinesToLock.locks(id, isClassicMachine);
}

Event<>& GameController::wasReset() {
    static Event<> event;
    return event;
}

Event<>& GameController::modalNotifyChips() {
    static Event<> event;
    return event;
}

Event<const std::string&, bool>& GameController::disableInActiveInboxItem() {
    static Event<const std::string&, bool> event;
    return event;
}

void GameController::OpenInbox() {
    if (auto* controller = instance()) controller->prefab().GetPopup("pfInboxPopup");
}

const std::string& GameController::parameters() { return launchParameters; }
void GameController::setParameters(std::string text) { launchParameters = std::move(text); }

void GameController::buyCollection(const std::string&, int, const std::string&,
                                   std::function<void(bool)> answer) {
    BuyCollectionItemCallback("false");  // an earlier one that still waits
    resourcePurchased_ = std::move(answer);
    deliver([self = Weak(*this)] {
        if (self) self->BuyCollectionItemCallback("false");
    });
}

void GameController::BuyCollectionItemCallback(std::string_view purchaseResponse) {
    const bool isBought = toBool(std::string(purchaseResponse), "purchaseResponse");
    if (const auto answer = std::exchange(resourcePurchased_, {})) answer(isBought);
}

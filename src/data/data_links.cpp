/*
 * Puts the running game behind the links that the data code calls. The controllers are looked up
 * when a link is called, not when it is built, so the links can be made before the controllers
 * exist. The constructor does not fill requests or tellStorageFull; they need a value before the
 * first call, since an empty std::function throws.
 */
#include "data/data_links.h"

#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "engine/names.h"
#include "machines/drivers/game_handler.h"
#include "net/store_manager.h"
#include "scenes/game_manager.h"

DataLinks& dataLinks() {
    static DataLinks it;
    return it;
}

DataLinks::DataLinks() {
    signedInUser = [] {
        auto* controller = GameController::instance();
        return controller ? controller->fbUserData : FacebookUser();
    };
    startRoutine = [](Routine routine) { return GameController::startOtherCoroutines(std::move(routine)); };
    stopRoutine = [](const RoutineHandle& handle) { GameController::stopOtherCoroutine(handle); };
    backToLogin = [] {
        GameController::ResetGame();
        if (auto* manager = GameManager::instance()) manager->LoadScene("Login");
    };
    continueAsGuest = [] {
        if (auto* manager = GameManager::instance()) manager->currentLoginMode = LoginMode::Device;
    };
    // The return type is written out because a lambda would otherwise return the event by value.
    purchaseNotification = []() -> Event<>& { return GameController::modalNotifyChips(); };
    makeStoreManager = [] { return std::make_shared<StoreManager>(); };
    loadStoreProducts = [] {
        if (auto* manager = GameManager::instance()) manager->LoadIAP();
    };
    refreshed = [] { GameHandler::RefreshOnly(); };
    slotMachineUpgraded = [] {};
    updateChipCounter = [] {};
    isSoundEnabled = [] {
        auto* sounds = SoundController::instance();
        // Without a sound controller the sound counts as on.
        return !sounds || sounds->isSoundEnabled();
    };
    isMusicEnabled = [] {
        auto* sounds = SoundController::instance();
        return !sounds || sounds->isMusicEnabled();
    };
}

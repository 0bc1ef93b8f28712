#pragma once
// The one component that lives from the end of the login scene to the end of the process (or to a reset): it
// starts the game up, hosts the timed routines that must outlive whoever started them, and saves when the app
// is paused.
#include <functional>
#include <string>
#include <string_view>

#include "core/facebook_user_data.h"
#include "core/remote_config.h"
#include "engine/component.h"
#include "engine/event.h"
#include "engine/names.h"
#include "engine/routine.h"

class UIPrefabCanvas;

class GameController : public Component {
public:
    // None before the first controller, and between a reset and the next one. Never creates.
    static GameController* instance();
    // Forgets the data singletons and this controller. The caller loads the scene "Login" right afterwards.
    static void ResetGame();
    static Event<>& wasReset();

    // Routines that outlive the screen, dialog or machine that starts them. Without a controller: logged, not
    // run.
    static RoutineHandle startOtherCoroutines(Routine routine);
    static void stopOtherCoroutine(const RoutineHandle& handle);

    static void addLogInfo(std::string_view) {}
    static void addErrorInfo(std::string_view) {}
    static void addExceptionInfo(const std::exception& error);

    UIPrefabCanvas& prefab();  // the popup and effect canvas of the current scene, made on first use
    void removechild(Node* object) { destroy(object); }

    int GetSelectedMachineID() const { return selectedMachineID; }
    void SetSelectedMachineId(int slotMachinId) { selectedMachineID = slotMachinId; }
    void SetMachinesToLock(MachinesToLock machines) { machinesToLock = std::move(machines); }
    // Nothing is locked until the remote configuration has arrived.
    static bool IsMachineLockedByRemoteConfig(int id, bool isClassicMachine);

    static Event<>& modalNotifyChips();
    static void ModalNotifyChips() { modalNotifyChips().raise(); }
    static Event<const std::string&, bool>& disableInActiveInboxItem();
    static void DisableInActiveInboxItems(const std::string& activeInboxItemId, bool shouldDisable) {
        disableInActiveInboxItem().raise(activeInboxItemId, shouldDisable);
    }

    static void OpenInbox();  // over whatever screen is there

    // Arguments of a link into the game ("--launch"): a JSON object with "action", or "".
    static const std::string& parameters();
    static void setParameters(std::string text);

    // ---- What a page around the game would do: here there is none.
    // It sells no single items: the answer is false, in the next frame.
    void buyCollection(const std::string& resourceID, int quantity, const std::string& collectionID,
                       std::function<void(bool)> answer);
    void BuyCollectionItemCallback(std::string_view purchaseResponse);  // "true" or "false"
    static void shareWin(const std::string& /*winToken*/, const std::string& /*winType*/,
                         const std::string& /*amount*/, const std::string& /*feedOverride*/,
                         const std::function<void()>& /*shared*/) {}
    static void wallPost() {}
    static void askCollectionItem(const std::string& /*resource*/, const std::string& /*collection*/) {}
    static void sendCollectionItemInbox(const std::string& /*item*/) {}
    static void inviteFriend() {}
    static void requestGifts() {}

    int selectedMachineID = 0;
    FacebookUser fbUserData;
    MachinesToLock machinesToLock;
    static void reportDamage();          // files of the game are missing: all that is left is to quit
    std::function<void()> startLoading;  // the loading sequence, set by the scene

protected:
    void created() override;
    void started() override;
    void paused() override;
    void resumed() override;
    void destroyed() override;

private:
    void onFlashVars();
    void SetCrashUserMetaData();
    bool isRegistered() const { return instance() == this; }

    Weak<UIPrefabCanvas> prefab_;
    std::function<void(bool)> resourcePurchased_;
    bool hasHosts_ = false;
};

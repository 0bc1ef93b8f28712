#pragma once
// The doors between the game's data and the rest of the game. `game/data_links.cpp` puts the real objects
// behind them, a test something of its own.
#include <functional>
#include <memory>
#include <string>

#include "base/json.h"
#include "core/facebook_user_data.h"
#include "engine/event.h"
#include "engine/routine.h"

class StoreManager;

// The game server's endpoints that the data uses. The reply text or "FAILED_MSG" comes once, later, never
// inside the call, and also after a reset of the game; records are turned into text during the call.
using ServerReply = std::function<void(const std::string&)>;
struct ServerRequests {
    std::function<void(ServerReply)> getGameData;
    std::function<void(const std::string& ident, const Json& playerData, const Json& playerDeltas,
                       bool firstSync, bool requestFBConnectBonus, ServerReply)>
        getPlayerAndGameDataForIdent;
    std::function<void(const std::string& token, const Json& playerData, const Json& playerDeltas,
                       ServerReply)>
        syncDataForPlayerWithToken;
    std::function<void(ServerReply)> updateMobileData;
    std::function<void(const std::string& token, const std::string& accessToken, ServerReply)>
        getInboxForPlayerWithToken;
    std::function<void(ServerReply)> getLiveOpsData;
    std::function<void(ServerReply)> getGen2SlotMachinesData;
    std::function<void(ServerReply)> getCurrentProgressiveJackpotData;
    std::function<void(ServerReply)> getSaleData;
};

struct DataLinks {
    DataLinks();  // the real ones

    ServerRequests requests;
    std::function<FacebookUser()> signedInUser;                          // none: a guest
    std::function<engine::RoutineHandle(engine::Routine)> startRoutine;  // on the application controller
    std::function<void(const engine::RoutineHandle&)> stopRoutine;
    std::function<void()> backToLogin;      // resets the game and loads the login scene
    std::function<void()> tellStorageFull;  // the player: in a dialog, now or after the login
    std::function<void()> continueAsGuest;  // from now on this run counts as a guest's
    std::function<engine::Event<>&()> purchaseNotification;  // the controller's: a purchase is to be credited
    std::function<std::shared_ptr<StoreManager>()> makeStoreManager;
    std::function<void()> loadStoreProducts;  // the scene manager hands the products to the store
    std::function<void()> refreshed;          // wallet, level or unlocks may have changed: screens look again
    std::function<bool()> isSoundEnabled, isMusicEnabled;
};
DataLinks& dataLinks();

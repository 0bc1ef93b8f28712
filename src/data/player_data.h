#pragma once
// Everything the client knows about the player. Include the parts that you ask instead of this header
// wherever a few of them do; "data/player_state.h" says what all have in common.
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "data/player_clock.h"
#include "data/player_collections.h"
#include "data/player_counters.h"
#include "data/player_identity.h"
#include "data/player_inbox.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "data/player_shows.h"
#include "data/player_wallet.h"

class PlayerFiles;

class PlayerData final : public PlayerWallet,
                         public PlayerProgress,
                         public PlayerCounters,
                         public PlayerClock,
                         public PlayerMachines,
                         public PlayerCollections,
                         public PlayerShows,
                         public PlayerInbox,
                         public PlayerIdentity,
                         public std::enable_shared_from_this<PlayerData> {
public:
    static PlayerData& instance();  // created on first use; reads the player files
    // Sets the player's files aside (a guest's as the guest copies, a social player's under the player's
    // name) and forgets the object. The next start of the same player takes them up.
    static void Reset();
    // For the login scene's guest start: the guest's set-aside files come back, and are read again.
    static void restoreGuestProgress();
    ~PlayerData();
    const std::string& owner() const { return owner_; }  // whose records these are; empty: nobody's yet

    static inline engine::Event<> gameDataDownloadCompleted;
    static inline engine::Event<double> signedInToFacebookWithFBConnectBonusChipsAward;
    static inline engine::Event<> didNotSignInToFacebook;
    static inline engine::Event<> completedSync;

    // Both files and the stored settings; only what changed is written.
    bool save() override;
    void savePlayerDataToJSONFile() { save(); }
    void savePlayerDeltasToJSONFile() { save(); }
    void sync() override;
    bool isSyncing() const { return exchange_ != nullptr; }
    void handleSettingsChange();
    Json mobileData() const;
    Json playerDataToSync() const;
    void loadLocalPlayerDataAndRemoteGameData();                                     // the guest's start
    void loadRemotePlayerAndGameDataWithFBConnectBonus(bool requestFBConnectBonus);  // the social player's

private:
    PlayerData();
    struct Exchange;  // a request under way, with the deltas it carries

    // Files, and whose they are
    void readFiles();
    void useRecordsOf(const std::string& owner);
    bool startWith(const std::string& owner);
    void claimRecordsFor(const std::string& owner);
    void leaveFiles();
    void alignRecords();
    void useNewGameData();

    // Exchanges with the server
    using ReplyReader = std::optional<Json> (*)(const std::string& response);
    std::function<void(const std::string&)> begin(Json deltas, ReplyReader read,
                                                  void (PlayerData::*handler)(Exchange&, const std::string&));
    static std::map<std::string, std::weak_ptr<Exchange>>& carrying();  // by player: the last with deltas
    static std::shared_ptr<Exchange> unansweredOf(const std::string& owner);
    void foldAndSave();
    void takeBack();
    static void finishForgotten(const Exchange& exchange, const std::string& response);
    void syncPlayerData();
    bool hasChanges() const;  // that the server has not heard of
    void syncedPlayerData(Exchange& exchange, const std::string& response);
    void finishedUpdatingMobileData(Exchange& exchange, const std::string& response);
    void gotRemoteGameData(Exchange& exchange, const std::string& response);
    void requestPlayerAndGameData();
    void gotRemotePlayerAndGameData(Exchange& exchange, const std::string& response);
    void serverKnowsNoSuchPlayer();
    void updatedRemotePlayerAndGameData();
    void adopt(const Json& record);
    void reportFacebookSignInStatus();
    void RedirectToLoginScene();

    std::unique_ptr<PlayerFiles> files_;
    bool mayWriteFiles_ = true, isForgotten_ = false;
    std::string owner_;
    std::shared_ptr<Exchange> exchange_;
    bool wantsFBConnectBonus_ = false;
    double FBConnectBonusChipsAward_ = 0;
};

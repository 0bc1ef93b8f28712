#pragma once
// Everything the client knows about the player: wallet, experience, machines, items, settings of play. The
// game server owns it. The client holds the server's last copy (the synced record) and the changes since (the
// deltas); readers answer the sum, ordinary changes go into the deltas, and `sync` sends them.
//
// `save` then `sync` after a change that matters. One exchange runs at a time; a call during it is dropped,
// not queued, so never rely on `sync` having sent anything. Pointers answered here are none when null and
// valid until the next exchange: use them, never keep them. Machines are named by index. Times are UTC
// seconds.
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/event.h"
#include "engine/scope.h"

class PlayerFiles;

class PlayerData : public std::enable_shared_from_this<PlayerData> {
public:
    static PlayerData& instance();  // created on first use; reads the player files
    static bool exists();           // asks without creating: for shutdown, resets and late callbacks
    // Sets the player's files aside (a guest's as the guest copies, a social player's under the player's
    // name) and forgets the object. The next start of the same player takes them up.
    static void Reset();
    // For the login scene's guest start: the guest's set-aside files come back, and are read again.
    static void restoreGuestProgress();
    ~PlayerData();

    // ---- Events
    static inline engine::Event<> gameDataDownloadCompleted;
    static inline engine::Event<double> signedInToFacebookWithFBConnectBonusChipsAward;
    static inline engine::Event<> didNotSignInToFacebook;
    static inline engine::Event<> completedSync;
    static inline engine::Event<> gotInboxItems;
    static inline engine::Event<int, int> FreeSpinTokensChanged;  // new, old

    // ---- Wallet
    double chips() const;
    void addChips(double deltaChips);
    void awardChips(double deltaChips);  // for chips that the server has already credited
    void addFreeChips(double chips, bool awardedOnServer);
    void addPurchasedChips(double chips);
    void deductBet(double chips, int slotMachineIndex, const std::string& note = "");
    void addPayout(double chips, bool awardedOnServer, int slotMachineIndex);
    void setChips(double chips);
    void saveBalances();
    double paidBalance() const { return paidBalance_; }
    double freeBalance() const { return freeBalance_; }
    int defaultAdaptiveBetIndexForBetAmounts(const std::vector<double>& betAmounts) const;
    // False: these goods are in the wallet already. A store delivers a purchase until it hears that it is
    // stored.
    bool bookPurchase(const std::string& transactionID);
    // A claim of a bonus keeps its number until it is closed, also through a restart.
    std::string claimNumber(const std::string& claim);
    void closeClaim(const std::string& claim);
    double coinsPurchased = 0;  // chips of the purchase being credited; the store page sets and clears it

    // ---- Experience, level, locks
    double XP() const;
    int level() const;
    bool addXP(double deltaXP, int slotMachineIndex);  // true: a higher level was reached
    bool isSlotMachineLocked(int index) const;
    bool isClassicSlotMachineLocked(int index) const;
    bool unlockPurchasedForSlotMachine(int index) const;
    void setUnlockPurchasedForSlotMachine(int index);
    int unlockedSlotMachineIndex = -1;  // opened by the last level-up; who shows it puts -1 back

    // ---- Free-spin tokens: one count for all machines, on this device only. Stored by the next `save`
    int freeSpinTokens() const;
    void deductFreeSpinToken();  // ask first that there is one
    void grantFreeSpinTokens(int freeSpinTokenAmount, const std::string& bonusKey);
    std::string bonusKeyForFreeSpinTokens() const;

    // ---- Counters
    std::uint64_t totalSpins() const;
    std::uint64_t spinsSinceBonusWheel() const;
    std::uint64_t spinsSinceChipPurchase() const;
    void incrementSpins();
    void clearSpinsSinceBonusWheel();
    void clearSpinsSinceChipPurchase();
    int bonusWheelSuperCounter() const;
    void incrementBonusWheelSuperCounter();
    void clearBonusWheelSuperCounter();
    int bonusWheelSuperSpins() const;
    void incrementBonusWheelSuperSpins();
    void decrementBonusWheelSuperSpins();
    void awardBonusWheelSuperSpin();
    int spinsSinceSessionStart() const { return spinsSinceSessionStart_; }
    void incrementSpinsSinceSessionStart() { ++spinsSinceSessionStart_; }
    void clearSpinsSinceSessionStart() { spinsSinceSessionStart_ = 0; }
    double totalPurchases() const;
    bool payer() const { return totalPurchases() > 0; }
    void addPurchase(double amount);
    double playTime() const;
    void addPlayTime(double seconds);
    bool likedApp() const;
    bool isNewUser() const;

    // ---- Clock, bonus wheel, ids, settings
    double currentTimeStamp() const;  // the clock of all bonuses, jackpots and live events
    void updateServerTimeDelta(double serverTimeStamp);
    double timeOfNextBonus();
    void setTimeOfNextBonus();  // the wheel was used: four hours from now
    const std::string& spinID() const { return spinID_; }
    void generateSpinID();
    void clearSpinID() { spinID_.clear(); }
    std::string mobileID() const;
    bool maxBetDisabled() const;
    void setMaxBetDisabled(bool disabled);
    void toogleMaxBet(bool enable);
    bool haveRemoteGameData() const { return haveRemoteGameData_; }
    bool haveRemotePlayerData() const { return haveRemotePlayerData_; }
    bool isHighRollerLobbyAllowed() const { return true; }

    // ---- What the classic game scene keeps for the return from elsewhere
    bool spinningSlotMachine = false;
    int savedPayLines = 0, savedBetIndex = 0;
    std::vector<std::vector<int>> savedReelSymbols;  // one list for each reel, top row first

    // ---- What a running spin owes, on this device only; SpinJournal writes and pays it
    const Json* owed() const;
    void setOwed(Json owed);  // null: nothing

    // ---- Bonus pool of a machine
    const Json* bonusPoolSymbolsForSlotMachine(int index) const;
    bool addBonusPoolSymbol(const std::string& bonusPoolSymbol, int index);  // false: already collected
    void addBonusPoolChips(double deltaBonusPoolChips, int index);
    double bonusPoolChipsForSlotMachine(int index) const;
    double bonusPoolEndTimeForSlotMachine(int index) const;  // now when there is no pool
    double IsbonusPoolTime(int index) const;                 // the same, 0 when there is none
    void clearBonusPoolForSlotMachine(int index);            // it was paid out
    void clearBonusPoolChipsForSlotMachine(int index) { clearBonusPoolForSlotMachine(index); }

    // ---- Further state of a machine
    int lifetimeSpinsForSlotMachine(int index) const;
    void incrementLifetimeSpinsForSlotMachine(int index);
    bool awardedBonusForSlotMachine(int index) const;
    void setAwardedBonusForSlotMachine(int index);
    int freeSpins(int index) const;
    int freeSpinsForGen2Machine(int index) const { return freeSpins(index); }
    void setFreeSpins(int freeSpins, int index);
    void addFreeSpins(int deltaFreeSpins, int index);
    double freeSpinWinningsForGen2Machine(int index) const;
    void setFreeSpinWinnings(double winnings, int index);
    int freeSpinsBetAmountIndexForGen2Machine(int index) const;
    void setFreeSpinsBetAmountIndex(int betAmountIndex, int index);
    int freeSpinsPayLines(int index) const;  // 0: all
    void setFreeSpinsPayLines(int payLines, int index);
    int freeSpinModeTypeForGen2Machine(int index) const;
    void setFreeSpinModeType(int freeSpinModeType, int index);
    std::string reelSetNameForGen2Machine(int index) const;
    void setReelSetName(const std::string& reelSetName, int index);
    std::string heldWildsForGen2Machine(int index) const;  // as SpinJournal writes them
    void setHeldWilds(const std::string& heldWilds, int index);
    int freeSpinMultiplierForGen2Machine(int index) const;
    void setFreeSpinMultiplier(int freeSpinMultiplier, int index);
    double progressiveJackpotStartTimeForGen2Machine(int index) const;  // now when never stored
    void setProgressiveJackpotStartTime(double utc, int index);
    double progressiveJackpotResetTimeForGen2Machine(int index) const;
    void setProgressiveJackpotResetTime(double utc, int index);
    int lastSlotMachinePlayed() const;  // -1: none
    void setLastSlotMachinePlayed(int index);
    int defaultBetIndexForSlotMachine(int index) const;
    void updateFavoriteMachinesSessionWithBet(double bet, int index);
    std::vector<int> favoriteMachines() const;

    // ---- Collections and the items that pay for them. Maps of items are objects: resource id to count.
    const Json& collections() const;
    static std::string collectionIDPrefixForSlotMachine(int index);
    int levelForSlotMachine(int index) const;  // 0 to 5
    void setLevel(int level, int index);
    bool readyToRedeemCollectionForSlotMachine(int index) const;
    Json resources() const;
    void addResources(const Json& resources);      // "Resource.CasinoChips" is chips
    void awardResources(const Json& resources);    // the server has already credited them
    void consumeResources(const Json& resources);  // never more than the player owns
    void addResourceIDs(const std::vector<std::string>& resourceIDs);
    void awardResourceIDs(const std::vector<std::string>& resourceIDs);
    const Json* collectionRequests() const;
    void setCollectionRequests(const Json& collectionRequests);

    // ---- How often dialogs may show
    bool canShowShareDialogForWinTypeName(const std::string& winTypeName) const;
    void incrementShareDialogShowsForWinTypeName(const std::string& winTypeName);
    void resetAllShareDialogShows() { currentShareDialogShows_.clear(); }
    bool canShowErrorDialogForType(const std::string& type) const;
    void incrementErrorDialogShowsForType(const std::string& type);
    void resetAllErrorDialogShows() { currentErrorDialogShows_.clear(); }
    bool canShowInterstitialForEventName(const std::string& eventName);
    void incrementInterstitialShowsForEventName(const std::string& eventName);
    int currentSessionShowCountForEventName(const std::string& eventName);
    int currentDailyShowCountForEventName(const std::string& eventName);
    int currentWeeklyShowCountForEventName(const std::string& eventName);
    void resetAllInterstitialSessionShows();

    // ---- Inbox
    void loadInboxItems();
    const Json& inboxItems() const { return inboxItems_; }  // a list, or null
    bool isInboxRequestLoading() const { return isInboxRequestLoading_; }
    void removeInboxItemWithRequestID(const std::string& requestID);

    // ---- Files and server
    // Both files and the stored settings; only what changed is written. False: the next call has to do it.
    bool save();
    void savePlayerDataToJSONFile() { save(); }
    void savePlayerDeltasToJSONFile() { save(); }
    void sync();
    bool isSyncing() const { return exchange_ != nullptr; }
    void handleSettingsChange();
    Json mobileData() const;
    Json playerDataToSync() const;
    void loadLocalPlayerDataAndRemoteGameData();                                     // the guest's start
    void loadRemotePlayerAndGameDataWithFBConnectBonus(bool requestFBConnectBonus);  // the social player's

    // ---- Social sign-in: from the signed-in user's record, empty for a guest
    bool isSignedOutOfFacebook() const;
    bool wasSignedInToFacebook() const;
    std::string facebookIdent() const;
    std::string remotePlayerToken() const;
    std::optional<std::string> playerFacebookIdent() const;
    std::string facebookPlayerFirstName() const;
    std::string facebookPlayerLastName() const;
    std::string facebookPlayerName() const;
    std::string facebookEmailAddress() const;
    std::string facebookAccessToken() const;
    std::string facebookExpirationDate() const;
    std::string facebookTokenForBusiness() const;
    std::string facebookPrevIdent() const;
    void clearFacebookData();

private:
    PlayerData();
    struct Exchange;  // a request under way, with the deltas it carries
    struct InterstitialShows {
        int session = 0, daily = 0, weekly = 0;
        double dailyStart = 0, weeklyStart = 0;
    };

    // Records. What the server must learn of or has awarded changes the synced record through
    // `changeSynced`, so that a reply written before the change cannot undo it.
    Json& changeSynced();
    Json& changeSyncedQuietly();  // for what only this device keeps
    Json& changeDeltas();
    const Json* machineRecord(int index) const;
    const Json* machineDeltas(int index) const;
    Json* changeMachineRecord(int index);
    Json* changeMachineDeltas(int index);
    double summed(const char* syncedKey, const char* deltaKey) const;
    std::uint64_t summedCount(const char* syncedKey, const char* deltaKey) const;
    void addCount(const char* deltaKey, std::int64_t amount);
    int levelFrom(int level) const;
    bool isLockedAtLevel(int index, int level) const;
    bool isClassicLockedAtLevel(int index, int level) const;

    // Files, and whose they are
    void readFiles();
    void useRecordsOf(const std::string& owner);
    void claimRecordsFor(const std::string& owner);
    void leaveFiles();
    void alignRecords();
    void useNewGameData();

    // Exchanges with the server
    std::function<void(const std::string&)> begin(Json deltas,
                                                  void (PlayerData::*handler)(Exchange&, const std::string&));
    static std::map<std::string, std::weak_ptr<Exchange>>& carrying();  // by player: the last with deltas
    static std::shared_ptr<Exchange> unansweredOf(const std::string& owner);
    void foldAndSave();
    void takeBack();
    static void finishForgotten(const Exchange& exchange, const std::string& response);
    void syncPlayerData();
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

    void gotInboxItemsFromServer(const std::string& response);
    InterstitialShows& currentInterstitialShowsForEventName(const std::string& eventName);
    void loadInterstitialShows();
    void storeInterstitialShows() const;

    engine::Scope scope_;
    std::unique_ptr<PlayerFiles> files_;
    bool mayWriteFiles_ = true, isForgotten_ = false;
    Json playerData_, playerDeltas_;
    bool playerDataChanged_ = false, playerDeltasChanged_ = false;  // since the files were written
    std::string owner_;                // whose records these are; empty: nobody's yet
    std::uint64_t syncedChanges_ = 0;  // counts what `changeSynced` changed
    std::shared_ptr<Exchange> exchange_;
    bool wantsFBConnectBonus_ = false;
    bool haveRemoteGameData_ = false, haveRemotePlayerData_ = false;
    double FBConnectBonusChipsAward_ = 0, serverTimeDelta_ = 0;
    std::string spinID_;
    double paidBalance_ = 0, freeBalance_ = 0;
    float paidBetRatio_ = 0;
    int spinsSinceSessionStart_ = 0;
    mutable int cachedLevel_ = 0, cachedLevelDocument_ = 0;  // of this game data document
    Json inboxItems_;
    bool isInboxRequestLoading_ = false;
    std::map<std::string, int> currentShareDialogShows_, currentErrorDialogShows_;
    std::map<std::string, InterstitialShows> currentInterstitialShows_;
};

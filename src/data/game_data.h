#pragma once
// The one holder of the game's configuration document, with a typed accessor for each thing it says, and the
// state of the feeds beside it (live events, jackpots, machine table, sale).
//
// Reading: a number may come as a number or as text. An accessor without a default throws DocumentError when
// its key is absent; one with a default throws only when a present value cannot be read. A pointer answered
// here is "none" when null and valid until the next document update: use it, never keep it.
//
// Machines are named by index. An index the document does not list reads as an empty row.
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "data/store_records.h"
#include "engine/event.h"
#include "engine/scope.h"

class StoreManager;

enum eBonusGameSetType { kBonusGameNA = 0, kBonusGameItems = 1, kBonusGamePoints = 2 };

enum JackpotLevel {
    NO_JACKPOT = 0,
    BRONZE_JACKPOT,
    SILVER_JACKPOT,
    GOLD_JACKPOT,
    MEGA_JACKPOT,
    PLATINUM_JACKPOT,
    SAPPHIRE_JACKPOT,
    RUBY_JACKPOT,
    DIAMOND_JACKPOT,
    SUPER_MEGA_JACKPOT,
    JACKPOT_LEVELS  // the count
};

class GameData : public std::enable_shared_from_this<GameData> {
public:
    static GameData& instance();  // created on first use from the stored document
    static bool exists();         // asks without creating
    static void Reset();          // forgotten; the next use builds a fresh one
    ~GameData();

    // ---- Events
    static inline engine::Event<int> downloadedIconForSlotMachine;
    static inline engine::Event<int> assetDownloadSucceededForSlotMachine;
    static inline engine::Event<int> assetDownloadFailedForSlotMachine;
    static inline engine::Event<float, int> assetDownloadProgress;  // percent, machine
    static inline engine::Event<> liveOpsDataUpdated;               // after every reply, failed or not
    static inline engine::Event<> progressiveJackpotDataUpdated;    // after a good reply
    static inline engine::Event<> progressiveJackpotDataFailed;  // after a failed one, so that nobody waits
    static inline engine::Event<std::string, std::string> gotFacebookPicture;  // ident, path

    // ---- Document
    // The server's enciphered document replaces the one in memory. `done` always runs, inside the call; a
    // document that cannot be read is logged and the old one stays. Nothing of it is written to disk.
    void updateGameData(const std::string& encipheredText, const std::function<void()>& done = {});
    void useDocument(Json document);  // the same for a plain document: tests and tools
    const Json& getGameData() const;
    const Json* getDictForKey(std::string_view key) const;
    int version() const;
    int documentNumber() const { return documentNumber_; }  // another one: everything may have changed
    bool debugFeaturesEnabled() const { return false; }     // outcome-forcing controls: never in a release

    // ---- Player levels and bets
    const Json* playerLevels() const;
    int minPlayerLevel() const;
    const Json* playerLevel(int level) const;
    double requiredXPForPlayerLevel(int level) const;
    int betCountForPlayerLevel(int level) const;
    std::vector<double> totalBetsForPlayerLevel(int atLevel, int payLines) const;
    float betForPlayerLevel(int level, int betIndex) const;
    float rewardForPlayerLevel(int atLevel) const;

    // ---- Economy
    float initialChips() const;
    float deltaXPMultiplier() const;
    double deltaXPCap() const;
    double walletToBetRatio() const;
    std::string levelerMode() const;
    int missedLevelUpRewardsGate() const;
    int maxLevelUpRewardLevel() const;
    float levelUpRewardMultiplier() const;
    int adFreeSpinTokensBetIndex() const;
    int dailyFreeSpinTokensBetIndex() const;
    float adFreeSpinTokensBetAmount() const;
    float dailyFreeSpinTokensBetAmount() const;
    float FBConnectBonusChips() const;

    // ---- Timers, limits and switches
    float syncInterval() const;                                 // seconds, never below 60
    float progressiveJackpotMaxIntervalBetweenUpdates() const;  // seconds
    float bonusWheelInterval() const;
    float serverInterstitialsEnabled() const;
    const Json* maxShareDialogShows() const;
    const Json* maxErrorDialogShows() const;
    const Json* interstitialScheduleTable() const;
    bool periodicBonusFrameworkEnabled() const;
    const Json* periodicBonusConfiguration() const;
    bool chooseHighestBetForMaxBet() const;
    bool restrictedMegaPJEligibility() const;
    bool showChooseABetOnMachineEntry() const;
    bool holidayLobbyEnabled() const;
    std::string highRollerLobbyBgImage() const;
    std::optional<std::string> abTestGetSideForTest(std::string_view test) const;
    std::string abid() const;

    // ---- Bonus wheel, bonus pool, collections
    int bonusWheelSuperInterval() const;
    float bonusWheelLikeMultiplier() const;
    int tutorialBonusWheelWedgeIndex() const;
    float bonusPoolDurationInSeconds() const;
    float bonusPoolBetMultiplier() const;
    const Json* scatterTable() const;
    float bogaProbabilityDenominator() const;
    std::string bonusPoolSymbolWithReelIndex(int reelIndex) const;
    std::string imageFileNameForResourceWithID(std::string_view resourceID) const;

    // ---- Store
    std::string superSpinSKU() const;
    std::string superSpinSKUData() const;
    const Json* superSpinSkuDataList() const;
    std::string upgradeItemSKU() const;
    const Json* upgradeItemSKUData() const;
    const Json* newMobileEconomySKUTable() const;
    const Json* newMobileEconomyBuyPageData() const;
    const Json* megaProgressiveJackpotDefs() const;
    SkuTable skuTable;  // product id to its numbers; rows are added, never replaced
    BuyPageData buyPageData;
    std::shared_ptr<StoreManager> storeManager;
    void LoadIAP();
    const BuyPageData& GetBuyPageData();  // refilled from the document; throws when it has none
    std::string currentBuyChipsImageFileName() const;
    std::string buyChipsImageFilePath() const { return currentBuyChipsImageFileName(); }
    const Sale* saleData() const;
    void modalNotifyChips();  // credits the purchase in PlayerData::coinsPurchased, and a bought unlock

    // ---- Machine table
    std::optional<std::string> slotMachineKeyFromIndex(int index) const;
    int slotMachineIndexFromKey(std::string_view key) const;
    const Json& slotMachineForKey(std::string_view key) const;
    const Json& slotMachineForIndex(int index) const;
    const std::vector<std::string>& slotMachineKeys() const;  // in the document's order
    int slotMachinePosition(int index) const;                 // in that list; -1: not there
    int slotMachineCount() const;
    std::vector<std::string> slotMachineKeysInGroup(int group) const;
    int slotMachineCountForGroup(int group) const;
    std::string nameForSlotMachine(int index) const;
    int sortOrderForSlotMachine(int index) const;
    int groupForSlotMachine(int index) const;
    std::string mechanicForSlotMachine(int index) const;
    std::optional<std::string> promoIconNameForSlotMachine(int index) const;
    bool showHighStakesSashForSlotMachine(int index) const;
    float defaultBetForSlotMachine(int index) const;
    int requiredPlayerLevelForSlotMachine(int index) const;
    int themeColorForSlotMachine(int index) const;
    bool noCollectionsForSlotMachine(int index) const;
    const Json* payLinesForSlotMachine(int index) const;
    const Json* requiredResourceChoicesForSlotMachine(int index) const;
    const Json* bonusGameItemsForSlotMachine(int index) const;
    const Json* bonusGamePointsForSlotMachine(int index) const;
    const Json* additionalBonusGameDataForSlotMachine(int index) const;
    eBonusGameSetType bonusGameSetTypeForSlotMachine(int index) const;
    const Json* bonusGameSetElemsForSlotMachine(int index, eBonusGameSetType type) const;
    const Json* gen2SlotMachineDataForSlotMachine(int index) const;
    bool isGen2SlotMachine(int index) const;
    std::optional<std::string> spinCodeForSlotMachine(int index) const;
    const Json* gen2InstancePropsForSlotMachine(int index) const;
    const Json* progressiveJackpotDefForSlotMachine(int index) const;
    std::optional<std::string> progressiveJackpotKeyForSlotMachine(int index) const;
    int progressiveJackpotLinesForSlotMachine(int index) const;
    float progressiveJackpotLineBetForSlotMachine(int index) const;
    const Json* getAllParsData() const;
    const Json* getParsDataForSlotMachine(int index) const;
    const Json* parsChoicesForSlotMachine(int index) const;
    const Json* parsDecisionTableForSlotMachine(int index) const;

    // Machine levels: level L of a machine is row L - 1.
    const Json* level(int rowIndex, int index) const;
    const Json* upgradesForSlotMachine(int index, int rowIndex) const;
    const Json* requiredResourcesForSlotMachine(int index, int atLevel) const;
    const Json* bonusResourcesForSlotMachine(int index, int atLevel) const;
    float levelUpBonusChipsForSlotMachine(int index, int atLevel) const;
    float jackpotMultiplierForSlotMachine(int index, int atLevel) const;
    int freeSpinsForSlotMachine(int index, int atLevel, int withScatterSymbols) const;
    float startingBonusPoolChipsForSlotMachine(int index, int level) const;

    // ---- Choices and searches
    const Json* selectFromWeightedChoices(const Json& choices, int totalWeight) const;
    struct TreasureBoxAward {
        double chips = 0;
        std::vector<std::string> resourceIDs;
    };
    TreasureBoxAward chooseTreasureBoxAwardForSlotMachine(int index) const;
    std::vector<double> bonusWheelWedgeAmountsForSuperSpin(bool forSuperSpin) const;
    int randomBonusWheelWedgeIndexForSuperSpin(bool forSuperSpin) const;
    std::vector<int> weightedBonusPoolMultipliers() const;
    std::vector<int> bonusPoolMultipliersContaining(int selectedMultiplier) const;  // empty: not among them
    static int closestIndexInBetAmounts(const std::vector<double>& betAmounts, double betAmount);
    JackpotLevel megaProgressiveJackpotLevelForBet(double bet) const;
    std::optional<std::string> megaProgressiveJackpotKeyForLevel(JackpotLevel level) const;
    int lifetimeSpinsUntilBonus() const;

    // ---- Feeds. One request of each at a time.
    void updateLiveOpsData();
    void updateProgressiveJackpotData();
    void updateGen2SlotMachinesData();
    void getSaleData();
    void setProgressiveJackpotData(const Json& snapshot);
    const Json* liveOpsEvents() const;  // list of event objects
    Json gen2SlotMachines() const;      // machine number to row; empty when none arrived
    double progressiveJackpotValueForKey(std::string_view key) const;
    double progressiveJackpotEstimatedRateForKey(
        std::string_view key) const;  // chips a second, never below 0
    double progressiveJackpotLastDecrementForKey(std::string_view key) const;
    Json progressiveJackpotLeaderboardForKey(std::string_view key) const;  // newest first
    const Json* newestProgressiveJackpotWinnerForKey(std::string_view key) const;
    Json megaProgressiveJackpotLeaderboard() const;
    const Json* newestMegaProgressiveJackpotWinner() const;
    static Json sortLeaderboard(Json winners);

    // ---- Packaged and unpacked art
    std::optional<std::string> assetPrefixForSlotMachine(int index) const;
    int latestAssetVersionForSlotMachine(int index) const;
    std::string assetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const;
    std::string pathForAssetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const;
    std::string pathForAssetWithFileName(std::string_view fileName) const;
    std::string bonusGameAssetPrefixForSlotMachine(int index) const;
    std::string pathForBonusGameAssetWithFileName(std::string_view fileName, std::string_view prefix) const;
    bool bonusGameAssetsExistForPrefix(const std::string& prefix) const;
    std::optional<std::string> availableBonusGameAssetPrefixForSlotMachine(int index) const;
    bool assetsExistForSlotMachine(int index) const;
    const Json* slotMachineAssetDataForIndex(int index) const;
    Json symbolFrameTableForSlotMachine(int index) const;
    void loadAssetDataForSlotMachine(int index);  // from the content system; arrives later
    float downloadProgressForSlotMachine(int index) const;
    void cancelDownloadingAssetsForSlotMachine(int) {}
    int latestVFXAssetVersion() const;
    int currentVFXAssetVersion() const;
    std::string pathForVFXAssetWithFileName(std::string_view name) const;
    bool VFXAssetsExist() const;
    void loadVFXAssetData();
    std::string iconNameForType(const std::string& type) const;
    std::string iconPathForName(std::string_view fileName) const;
    std::string iconPathForSlotMachine(int index) const;
    std::string connectIconPath() const { return iconPathForName(iconNameForType("connect")); }
    std::string comingSoonIconPath() const { return iconPathForName(iconNameForType("comingsoon")); }
    void requestPictureForIdent(const std::string& ident, const std::string& type = "",
                                const std::string& directURL = "");

private:
    GameData();
    struct Document;  // the configuration with everything derived from it; replaced as a whole
    struct Feeds;

    void init();
    void loadStoredDocument();
    void replaceDocument(Json document);
    void startWithDocument();
    void scheduleFeedRefreshes();
    static void loadAllBonusGameAssetData(Document& document);
    std::function<void(const std::string&)> replyTo(void (GameData::*handler)(const std::string&));
    void onLiveOpsDataResponse(const std::string& reply);
    void onProgressiveJackpotDataResponse(const std::string& reply);
    void onGen2SlotMachinesDataResponse(const std::string& reply);
    void onSaleDataResponse(const std::string& reply);
    const Json& rowOf(int index) const;
    const Json& constants() const;
    const Json* parsEntry(int index, std::string_view key) const;
    const Json* jackpotEntry(std::string_view section, std::string_view key) const;

    engine::Scope scope_;
    int documentNumber_ = 0;
    std::unique_ptr<Document> document_;
    std::unique_ptr<Feeds> feeds_;
};

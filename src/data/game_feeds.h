#pragma once
// What changes faster than the document: live events, jackpots, the machine table, the sale. One request of
// each at a time. Part of GameData.
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "data/game_configuration.h"
#include "engine/event.h"

enum JackpotLevel : int {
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

class GameFeeds : public virtual GameConfiguration {
public:
    static GameFeeds& instance();

    static inline engine::Event<> liveOpsDataUpdated;             // after every reply, failed or not
    static inline engine::Event<> progressiveJackpotDataUpdated;  // after a good reply
    static inline engine::Event<> progressiveJackpotDataFailed;   // after a failed one, so that nobody waits

    void updateLiveOpsData();
    void updateProgressiveJackpotData();
    void updateGen2SlotMachinesData();
    void getSaleData();
    const Json* liveOpsEvents() const;  // list of event objects
    Json gen2SlotMachines() const;      // machine number to row; empty when none arrived

    // ---- Jackpots. Each tier of bets has one.
    const Json* megaProgressiveJackpotDefs() const;
    JackpotLevel megaProgressiveJackpotLevelForBet(double bet) const;
    std::optional<std::string> megaProgressiveJackpotKeyForLevel(JackpotLevel level) const;
    void setProgressiveJackpotData(const Json& snapshot);
    double progressiveJackpotValueForKey(std::string_view key) const;
    double progressiveJackpotEstimatedRateForKey(
        std::string_view key) const;  // chips a second, never below 0
    double progressiveJackpotLastDecrementForKey(std::string_view key) const;
    Json progressiveJackpotLeaderboardForKey(std::string_view key) const;  // newest first
    const Json* newestProgressiveJackpotWinnerForKey(std::string_view key) const;
    Json megaProgressiveJackpotLeaderboard() const;
    const Json* newestMegaProgressiveJackpotWinner() const;
    static Json sortLeaderboard(Json winners);

private:
    std::function<void(const std::string&)> replyTo(void (GameFeeds::*handler)(const std::string&));
    void onLiveOpsDataResponse(const std::string& reply);
    void onProgressiveJackpotDataResponse(const std::string& reply);
    void onGen2SlotMachinesDataResponse(const std::string& reply);
    void onSaleDataResponse(const std::string& reply);
    const Json* jackpotEntry(std::string_view section, std::string_view key) const;

    bool updatingLiveOpsData_ = false, updatingGen2MachinesData_ = false,
         updatingProgressiveJackpotData_ = false;
    bool hasNewerJackpots_ = false;  // than those that were asked for: the answer to a bet came first
    Json currProgressiveJackpotData_, prevProgressiveJackpotData_;  // null: none yet
    std::map<std::string, Json, std::less<>> newestProgressiveJackpotWinners_;
};

#pragma once
// Rewards of chips or free-spin tokens that become available after a time, after a number of spins, or in
// proportion to the time away. Rules come from the game data; the state stays on this device.
#include <functional>
#include <string>

#include "base/json.h"
#include "engine/event.h"
#include "engine/routine.h"

class PeriodicBonusManager {
public:
    static PeriodicBonusManager& instance();
    static bool exists();
    static void reset();  // for tests, as after a restart

    static constexpr const char* KVT_Bonus_FreeSpinTokens_Key = "Bonus_FS_Tokens";
    static constexpr const char* KVT_Daily_Bonus_Key = "Daily_Bonus_Chips";
    static constexpr const char* KVT_Weekly_Bonus_Key = "Weekly_Bonus_Chips";
    static constexpr const char* KVT_Incentivized_Ad_Chips_Key = "Incentivized_Ad_Chips";
    static constexpr const char* KVT_Incentivized_Ad_FreeSpinTokens_Key = "Incentivized_Ad_FS_Tokens";

    static inline engine::Event<> chipsWalletUpdated;  // after a chips bonus was collected

    void refreshPeriodicBonusConfiguration(const Json* configuration);
    void registerPeriodicBonus(const std::string& bonusKey, Json rule);
    Json retrievePeriodicBonusData(const std::string& bonusKey) const;  // null when unknown
    void savePeriodicBonusData(const Json& data, const std::string& bonusKey);

    void incrementSpinCountForForegroundBonuses();  // after each spin
    bool isPeriodicBonusAvailable(const std::string& bonusKey) const;
    void setPredeterminedAwardAmount(float amount, const std::string& bonusKey);
    std::string getCurrencyTypeForBonus(const std::string& bonusKey) const;
    std::string getBonusTitle(const std::string& bonusKey) const;
    std::string getBonusSubTitle(const std::string& bonusKey) const;
    double getAmountForBonus(const std::string& bonusKey) const;
    std::string getFormattedAmountForBonus(const std::string& bonusKey) const;  // "?" when nothing is due
    double getTimeRemainingForBonus(const std::string& bonusKey) const;         // seconds; negative: overdue
    double getDateForNextBonus(const std::string& bonusKey) const;              // UTC seconds
    bool collectBonus(const std::string& bonusKey);                             // false: not available

    void handleAppResume() { startTimer(); }
    void handleAppDismiss() { endTimer(); }
    void startTimer();
    void endTimer();

private:
    PeriodicBonusManager();
    engine::Routine updatePlayTimeStamp();
    void heartbeat();
    void resetCollectionTimeForForegroundBonuses();
    void setRewardAmountsForBackgroundBonuses(double sessionLength);
    void changeAll(std::string_view timingRule, const std::function<void(Json& bonus)>& change);

    engine::RoutineHandle timer_;
};

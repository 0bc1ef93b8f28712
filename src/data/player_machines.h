#pragma once
// What the player has on each machine: bonus pool, series of free spins, bets. Part of PlayerData.
#include <string>
#include <vector>

#include "data/player_state.h"

class PlayerMachines : public virtual PlayerState {
public:
    static PlayerMachines& instance();

    // ---- Bonus pool
    const Json* bonusPoolSymbolsForSlotMachine(int index) const;
    bool addBonusPoolSymbol(const std::string& bonusPoolSymbol, int index);  // false: already collected
    void addBonusPoolChips(double deltaBonusPoolChips, int index);
    double bonusPoolChipsForSlotMachine(int index) const;
    double bonusPoolEndTimeForSlotMachine(int index);  // now when there is no pool
    double IsbonusPoolTime(int index);                 // the same, 0 when there is none
    void clearBonusPoolForSlotMachine(int index);      // it was paid out
    void clearBonusPoolChipsForSlotMachine(int index) { clearBonusPoolForSlotMachine(index); }

    // ---- Further state of a machine
    int lifetimeSpinsForSlotMachine(int index) const;
    void incrementLifetimeSpinsForSlotMachine(int index);
    bool awardedBonusForSlotMachine(int index) const;
    void setAwardedBonusForSlotMachine(int index);
    int lastSlotMachinePlayed() const;  // -1: none
    void setLastSlotMachinePlayed(int index);
    int defaultBetIndexForSlotMachine(int index) const;
    void updateFavoriteMachinesSessionWithBet(double bet, int index);
    std::vector<int> favoriteMachines() const;
    double progressiveJackpotStartTimeForGen2Machine(int index) const;  // now when never stored
    void setProgressiveJackpotStartTime(double utc, int index);
    double progressiveJackpotResetTimeForGen2Machine(int index) const;
    void setProgressiveJackpotResetTime(double utc, int index);

    // ---- Free spins that a machine still owes to this player, on this device only. FreeSpinSeries reads and
    // writes them as a whole. Like all here they are stored by the next `save`.
    const Json& freeSpinSeries(int index) const;
    void setFreeSpinSeries(const Json& series, int index);
    // Those that an earlier version kept for the device go to whoever plays. False: there are none.
    bool takeFreeSpinsOfDevice();
    int freeSpins(int index) const;
    int freeSpinsForGen2Machine(int index) const { return freeSpins(index); }
    void setFreeSpins(int freeSpins, int index);
    void addFreeSpins(int deltaFreeSpins, int index);
    double freeSpinWinningsForGen2Machine(int index) const;
    void setFreeSpinWinnings(double winnings, int index);
    int freeSpinsBetAmountIndexForGen2Machine(int index) const;
    void setFreeSpinsBetAmountIndex(int betAmountIndex, int index);
    int freeSpinModeTypeForGen2Machine(int index) const;
    void setFreeSpinModeType(int freeSpinModeType, int index);
    std::string reelSetNameForGen2Machine(int index) const;
    void setReelSetName(const std::string& reelSetName, int index);
    int freeSpinMultiplierForGen2Machine(int index) const;
    void setFreeSpinMultiplier(int freeSpinMultiplier, int index);

    // ---- What a running spin owes, on this device only; SpinJournal writes and pays it
    const Json* owed() const;
    void setOwed(Json owed);  // null: nothing

    // ---- What the classic game scene keeps for the return from elsewhere
    bool spinningSlotMachine = false;
    int savedPayLines = 0, savedBetIndex = 0;
    std::vector<std::vector<int>> savedReelSymbols;  // one list for each reel, top row first

private:
    void changeSeries(const char* key, const Json& value, int index);
};

#pragma once
// Experience, level, and which machines are open. Part of PlayerData.
#include <string>
#include <vector>

#include "data/player_state.h"

class PlayerProgress : public virtual PlayerState {
public:
    static PlayerProgress& instance();

    double XP() const;
    int level() const;
    bool addXP(double deltaXP, int slotMachineIndex);  // true: a higher level was reached
    bool isSlotMachineLocked(int index) const;
    bool isClassicSlotMachineLocked(int index) const;
    bool unlockPurchasedForSlotMachine(int index) const;
    void setUnlockPurchasedForSlotMachine(int index);
    // Machines that a purchase opens, from the question to its credit: that may come in a later run, when the
    // sale is not known yet or is over.
    std::vector<int> machinesSoldWith(const std::string& productId) const;
    void setMachinesSoldWith(const std::string& productId, const std::vector<int>& machines);
    int unlockedSlotMachineIndex = -1;  // opened by the last level-up; who shows it puts -1 back
    bool isHighRollerLobbyAllowed() const { return true; }

protected:
    void forgetLevel() { cachedLevel_ = 0; }  // the record has changed as a whole

private:
    int levelFrom(int level) const;
    bool isLockedAtLevel(int index, int level) const;
    bool isClassicLockedAtLevel(int index, int level) const;

    mutable int cachedLevel_ = 0, cachedLevelDocument_ = 0;  // of this game data document
};

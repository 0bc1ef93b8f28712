#pragma once
// What is counted: spins, the way to a super spin, purchases, time. Part of PlayerData.
#include <cstdint>

#include "data/player_state.h"

class PlayerCounters : public virtual PlayerState {
public:
    static PlayerCounters& instance();

    std::uint64_t totalSpins() const;  // on classic machines; the others don't count here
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
    // Counted, but nothing asks for it yet: on classic machines only bets that the player starts.
    int spinsSinceSessionStart() const { return spinsSinceSessionStart_; }
    void incrementSpinsSinceSessionStart() { ++spinsSinceSessionStart_; }
    void clearSpinsSinceSessionStart() { spinsSinceSessionStart_ = 0; }
    double totalPurchases() const;
    bool payer() const { return totalPurchases() > 0; }
    void addPurchase(double amount);
    void countPurchase(double dollars);  // of a chip pack, in the write that credits it
    double playTime() const;
    void addPlayTime(double seconds);
    bool likedApp() const;
    bool isNewUser() const;

private:
    std::uint64_t spinsCounted(const char* name) const;

    int spinsSinceSessionStart_ = 0;
};

#pragma once
// The clock of all bonuses, jackpots and live events, and the time of the next bonus wheel. Part of
// PlayerData.

#include "data/player_state.h"

class PlayerClock : public virtual PlayerState {
public:
    static PlayerClock& instance();

    double currentTimeStamp() const;  // the clock of all bonuses, jackpots and live events
    void updateServerTimeDelta(double serverTimeStamp);
    double timeOfNextBonus();
    bool isBonusDue();
    void setTimeOfNextBonus();  // the wheel was used: four hours from now

private:
    double serverTimeDelta_ = 0;
};

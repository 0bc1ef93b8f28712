#pragma once
// A classic machine's bonus pool: chips that wait for the player while the bonus symbols of all five reels
// are collected within a few hours. The player's record keeps it; this is what it holds at one moment.
#include <array>

#include "machines/spin/classic.h"

struct BonusPool {
    std::array<bool, classicReels> collected{};
    double chips = 0;
    double endUtc = 0;

    static BonusPool of(int slotMachineIndex);
    int count() const;
    bool isFull() const { return count() == classicReels; }
    double secondsLeft() const;  // by the clock of all bonuses
    bool isOpen() const { return count() > 0 && secondsLeft() > 0; }

    // Forgets a pool whose time is over, so that its symbols land again and never count for a later one.
    static void clearExpired(int slotMachineIndex);
};

// What a bonus symbol did to the pool, settled with the charge of its spin.
struct BonusPoolStep {
    int reel = 0;
    BonusPool pool;      // with the new symbol; a full one as it was before it was paid
    int multiplier = 0;  // of a full one
    double won = 0;

    bool opens() const { return pool.count() == 1; }
    bool wins() const { return multiplier > 0; }
};

// Draws what a full pool pays and clears it; the caller owes the player `won` in the same write.
void winBonusPool(BonusPoolStep& step, int slotMachineIndex);

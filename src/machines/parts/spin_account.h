#pragma once
// The money of a machine's spins: what pays for the next one, its charge, what it owes until it is credited,
// and the free spins that the machine owes. No chips take another way. Knows no screen; what it owes outlives
// the game, see SpinJournal.
#include <functional>

#include "machines/parts/spin_ticket.h"

class SpinAccount {
public:
    bool takesTokens = true;

    void open(int slotMachineIndex);  // with the series that an earlier visit left

    const FreeSpinSeries& series() const { return series_; }
    bool owesSpins() const { return series_.remaining > 0; }
    bool holdsTokens() const;
    bool canPay(double totalBet) const;
    SpinPaidBy nextPayment() const;
    SpinCharge nextCharge(int betIndex, double totalBet) const;
    // Of a series that awaits it, once: the kind of its free spins, or chips in their place.
    void chooseFreeSpins(ReelSet kind, int count);
    void chooseChips(double chips);

    // The charge and what the spin will bring are one write; `book` adds what else the spin changes at its
    // start, and may still add to what it brings.
    void charge(SpinCharge& spin, const std::function<void()>& book);
    // Once each, in either order. Items and series come with the last of them. False: it was paid before.
    bool credit(SpinCharge& spin);
    bool creditPrize(SpinCharge& spin);
    void creditAtOnce(double chips);  // of no spin: what an earlier visit left unpaid

private:
    void gainExperience(SpinCharge& spin) const;
    void owe(const SpinCharge& spin) const;
    void pay(const SpinCharge& spin, double chips);

    int slotMachineIndex_ = -1;
    FreeSpinSeries series_;
};

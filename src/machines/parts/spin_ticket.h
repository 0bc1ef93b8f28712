#pragma once
// One spin, from its charge to the end of what it shows: how it was paid, everything it will ever give, and
// what the machine owes after it. All of it is drawn at the start; nothing later can change it.
#include <memory>
#include <optional>

#include "data/spin_journal.h"
#include "machines/spin/sheet.h"

enum class SpinPaidBy { Bet, Token, FreeSpin, Respin };

// What the tickets of all machines hold.
struct SpinCharge {
    SpinPaidBy paidBy = SpinPaidBy::Bet;
    int betIndex = 0;
    double totalBet = 0;
    double payout = 0;  // chips
    bool levelledUp = false;
    FreeSpinSeries before, after;
    bool isCredited = false;

    bool isFree() const { return paidBy == SpinPaidBy::FreeSpin; }
};

struct SpinTicket : SpinCharge {
    std::shared_ptr<const SpinSheet> sheet;
    SpinResult result;
    // The prize behind the pick that this spin opens, whichever button the player takes.
    std::optional<PickPrize> pick;
    double pickChips = 0;

    int freeSpinsAwarded() const { return result.freeSpins + (pick ? pick->freeSpins : 0); }
    double seriesWinnings() const { return before.winnings + payout; }  // of a free spin's series
};

#pragma once
// One spin, from its charge to the end of what it shows: how it was paid, everything it will ever give, and
// what the machine owes after it. All of it is drawn at the start; nothing later can change it.
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "data/spin_journal.h"
#include "machines/spin/sheet.h"

enum class SpinPaidBy { Bet, Token, FreeSpin, Respin };

// What the tickets of all machines hold.
struct SpinCharge {
    SpinPaidBy paidBy = SpinPaidBy::Bet;
    int betIndex = 0;
    double totalBet = 0, experience = 0;
    double payout = 0;                 // chips that its reels pay
    double prize = 0;                  // chips that a pick or a full pool pays, at a moment of its own
    std::map<std::string, int> items;  // that the player finds, and how many of each
    FreeSpinSeries before, after;
    bool levelledUp = false;
    bool isCredited = false, owesPrize = false;

    bool isFree() const { return paidBy == SpinPaidBy::FreeSpin; }
    bool isOwed() const { return isFree() || paidBy == SpinPaidBy::Respin; }
    // Of a free spin's series: before it, and with it.
    double wonBefore() const { return isFree() ? before.winnings : 0; }
    double seriesWinnings() const { return before.winnings + payout; }
    // The series behind this spin when it awards so many more; an empty one when none are left.
    FreeSpinSeries seriesWith(int awarded) const;
};

// Of a machine of the registry.
struct SpinTicket : SpinCharge {
    std::shared_ptr<const SpinSheet> sheet;
    SpinResult result;
    // What lies behind the pick that this spin opens, whichever button the player takes.
    std::optional<PickPrize> pick;

    int freeSpinsAwarded() const {
        if (result.choosesFreeSpins) return chosenSpins(ReelSet::Hades);
        return result.freeSpins + (pick ? pick->freeSpins : 0);
    }
    int chosenSpins(ReelSet kind) const { return chosenFreeSpins(std::get<DozivizSheet>(sheet->game), kind); }
};

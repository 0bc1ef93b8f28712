#pragma once
// One spin of a classic machine, drawn whole when it is charged: lines, treasure, free spins, and what its
// bonus symbol does to the machine's pool.
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "machines/parts/bonus_pool.h"
#include "machines/parts/spin_ticket.h"
#include "machines/spin/classic.h"

struct ClassicBet {
    int payLines = 1, index = 0;
    double perLine = 0;
    double total() const { return perLine * payLines; }
};

struct Treasure {
    double chips = 0;
    std::vector<std::string> items;    // of the machine's collection
    std::map<std::string, int> owned;  // of each of them, together with these
};

struct ClassicTicket : SpinCharge {  // the payout holds the treasures' chips, the prize is the pool
    ClassicBet bet;
    ClassicResult result;
    std::vector<Treasure> treasures;  // a tumbling machine may show one in every window
    std::optional<BonusPoolStep> bonus;

    bool hasTreasure() const { return !result.treasure.empty(); }
    bool hasBonus() const { return !result.bonus.empty(); }
};

#pragma once
// Egypt, VovarizezuVavad and DezeVivor: one line engine, whose wilds also win by a pay of their own, and
// whose listed counts of "BONUS" cells give cash and free spins.
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"

struct Play;
class SheetReader;

struct EgyptRules {
    bool wildDoubles = true;      // a run with a wild in it pays double
    bool wildsBeyondRun = false;  // a wild behind the run's end wins by its own pay too
    bool expandsInFree = false;   // free spins: a wild fills the centre reel, and reel 2 is copied behind it
};

struct EgyptSheet : LineSheet {
    static constexpr int freeSpins = 15;
    Strips normal, free;
    EgyptRules rules;
};

EgyptSheet readEgypt(const SheetReader& from);
void play(const EgyptSheet& sheet, Play& spin);

// `wild` wins with a count of how many lead the line: 0 for one that stands further on.
LineWin matchWithWildPay(const PayTable& pays, Hand hand, SymbolId wild, SymbolId scatter,
                         const EgyptRules& rules);

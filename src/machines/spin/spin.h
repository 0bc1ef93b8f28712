#pragma once
// One spin of a live machine: a pure function of the sheet, what the last spins left, and chance.
#include "machines/spin/sheet.h"

// What earlier spins of the machine decide about this one.
struct SpinState {
    bool free = false;                 // a free spin or a respin; the last one of a series included
    ReelSet reelSet = ReelSet::Bonus;  // ZuraRuza: drawn by `chooseNextReels` before each paid spin
    int freeSpinMultiplier = 1;        // ZuraRuza: below 2 it changes nothing
    CellSet wilds;                     // of the last result; ignored in a paid spin
    double betBases = 1;               // Geisha: total bet over the machine's bet base
    bool longerWinsTie = true;         // Rezez: which of two runs that pay the same is shown
};

SpinResult spin(const SpinSheet& sheet, const SpinState& state, Random& random,
                const ForcedSpin* forced = nullptr);

// The same into an earlier result, whose memory serves again; for runs of many spins.
void spinInto(SpinResult& result, const SpinSheet& sheet, const SpinState& state, Random& random,
              const ForcedSpin* forced = nullptr);

// ZuraRuza: the strips of the next paid spin. Series keep theirs. Any other family: `Bonus`.
ReelSet chooseNextReels(const SpinSheet& sheet, Random& random);

// ZuraRuza: opens one of the items on offer.
const PickPrize& drawPickPrize(const SpinSheet& sheet, const std::vector<std::string>& items, Random& random);

// What each win of a series counts, where that is the same all the time; `picked` with the series.
int freeSpinMultiplier(const SpinSheet& sheet, int picked);

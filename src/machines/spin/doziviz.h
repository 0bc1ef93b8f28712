#pragma once
// Doziviz: three scatters let the player choose between two kinds of free spins. Hades draws a multiplier for
// each spin; with Zeus a wild fills its whole reel.
#include "base/json.h"
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"

struct DozivizSheet : LineSheet {
    Strips hades, zeus;                 // paid spins play the first
    int chosenHades;                    // free spins that this choice gives
    int freeSpinsHades, freeSpinsZeus;  // for three scatters in a free spin
    std::vector<int> multipliers;       // at least one, none below 1
};

// The free spins that the choice itself gives.
int chosenFreeSpins(const DozivizSheet& sheet, ReelSet choice);

class SheetReader;
DozivizSheet readDoziviz(const SheetReader& from);

struct Play;
void play(const DozivizSheet& sheet, Play& spin);

struct SpinState;
struct ForcedSpin;
void readForcedLine(const DozivizSheet& sheet, const Json& line, SpinState& state, ForcedSpin& forced);

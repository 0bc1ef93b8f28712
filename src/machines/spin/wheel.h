#pragma once
// Wheel: three weighted reels of bars and cherries, a bonus wheel, and a jackpot that grows with time.
#include "base/json.h"
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"

struct TimedJackpot {
    double base = 0, chipsPerHour = 0;
    int shortestResetSeconds = 0, longestResetSeconds = 0;  // it starts anew after a time between these

    double valueAfter(double seconds) const;
};

struct WheelSheet : LineSheet {
    Strips reels;
    std::vector<std::vector<int>> stopWeights;  // for each reel, a weight for each position
    std::vector<int> wedgeWeights;
    std::vector<double> awards;  // of the wedges; paid once for every line
    TimedJackpot jackpot;
};

// Those that win the jackpot. They pay nothing else, so they are not among a spin's win lines.
std::vector<CellSet> jackpotLines(const WheelSheet& sheet, const Window& window);

class SheetReader;
WheelSheet readWheel(const SheetReader& from);

struct Play;
void play(const WheelSheet& sheet, Play& spin);

struct SpinState;
struct ForcedSpin;
void readForcedLine(const WheelSheet& sheet, const Json& line, SpinState& state, ForcedSpin& forced);

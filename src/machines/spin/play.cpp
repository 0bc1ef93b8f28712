#include "machines/spin/play.h"

void Play::drawStops(const Strips& strips, StopRange range) {
    for (std::size_t reel = 0; reel < strips.size(); ++reel)
        result.stops[reel] =
            stopOf(reel, [&] { return drawStop(random, static_cast<int>(strips[reel].size()), range); });
}

void Play::cut(const Strips& strips, StopRange range) {
    drawStops(strips, range);
    cutWindow(strips, result.stops, windowSize(family).rows, result.window);
}

void Play::findScatters() { result.scatters = findCells(result.window, scatterSymbol(family)); }

void Play::awardFreeSpins(int freeSpins) {
    findScatters();
    result.scattersCount = result.scatters.count() >= 3;
    if (result.scattersCount) result.freeSpins = freeSpins;
}

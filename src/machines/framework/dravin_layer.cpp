#include "machines/framework/dravin_layer.h"

#include <algorithm>

void DravinGameLayer::setUp() {
    BaseGameLayer::setUp();
    tumbling_ = add<TumblingReels>(screen.reels->node());
    tumbling_->columnsOf = [this](const Window& window) { return columnsOf(window); };
    tumbling_->showWindow = [this](std::size_t window) { return showWindow(window); };
    tumbling_->build("burst_sparkle");
}

Routine DravinGameLayer::turnReels() {
    prepareShow(tumbling_->columnsOfAll(spin().result.steps));
    co_await tumbling_->tumble(spin().result.steps);
}

// Of this spin; in free spins with all that the series has won before.
double DravinGameLayer::winUpTo(std::size_t window) const {
    const std::vector<CascadeStep>& steps = spin().result.steps;
    double units = 0;
    for (std::size_t i = 0; i <= window; ++i) units += steps[i].payout;
    return spin().before.winnings + units * data().lineBetForIndex(spin().betIndex);
}

// Line after line, or all together when there is no time for that; a tap ends the show of this window.
Routine DravinGameLayer::showWindow(std::size_t window) {
    constexpr double leastForLine = .35;
    const SpinResult& result = spin().result;
    std::vector<CellSet> lines;
    for (const WinLine& win : result.winLinesOf(window)) lines.push_back(win.cells);
    lines = withoutRepeats(lines);
    const double seconds = secondsForWindow(result.steps.size() - 1);
    if (seconds < leastForLine * static_cast<double>(lines.size())) lines = {result.steps[window].removed};
    const double forEach = seconds / static_cast<double>(lines.size());
    callWindow(window);
    showWin(winUpTo(window));
    beginShow();
    for (const CellSet& line : lines) {
        if (show.isCut()) break;
        screen.reels->light(line);
        playSymbols(result.steps[window].window, line);
        co_await show.part(std::min(spinStyle().highlightSeconds, forEach));
    }
    endShow();
}

// The windows have shown their lines already.
std::vector<CellSet> DravinGameLayer::highlightSteps() const {
    if (spin().freeSpinsAwarded() > 0) return {spin().result.scatters};
    return {};
}

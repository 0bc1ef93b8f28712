#include "machines/framework/dravin_layer.h"

void DravinGameLayer::setUp() {
    BaseGameLayer::setUp();
    tumbling_ = add<TumblingReels>(screen.reels->node());
    tumbling_->columnsOf = [this](const Window& window) { return columnsOf(window); };
    tumbling_->showWindow = [this](std::size_t window) { return showWindow(window); };
    tumbling_->build("burst_sparkle");
}

Routine DravinGameLayer::turnReels() { co_await tumbling_->tumble(spin().result.steps); }

// What this window pays by itself; in free spins with all that the series has won before.
double DravinGameLayer::winUpTo(std::size_t window) const {
    const std::vector<CascadeStep>& steps = spin().result.steps;
    double units = steps[window].payout;
    for (std::size_t i = 0; i < window && spin().isFree(); ++i) units += steps[i].payout;
    return spin().before.winnings + units * data().lineBetForIndex(spin().betIndex);
}

// Line after line; a tap ends the show of this window.
Routine DravinGameLayer::showWindow(std::size_t window) {
    const SpinResult& result = spin().result;
    std::vector<CellSet> lines;
    for (const WinLine& win : result.winLinesOf(window)) lines.push_back(win.cells);
    callWindow(window);
    showWin(winUpTo(window));
    beginShow();
    for (const CellSet& line : withoutRepeats(lines)) {
        if (show.isCut()) break;
        screen.reels->light(line);
        playSymbols(result.steps[window].window, line);
        co_await show.part(secondsForEach(result.winLines.size()));
    }
    endShow();
}

// The windows have shown their lines already.
std::vector<CellSet> DravinGameLayer::highlightSteps() const {
    if (spin().freeSpinsAwarded() > 0) return {spin().result.scatters};
    return {};
}

#include "machines/framework/dravin_layer.h"

#include "core/sound_controller.h"

void DravinGameLayer::setUp() {
    BaseGameLayer::setUp();
    tumbling_ = add<TumblingReels>(screen.reels->node());
    tumbling_->columnsOf = [this](const Window& window) { return columnsOf(window); };
    tumbling_->showWindow = [this](std::size_t window) { return showWindow(window); };
    tumbling_->build("burst_sparkle");
}

Routine DravinGameLayer::turnReels() { co_await tumbling_->tumble(spin().result.steps); }

// Line after line; the field of the last win shows what this window pays by itself.
Routine DravinGameLayer::showWindow(std::size_t window) {
    const SpinResult& result = spin().result;
    std::vector<CellSet> lines;
    for (const WinLine& win : result.winLinesOf(window)) lines.push_back(win.cells);
    playSoundEffect(std::string("Sounds/tumble_win_") + "abcde"[std::min<std::size_t>(window, 4)]);
    showWin(result.steps[window].payout * data().lineBetForIndex(spin().betIndex));
    for (const CellSet& line : withoutRepeats(lines)) {
        screen.reels->light(line);
        co_await wait(data().spinStyle().highlightSeconds);
    }
}

// The windows have shown their lines already.
std::vector<CellSet> DravinGameLayer::highlightSteps() const {
    if (spin().freeSpinsAwarded() > 0) return {spin().result.scatters};
    return {};
}

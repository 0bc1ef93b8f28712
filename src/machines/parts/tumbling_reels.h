#pragma once
// The reels of a window tumble: symbols fall in, winners burst, what stood over them comes down and others
// follow, until a window pays nothing. Stands beside the ReelWindow on its node. Nothing hurries what falls;
// the machine may let a tap end the show of a window.
#include <functional>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "machines/parts/reel_tumble.h"
#include "machines/parts/reel_window.h"

class TumblingReels : public Component {
public:
    // Supplied by the machine: a window as its reels show it, and the show of one that pays.
    std::function<std::vector<std::vector<int>>(const Window&)> columnsOf;
    std::function<Routine(std::size_t window)> showWindow;

    void build(std::string burstEffect);  // once; the reels stand already
    Routine tumble(std::vector<CascadeStep> windows);
    std::vector<std::vector<int>> columnsOfAll(const std::vector<CascadeStep>& windows) const;

private:
    void replaceAll(const Window& window);
    void burst(const CellSet& cells);
    void fillGaps(const CellSet& gaps, const Window& window);
    Routine untilTheyLie();
    void soundLanding();

    Weak<ReelWindow> window_;
    std::vector<Weak<ReelTumble>> reels_;
    std::string burstEffect_;
    Weak<Node> bursts_;
    double lastLanding_ = 0;  // that was heard
};

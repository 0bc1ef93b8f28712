#pragma once
// A classic machine whose winning symbols burst: what stood over them comes down, others follow, and each
// further window pays one time more. The spin is drawn whole when it is charged, and credited when its last
// window rests.
#include "machines/classic/star_machine.h"
#include "machines/classic/tumble_bar.h"
#include "machines/parts/tumbling_reels.h"

class TumbleMachineScript : public StarMachineScript {
public:
    Weak<TumbleBar> multipliers;

    static constexpr double windowSeconds = 1.1;  // that each paying window is shown

    void onDebugButtonClicked() override;
    bool reportsBets() const override { return true; }

private:
    void setUp() override;
    Routine turnReels() override;
    Routine showTreasure() override { co_return; }
    Routine showWins() override;

    Routine showWindow(std::size_t window);

    Weak<TumblingReels> tumbling_;
    double shownWin_ = 0;  // of the windows so far, and of the series before
    std::size_t chestsOpened_ = 0;
};

void registerTumbleMachine();  // "TumbleMachine"

#pragma once
// A classic machine whose winning symbols burst: what stood over them comes down, others follow, and each
// further window pays one time more. The spin is drawn whole when it is charged, and credited when its last
// window rests.
#include <array>

#include "machines/classic/tumble_bar.h"
#include "machines/drivers/classic_machine.h"
#include "machines/parts/reel_tumble.h"

class TumbleMachineScript : public ClassicMachineScript {
public:
    Weak<TumbleBar> multipliers;

    static constexpr double windowSeconds = 1.1;  // that each paying window is shown

    void onDebugButtonClicked() override;

private:
    void setUp() override;
    Routine turnReels() override;
    Routine showWins() override;

    void replaceAll(const Window& window);
    void fillGaps(const CellSet& burst, const Window& window);
    bool isFalling() const;
    void showWindow(std::size_t window);
    void burst(const CellSet& cells);

    std::array<Weak<ReelTumble>, classicReels> reels_;
    Weak<Node> bursts_;
    double shownWin_ = 0;  // of the windows so far
    std::size_t chestsOpened_ = 0;
};

void registerTumbleMachine();  // "TumbleMachine"

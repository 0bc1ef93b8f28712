#pragma once
// Dravin: the winning symbols of each window burst, what stood over them falls, and the next window pays too.
// Each window is shown with its own wins; the spin is credited when the last one rests.
#include "machines/framework/game_layer.h"
#include "machines/parts/tumbling_reels.h"

class DravinGameLayer : public BaseGameLayer {
protected:
    void setUp() override;
    Routine turnReels() override;
    std::vector<CellSet> highlightSteps() const override;

private:
    Routine showWindow(std::size_t window);
    double winUpTo(std::size_t window) const;
    Weak<TumblingReels> tumbling_;
};

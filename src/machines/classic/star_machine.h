#pragma once
// A classic machine that shows its stars: the level that its collection has reached, below the button that
// opens it, which becomes UPGRADE when the next level can be had. It offers great wins to be shared, tells
// who may play for the shared jackpot there, and closes again when an event that had opened it is over.
#include "machines/drivers/classic_machine.h"

class LevelIndicator;

class StarMachineScript : public ClassicMachineScript {
public:
    static constexpr int jackpotPlayerLevel = 9;

    void OpenChooseBetDialog() override;

protected:
    void setUp() override;
    Routine showPrize() override;
    void offerShare() override;
    bool refusesSpin() override;
    double experienceRate() const override { return xpm(); }
    MegaPJTooltipType jackpotAnswer() const override;

private:
    void showLevel();
    Weak<LevelIndicator> stars_;
    Weak<Button> upgrade_;
};

#pragma once
// Wheel: three reels, a bonus wheel that a SPIN symbol turns, and a jackpot that grows with the time and
// starts anew by itself. Both are drawn with the spin and paid once they have been shown.
#include "machines/framework/game_layer.h"
#include "ui/prize_wheel.h"

class WheelGameLayer : public BaseGameLayer {
public:
    double currentProgressiveJackpotValue() const;
    int currentProgressiveJackpotMultiplier() const;  // the bet's

protected:
    void setUp() override;
    void showBet(double totalBet) override;
    CellSet signs() const override;
    void drawPrize(SpinTicket& ticket) const override;
    void book() override;
    Routine showWins() override;
    std::vector<CellSet> highlightSteps() const override;

private:
    const WheelSheet& sheet() const { return std::get<WheelSheet>(data().spinSheet()->game); }

    // ---- The jackpot
    void addJackpotBoard();
    Routine refreshJackpot();
    void resetProgressiveJackpot();
    void updateProgressiveJackpotValue();
    Routine showJackpot();

    // ---- The wheel
    Routine highlightSpinSymbol();
    Routine showBonusWheel();

    Weak<Text> jackpotValue_, jackpotMultiplier_;
};

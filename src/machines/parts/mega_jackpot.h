#pragma once
// The shared jackpot on a machine's screen: a counter that follows the tier of the current bet and makes its
// value look alive, and a notice of the latest winner.
#include "engine/graphics.h"
#include "engine/names.h"

class ProgressiveJackpotCounter;

class MegaPJCounter : public Component {
public:
    void changeJackpot(int jackpotLevel);  // without a tier: the mega jackpot's

protected:
    void started() override;

private:
    Weak<ProgressiveJackpotCounter> counter_;
};

class TopHud;
// Brings the bar's jackpot to life; a tap on it tells the latest winner. Bars without a jackpot stay as they
// are.
void addMegaJackpot(TopHud& hud);

// Hides its node three seconds after it was shown.
class MPJackpotToolTip : public Component {
public:
    Weak<Text> winnerText;

protected:
    void enabled() override;
};

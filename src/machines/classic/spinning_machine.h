#pragma once
// A classic machine that keeps its player hoping: behind the second scatter, and behind the second sign of a
// line that could win something of its own, the other reels take their time.
#include "machines/classic/star_machine.h"

class SpinningMachineScript : public StarMachineScript {
public:
    static constexpr double suspenseSeconds = 2;

    bool reportsBets() const override { return true; }

protected:
    void setUp() override;
    std::vector<double> landings() const override;

    virtual SymbolId lineSign() const { return PClassic_SymbolIDs_New::BOGA; }
    int signsOn(int payLineIndex, int lastReel) const;  // up to that reel

private:
    bool hasSecondSign(int reel) const;
    void onReelLanded(int reel);
};

void registerSpinningMachine();  // "SpinningMachine"

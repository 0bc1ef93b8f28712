#pragma once
// A classic machine with one bet for everybody: all who play it fill its pot, and five jackpot signs on a
// line win it. The server keeps the pot; what it owes is asked for until it has paid, while play goes on.
#include "machines/classic/jackpot_board.h"
#include "machines/drivers/classic_machine.h"

class JackpotMachineScript : public ClassicMachineScript {
public:
    Weak<JackpotBoard> board;

    static constexpr double suspenseSeconds = 2, networkCheckSeconds = 15, jackpotLineSeconds = 2.5;

    void onDebugButtonClicked() override;

private:
    void setUp() override;
    void book() override;
    void reportBet() override;
    std::vector<double> landings() const override;
    Routine showWins() override;
    void showJackpotWinner(const Json& winner) override { board->showWinner(winner); }

    // The cells of its jackpot signs on an active line, from the left up to the reel.
    int signsOn(int payLineIndex, int lastReel) const;
    Routine tellWhenOffline();
};

void registerJackpotMachine();  // "JackpotMachine"

#pragma once
// A classic machine with one bet for everybody: all who play it fill its pot, and five jackpot signs on a
// line win it. The server keeps the pot; what it owes is asked for until it has paid, while play goes on.
#include "machines/classic/jackpot_board.h"
#include "machines/classic/spinning_machine.h"
#include "machines/parts/machine_jackpot.h"

class JackpotMachineScript : public SpinningMachineScript {
public:
    Weak<JackpotBoard> board;

    static constexpr double networkCheckSeconds = 15, jackpotLineSeconds = 2.5;

    void onDebugButtonClicked() override;
    bool reportsBets() const override { return false; }  // they fill its own pot

private:
    void setUp() override;
    void book() override;
    void reportBet() override;
    Routine showWins() override;
    void showJackpotWinner(const Json& winner) override { board->showWinner(winner); }

    SymbolId lineSign() const override { return PClassic_SymbolIDs_New::JACKPOT; }
    Routine tellWhenOffline();
    PotReports pot_;
};

void registerJackpotMachine();  // "JackpotMachine"

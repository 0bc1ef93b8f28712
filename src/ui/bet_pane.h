#pragma once
// Choosing a bet by its jackpot on the code-built machines: five bets at a time, the highest on top, with
// arrows when more are offered.
#include <functional>
#include <vector>

#include "ui/bet_offer.h"
#include "ui/pane.h"

class MegaPJSelectionPane : public Pane {
public:
    using OnBet = std::function<void(double bet, JackpotLevel level)>;
    // Of all that the machine has, offers those around `included`, and marks the current one if it is among
    // them. Closes before it calls back.
    static MegaPJSelectionPane& paneWithBets(const std::vector<double>& bets, double included,
                                             double currentBet, OnBet callback);

private:
    void scroll(int by);
    void updateSelectionRows();
    void addArrow(int direction, bool canMove);
    std::vector<double> machineBets_, bets_;  // all, and those on offer
    double currentBet_ = 0;
    OnBet callback_;
    int startBetIndex_ = 0;  // of the lowest row
    Weak<Node> rows_;
};

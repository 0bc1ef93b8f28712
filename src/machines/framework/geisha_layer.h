#pragma once
// Geisha, Buffalo and Deal: wins on ways are shown in the order of their worth, each with what it pays, and
// wilds tell when they double it. On one of them, presents can be picked in place of free spins.
#include "machines/framework/game_layer.h"

class GeishaGameLayer : public BaseGameLayer {
protected:
    void setUp() override;
    Routine turnReels() override;
    std::vector<WinLine> winsInOrder() const override;
    void lightWin(const CellSet& cells) override;
    void clearWins() override;
    FreeSpinSeries seriesAfter(const SpinTicket& ticket) const override;
    Routine chooseFreeSpins() override;
    void offerFreeSpins(FreeSpinsChoiceDialog& dialog) const override;
    void takeCard(std::size_t card) override;
    void destroyed() override;

private:
    void showPayout(const WinLine& win);
    void showDoubling(const CellSet& cells);

    void openPresents();

    Weak<Node> notes_;  // over the winning cells
    Weak<Node> presents_;
    double worthOfPresents_ = 0;
};

#pragma once
// Machines of five reels and three rows. One family has wilds that stay over the reels, or walk across them,
// and a bonus in which the player picks one of the drawn presents.
#include <vector>

#include "machines/drivers/high_roller_machine.h"

class FiveReelHighRollerScript : public HIghRollerMachineScript {
protected:
    void selectSheet() override {}  // a live event's sheet counts from the next visit on
    int pictureOf(const SpinTicket& ticket, SymbolId symbol) const override;
    int heldPictureOf(const FreeSpinSeries& series) const override;
    Routine showPickOneBonus(Ticket ticket) override;

private:
    void onBonusPicked(const Ticket& ticket, Weak<Node> picked);
    void offerPick(const Ticket& ticket);
    std::string prizeText(const SpinTicket& ticket) const;
    std::vector<Weak<Button>> pickBonus_;
    bool isPicked_ = false;
};

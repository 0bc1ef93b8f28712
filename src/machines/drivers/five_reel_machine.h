#pragma once
// Machines of five reels and three rows. One family has wilds that stay over the reels, or walk across them,
// and a bonus in which the player picks one of the drawn presents.
#include <vector>

#include "machines/drivers/high_roller_machine.h"

class FiveReelHighRollerScript : public HIghRollerMachineScript {
protected:
    void selectSheet() override {}  // a live event's sheet counts from the next visit on
    int pictureOf(SymbolId symbol) const override;
    int heldPicture() const override;
    Routine showPickOneBonus() override;

private:
    void onBonusPicked(Weak<Node> picked);
    void offerPick();
    std::string prizeText() const;
    std::vector<Weak<Button>> pickBonus_;
    bool isPicked_ = false;
};

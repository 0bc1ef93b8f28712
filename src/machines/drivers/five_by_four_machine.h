#pragma once
// Machines of five reels and four rows. In one family's free spins the wilds stay where they land.
#include "machines/drivers/five_reel_machine.h"

class FiveIntoFourReelMachineScript : public FiveReelHighRollerScript {
protected:
    int heldPicture() const override;
};

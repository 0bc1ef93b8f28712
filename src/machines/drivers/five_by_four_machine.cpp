#include "machines/drivers/five_by_four_machine.h"

int FiveIntoFourReelMachineScript::heldPicture() const {
    return data().family() == SlotFamily::Rarav ? wildSymbol(SlotFamily::Rarav) : noSymbol;
}

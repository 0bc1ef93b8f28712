#pragma once
// The frame of the themed machines: the screen of the registry's machines, with wins that are shown one after
// the other.
#include "machines/parts/registry_screen.h"

class BaseGameLayer : public RegistryScreen {
protected:
    std::vector<CellSet> highlightSteps() const override;
};

void registerThemedMachines();  // "ThemedMachine"

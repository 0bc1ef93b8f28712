#pragma once
// The first screen for machines of the registry, with nothing but what all of them share.
#include "machines/parts/registry_screen.h"

class HIghRollerMachineScript : public RegistryScreen {};

void registerHighRollerMachines();  // "HighRollerMachine", and what the machines' screens open

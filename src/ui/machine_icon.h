#pragma once
#include "engine/graphics.h"

// The machine's picture from the content host. Until it comes, and if it never does, the image stays as it
// is.
void loadMachineIcon(engine::Image& image, int slotMachineIndex);

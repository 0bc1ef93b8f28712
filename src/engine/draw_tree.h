#pragma once
// Private to the engine: hands the whole tree to the compositor, the lowest layer first.
#include "engine/compositor.h"

namespace engine {

void drawTree(Compositor& compositor);

}  // namespace engine

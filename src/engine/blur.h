#pragma once
// A picture as the eye sees it in fast motion.
#include "engine/sprite.h"

namespace engine {

// Smeared upwards and downwards over `length` canvas units; what leaves at one edge comes in at the other, so
// that pictures that follow each other have no seam. Half the pixels of the original. Costs about a
// millisecond: prepare it before it is needed.
Sprite blurredDownwards(const Sprite& sprite, float length);

}  // namespace engine

#pragma once
// A picture as the eye sees it in fast motion.
#include "engine/sprite.h"

namespace engine {

// Smeared softly, upwards and downwards, over `length` canvas units, a multiple of 16: the picture grows by
// half of that at both ends. It has one pixel for four units each way. Costs about a millisecond: prepare it
// before it is needed.
Sprite blurredDownwards(const Sprite& sprite, float length);

}  // namespace engine

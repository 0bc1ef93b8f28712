#pragma once
// A picture as the eye sees it in fast motion.
#include "engine/sprite.h"

namespace engine {

// Smeared upwards and downwards over `length` canvas units: the picture grows by half of that at both ends.
// Half the pixels of the original. Costs about a millisecond: prepare it before it is needed.
Sprite blurredDownwards(const Sprite& sprite, float length);

}  // namespace engine

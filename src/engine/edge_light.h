#pragma once
// Light around what a picture shows, made of the picture itself.
#include "engine/sprite.h"

namespace engine {

// A glowing line along the edge of all that is solid; shadows and haze have none. The picture grows by
// `edgeLightReach` canvas units at each side. A slice of a taller picture has none where the next one
// follows. Costs about a millisecond.
Sprite edgeLightOf(const Sprite& sprite);
inline constexpr float edgeLightReach = 14;

bool isMostlySolid(const Sprite& sprite);  // as a plate is, and a ray of light is not
// The smallest box around what is solid between two columns; in pixels, from the lower left corner.
Box solidPartOf(const Sprite& sprite, int from, int to);

}  // namespace engine

#pragma once
// Private to the engine: the inner loops of drawing, several pixels at a time.
#include "engine/compositor.h"

namespace engine {

// Puts pixels over others. No tint: as they are.
void blendRow(Pixel* to, const Pixel* from, int count, Tint tint);
void fillRow(Pixel* to, int count, Tint tint);
// A colour over pixels, as much of it as `coverage` says: 0..255.
void colourRow(Pixel* to, const std::uint8_t* coverage, int count, Tint colour);
// The part of a turned or scaled quad that lies on this row.
void warpRow(Pixel* row, int y, int left, int right, const Quad& quad);
// Leaves of these pixels, of which the first lies at `left`, what the shape covers.
void cutRow(Pixel* pixels, int y, int left, int right, const Shape& shape);

}  // namespace engine

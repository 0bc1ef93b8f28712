#pragma once
// Frames as sprite sheets store them: without their empty margins, and perhaps lying on their side.
#include <string>

#include "engine/sprite.h"

namespace engine {

enum class StoredAs { upright, turned };  // turned: a quarter turn clockwise

// The region of the sheet, in pixels from the bottom left, in the middle of a clear box of `fullSize`. Error
// when the region leaves the sheet or the box is larger than any sheet.
Sprite sheetFrame(const Sprite& sheet, const Box& region, Vec2 fullSize, StoredAs stored, std::string name);

}  // namespace engine

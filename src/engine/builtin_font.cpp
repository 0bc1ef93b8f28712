// The typeface of texts that name no font, and of letters that a display font lacks: a player's name may be
// written in any alphabet. Linked in, so that it's there before and without any content.
#include <span>

#include "engine/fonts.h"

namespace engine {

std::span<const unsigned char> builtInFont() {
    static constexpr unsigned char bytes[] = {
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wc23-extensions"
#embed "DejaVuSans.ttf"
#pragma clang diagnostic pop
    };
    return bytes;
}

}  // namespace engine

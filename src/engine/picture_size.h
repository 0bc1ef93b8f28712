#pragma once
// Private to the engine: how large a PNG, JPEG or WebP says it is. Asked before it is decoded, since a few
// bytes may claim gigabytes.
#include <cstdint>
#include <string_view>

namespace engine {

struct PictureSize {
    std::uint32_t width = 0, height = 0;  // 0: it is none of them, or the file is cut short
};
PictureSize claimedSize(std::string_view bytes);

}  // namespace engine

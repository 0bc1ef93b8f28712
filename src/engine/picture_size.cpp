#include "engine/picture_size.h"

namespace engine {

namespace {

std::uint32_t numberAt(std::string_view bytes, std::size_t place, std::size_t length) {  // big-endian
    if (place > bytes.size() || bytes.size() - place < length) return 0;
    std::uint32_t number = 0;
    for (const char byte : bytes.substr(place, length))
        number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

// The decoder reads its last bytes again and again when a file ends early, for ever.
bool isWholePng(std::string_view bytes) {
    constexpr std::size_t signature = 8, around = 12;  // length, name and checksum of a chunk
    for (std::size_t place = signature; place + around <= bytes.size();) {
        if (bytes.substr(place + 4, 4) == "IEND") return true;
        place += around + numberAt(bytes, place, 4);
    }
    return false;
}

// The frame header, which comes after any number of other segments.
PictureSize sizeOfJpeg(std::string_view bytes) {
    for (std::size_t place = 2; place + 4 <= bytes.size();) {
        const std::uint32_t marker = numberAt(bytes, place, 2);
        if (marker < 0xff00) return {};
        const bool isFill = marker == 0xffff, stands = marker >= 0xffd0 && marker <= 0xffd9;
        const bool isFrame =
            marker >= 0xffc0 && marker <= 0xffcf && marker != 0xffc4 && marker != 0xffc8 && marker != 0xffcc;
        if (isFrame) return {numberAt(bytes, place + 7, 2), numberAt(bytes, place + 5, 2)};
        place += isFill ? 1 : stands ? 2 : 2 + numberAt(bytes, place + 2, 2);
    }
    return {};
}

std::uint32_t smallNumberAt(std::string_view bytes, std::size_t place, std::size_t length) {  // little-endian
    std::uint32_t number = 0;
    for (std::size_t i = length; i-- > 0;)
        number = number << 8 | static_cast<unsigned char>(bytes[place + i]);
    return number;
}

// Each of its three forms begins with a header of its own.
PictureSize sizeOfWebp(std::string_view bytes) {
    constexpr std::size_t headers = 30, aroundAll = 8;
    if (bytes.size() < headers || bytes.size() - aroundAll < smallNumberAt(bytes, 4, 4)) return {};
    if (bytes.substr(8, 4) != "WEBP") return {};
    const std::string_view form = bytes.substr(12, 4);
    if (form == "VP8X") return {smallNumberAt(bytes, 24, 3) + 1, smallNumberAt(bytes, 27, 3) + 1};
    if (form == "VP8 ") return {smallNumberAt(bytes, 26, 2) & 0x3fff, smallNumberAt(bytes, 28, 2) & 0x3fff};
    if (form != "VP8L") return {};
    const std::uint32_t sides = smallNumberAt(bytes, 21, 4);
    return {(sides & 0x3fff) + 1, (sides >> 14 & 0x3fff) + 1};
}

}  // namespace

PictureSize claimedSize(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG") && isWholePng(bytes))
        return {numberAt(bytes, 16, 4), numberAt(bytes, 20, 4)};
    if (bytes.starts_with("RIFF")) return sizeOfWebp(bytes);
    return bytes.starts_with("\xff\xd8") ? sizeOfJpeg(bytes) : PictureSize{};
}

}  // namespace engine

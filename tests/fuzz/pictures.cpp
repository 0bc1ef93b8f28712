// Pictures and sounds of the content host and of messages.
#include <cstdlib>

#include "engine/audio.h"
#include "engine/errors.h"
#include "engine/sprite.h"

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    engine::setLogOn(false);
    const auto bytes = std::as_bytes(std::span(data, size));
    const std::string file(reinterpret_cast<const char*>(data), size);
    const engine::Sprite sprite = engine::Sprite::decode(file, {.name = "picture"});
    if (sprite && !(sprite.size().x >= 1 && sprite.size().y >= 1)) std::abort();
    const engine::Sound sound = engine::Sound::decode(bytes, "sound");
    if (sound && !(sound.seconds() > 0)) std::abort();
    return 0;
}

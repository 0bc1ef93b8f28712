#include <SDL_image.h>
#include <fmt/format.h>

#include <stdexcept>

#include "engine/display_parts.h"

namespace engine {

Colour Screenshot::at(int x, int yFromTop) const {
    if (x < 0 || yFromTop < 0 || x >= width || yFromTop >= height) {
        throw std::out_of_range(fmt::format("no pixel {}, {} in {} x {}", x, yFromTop, width, height));
    }
    const std::uint32_t p = rgba[std::size_t(yFromTop) * width + x];
    const auto part = [p](int shift) { return float(p >> shift & 255) / 255; };
    return {part(0), part(8), part(16), part(24)};
}

void Screenshot::savePng(const std::string& path) const {
    auto* pixels = const_cast<std::uint32_t*>(rgba.data());
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels, width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
    const bool saved = surface && IMG_SavePNG(surface, path.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!saved) throw std::runtime_error(fmt::format("{}: picture not saved: {}", path, SDL_GetError()));
}

Screenshot takeScreenshot() {
    const Compositor& compositor = Display::current().parts().compositor;
    Screenshot shot{compositor.width(), compositor.height(), {}};
    shot.rgba.reserve(std::size_t(shot.width) * shot.height);
    for (std::size_t i = 0; i < std::size_t(shot.width) * shot.height; ++i) {
        const Pixel p = compositor.pixels()[i];
        shot.rgba.push_back((p & 0xff00ff00) | (p >> 16 & 255) | (p & 255) << 16);
    }
    return shot;
}

}  // namespace engine

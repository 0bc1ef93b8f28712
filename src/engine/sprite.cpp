#include "engine/sprite.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <mutex>
#include <stdexcept>

#include "engine/bitmap.h"
#include "engine/errors.h"
#include "engine/picture_size.h"

namespace engine {

namespace {

constexpr int largestSide = 16384;
constexpr std::uint64_t largestArea = 64 << 20;  // pixels

struct SurfaceDeleter {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, SurfaceDeleter>;

// The library would also take up formats that the game never uses, and any size.
bool isWelcome(std::span<const std::byte> bytes) {
    const auto [width, height] = claimedSize({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           std::uint64_t{width} * height <= largestArea;
}

Surface decodeSurface(std::span<const std::byte> bytes) {
    if (!isWelcome(bytes)) return {};
    static std::once_flag once;  // pictures are decoded on several threads
    std::call_once(once, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); });
    SDL_RWops* reader = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    if (!reader) return {};
    Surface surface(IMG_Load_RW(reader, 1));
    if (!surface) return {};
    return Surface(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_ARGB8888, 0));
}

Pixel multiplied(unsigned red, unsigned green, unsigned blue, unsigned alpha) {
    const auto part = [alpha](unsigned value) { return (value * alpha + 127) / 255; };
    return alpha << 24 | part(red) << 16 | part(green) << 8 | part(blue);
}

// The same as `fromPixels` takes it.
std::uint32_t plainColour(Pixel pixel) {
    const unsigned alpha = pixel >> 24;
    if (alpha == 0) return 0;
    const auto part = [&](unsigned shift) {
        return std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha);
    };
    return part(16) | part(8) << 8 | part(0) << 16 | alpha << 24;
}

std::shared_ptr<Bitmap> bitmapOf(const SDL_Surface& surface) {
    auto bitmap = std::make_shared<Bitmap>(surface.w, surface.h);
    for (int y = 0; y < surface.h; ++y) {
        const auto* from = reinterpret_cast<const Pixel*>(static_cast<const char*>(surface.pixels) +
                                                          std::size_t(y) * surface.pitch);
        Pixel* to = bitmap->row(y);
        for (int x = 0; x < surface.w; ++x) {
            const Pixel p = from[x];
            to[x] = p >> 24 == 255 ? p : multiplied(p >> 16 & 255, p >> 8 & 255, p & 255, p >> 24);
        }
    }
    return bitmap;
}

}  // namespace

Sprite Sprite::madeOf(std::shared_ptr<Bitmap> bitmap, Look look) {
    bitmap->classify();
    auto picture = std::make_shared<Picture>();
    picture->source = std::move(bitmap);
    Sprite sprite;
    sprite.region_ = {{}, {float(picture->source->width), float(picture->source->height)}};
    sprite.picture_ = std::move(picture);
    sprite.look_ = std::make_shared<const Look>(std::move(look));
    return sprite;
}

const std::string& Sprite::name() const { return look().name; }

const Sprite::Look& Sprite::look() const {
    static const Look none;
    return look_ ? *look_ : none;
}

Vec2 Sprite::pixelSize() const { return look().fullSize == Vec2{} ? region_.size : look().fullSize; }
Vec2 Sprite::size() const { return pixelSize() / look().density; }

Sprite Sprite::decode(std::span<const std::byte> bytes, Look look) {
    const Surface surface = decodeSurface(bytes);
    if (!surface || surface->w <= 0 || surface->h <= 0) {
        log(LogLevel::error,
            fmt::format("picture \"{}\": {} bytes that are no PNG or JPEG", look.name, bytes.size()));
        return {};
    }
    return madeOf(bitmapOf(*surface), std::move(look));
}

Sprite Sprite::decode(std::string_view bytes, Look look) {
    return decode(std::as_bytes(std::span(bytes)), std::move(look));
}

Sprite Sprite::fromPixels(int width, int height, std::span<const std::uint32_t> rgba, Look look) {
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide ||
        rgba.size() != std::size_t(width) * height) {
        throw std::invalid_argument(
            fmt::format("picture \"{}\": {} pixels are not {} x {}", look.name, rgba.size(), width, height));
    }
    auto bitmap = std::make_shared<Bitmap>(width, height);
    for (std::size_t i = 0; i < rgba.size(); ++i) {
        bitmap->pixels[i] = multiplied(rgba[i] & 255, rgba[i] >> 8 & 255, rgba[i] >> 16 & 255, rgba[i] >> 24);
    }
    return madeOf(std::move(bitmap), std::move(look));
}

Sprite Sprite::part(Box region, std::string name) const {
    if (look().fullSize != Vec2{}) {
        return scaled(int(pixelSize().x), int(pixelSize().y)).part(region, std::move(name));
    }
    const Vec2 end = region.corner + region.size;
    // Written so that a not-a-number fails, too.
    const bool inside = region.corner.x >= 0 && region.corner.y >= 0 && region.size.x >= 1 &&
                        region.size.y >= 1 && end.x <= region_.size.x && end.y <= region_.size.y;
    if (!picture_ || !inside) {
        throw std::out_of_range(fmt::format("part \"{}\" leaves the picture \"{}\"", name, this->name()));
    }
    Sprite sprite = *this;
    sprite.region_ = {region_.corner + region.corner, region.size};
    sprite.look_ = std::make_shared<const Look>(Look{std::move(name), look().density, {}});
    return sprite;
}

Sprite Sprite::named(std::string name) const {
    Look changed = look();
    changed.name = std::move(name);
    return with(std::move(changed));
}

Sprite Sprite::with(Look look) const {
    Sprite sprite = *this;
    if (sprite) sprite.look_ = std::make_shared<const Look>(std::move(look));
    return sprite;
}

std::vector<std::uint32_t> Sprite::pixels() const {
    if (!*this) return {};
    const auto bitmap = uprightBitmap(*this);
    std::vector<std::uint32_t> rgba(bitmap->pixels.size());
    std::transform(bitmap->pixels.begin(), bitmap->pixels.end(), rgba.begin(), plainColour);
    return rgba;
}

Sprite Sprite::scaled(int width, int height) const {
    if (!*this) return {};
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide) {
        throw std::invalid_argument(fmt::format("picture \"{}\" in {} x {} pixels", name(), width, height));
    }
    const auto from = uprightBitmap(*this);
    auto bitmap = std::make_shared<Bitmap>(width, height);
    scaleInto(*bitmap, {0, 0, width, height}, *from, {0, 0, from->width, from->height});
    return madeOf(std::move(bitmap), {name(), look().density});
}

}  // namespace engine

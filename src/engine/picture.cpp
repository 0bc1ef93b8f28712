#include "engine/picture.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <mutex>
#include <new>
#include <utility>

#include "engine/picture_size.h"

namespace engine {

namespace {

constexpr std::uint64_t largestArea = 64 << 20;  // pixels

struct SurfaceDeleter {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, SurfaceDeleter>;

// The library would also take up formats that the game never uses, and any size.
bool isWelcome(std::string_view file) {
    const auto [width, height] = claimedSize(file);
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           std::uint64_t{width} * height <= largestArea;
}

Surface surfaceOf(std::string_view file) {
    if (!isWelcome(file)) return {};
    static std::once_flag once;  // pictures are decoded on several threads
    std::call_once(once, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); });
    SDL_RWops* reader = SDL_RWFromConstMem(file.data(), int(file.size()));
    return reader ? Surface(IMG_Load_RW(reader, 1)) : Surface();
}

// Straight into the bitmap: a copy between would take as much memory and time once more.
bool copyInto(Bitmap& bitmap, SDL_Surface& surface) {
    const int pitch = bitmap.width * int(sizeof(Pixel));
    const Surface target(SDL_CreateRGBSurfaceWithFormatFrom(bitmap.pixels.data(), bitmap.width, bitmap.height,
                                                            32, pitch, SDL_PIXELFORMAT_ARGB8888));
    SDL_SetSurfaceBlendMode(&surface, SDL_BLENDMODE_NONE);
    return target && SDL_BlitSurface(&surface, nullptr, target.get(), nullptr) == 0;
}

std::shared_ptr<const Bitmap> decoded(std::string_view file) {
    const Surface surface = surfaceOf(file);
    if (!surface || surface->w <= 0 || surface->h <= 0) return nullptr;
    auto bitmap = std::make_shared<Bitmap>(surface->w, surface->h);
    if (!copyInto(*bitmap, *surface)) return nullptr;
    for (Pixel& p : bitmap->pixels)
        if (p >> 24 != 255) p = multiplied(p >> 16 & 255, p >> 8 & 255, p & 255, p >> 24);
    bitmap->classify();
    return bitmap;
}

struct Known {
    std::mutex mutex;
    std::vector<std::weak_ptr<const Picture>> pictures;
} known;

template <class Act>
void forEachKnown(Act act) {
    const std::lock_guard lock(known.mutex);
    std::erase_if(known.pictures, [&](const auto& weak) {
        const auto picture = weak.lock();
        if (picture) act(*picture);
        return !picture;
    });
}

std::size_t bytesOf(const Bitmap& bitmap) { return bitmap.pixels.size() * sizeof(Pixel); }

}  // namespace

Picture::Picture(std::shared_ptr<const Bitmap> pixels, std::string file)
    : width(pixels->width), height(pixels->height), file_(std::move(file)), pixels_(std::move(pixels)) {}

std::shared_ptr<const Picture> Picture::make(std::shared_ptr<const Bitmap> pixels, std::string file) {
    auto picture = std::make_shared<const Picture>(std::move(pixels), std::move(file));
    const std::lock_guard lock(known.mutex);
    known.pictures.push_back(picture);
    return picture;
}

std::shared_ptr<const Picture> Picture::read(std::string file) {
    auto pixels = decoded(file);
    return pixels ? make(std::move(pixels), std::move(file)) : nullptr;
}

std::shared_ptr<const Bitmap> Picture::pixels() const {
    isAskedFor_ = true;
    if (!pixels_) pixels_ = decoded(file_);
    if (!pixels_) throw std::bad_alloc();  // it could be read before
    return pixels_;
}

std::size_t Picture::restingBytes() const {
    std::size_t bytes = file_.empty() ? bytesOf(*pixels_) : file_.size();
    for (const Scaled& entry : scaled) bytes += bytesOf(*entry.bitmap);
    return bytes;
}

void Picture::rest() const {
    constexpr int keptRests = 10;
    if (!std::exchange(isAskedFor_, false) && !file_.empty()) pixels_.reset();
    // What is not drawn at all, as the lobby while a machine is played, waits for its return.
    const bool isDrawn =
        std::ranges::any_of(scaled, [](const Scaled& entry) { return entry.idleRests == 0; });
    if (isDrawn) std::erase_if(scaled, [](Scaled& entry) { return ++entry.idleRests > keptRests; });
}

void Picture::restAll() {
    forEachKnown([](const Picture& picture) { picture.rest(); });
}

void Picture::forgetSizes() {
    forEachKnown([](const Picture& picture) { picture.scaled.clear(); });
}

}  // namespace engine

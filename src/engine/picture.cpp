#include "engine/picture.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <new>
#include <utility>

#include "engine/picture_size.h"

namespace engine {

namespace {

// In pixels. The largest picture of the game has 2.4 million.
constexpr std::uint64_t largestArea = 64 << 20, usualArea = 4 << 20, shrunkArea = 512 * 512;
// Of all bitmaps. With more than that a picture's pixels go as soon as they have served.
constexpr std::size_t roomForPixels = 256 << 20;

std::uint64_t framesDrawn = 0;

struct SurfaceDeleter {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, SurfaceDeleter>;

std::uint64_t claimedArea(std::string_view file) {
    const auto [width, height] = claimedSize(file);
    return std::uint64_t{width} * height;
}

// The library would also take up formats that the game never uses, and any size.
bool isWelcome(std::string_view file) {
    const auto [width, height] = claimedSize(file);
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           claimedArea(file) <= largestArea;
}

Surface surfaceOf(std::string_view file) {
    if (!isWelcome(file)) return {};
    static std::once_flag once;  // pictures are decoded on several threads
    std::call_once(once, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); });
    SDL_RWops* reader = SDL_RWFromConstMem(file.data(), int(file.size()));
    return reader ? Surface(IMG_Load_RW(reader, 1)) : Surface();
}

// Rows of the surface as the compositor wants them, without a copy between. None when memory is short.
std::shared_ptr<Bitmap> rowsOf(SDL_Surface& surface, int top, int height) {
    auto bitmap = std::make_shared<Bitmap>(surface.w, height);
    const int pitch = surface.w * int(sizeof(Pixel));
    const Surface target(SDL_CreateRGBSurfaceWithFormatFrom(bitmap->pixels.data(), surface.w, height, 32,
                                                            pitch, SDL_PIXELFORMAT_ARGB8888));
    SDL_Rect rows{0, top, surface.w, height};
    SDL_SetSurfaceBlendMode(&surface, SDL_BLENDMODE_NONE);
    if (!target || SDL_BlitSurface(&surface, &rows, target.get(), nullptr) != 0) return nullptr;
    for (Pixel& p : bitmap->pixels)
        if (p >> 24 != 255) p = multiplied(p >> 16 & 255, p >> 8 & 255, p & 255, p >> 24);
    return bitmap;
}

// In strips, since its pixels would take as much memory as the surface once more.
std::shared_ptr<Bitmap> shrunk(SDL_Surface& surface) {
    const double ratio = std::sqrt(double(surface.w) * surface.h / shrunkArea);
    const auto less = [ratio](int side) { return std::max(1, int(std::lround(side / ratio))); };
    auto bitmap = std::make_shared<Bitmap>(less(surface.w), less(surface.h));
    constexpr int rowsAtOnce = 16;
    for (int top = 0; top < bitmap->height; top += rowsAtOnce) {
        const int bottom = std::min(bitmap->height, top + rowsAtOnce);
        const auto above = [&](int row) { return int(std::int64_t{row} * surface.h / bitmap->height); };
        const auto strip = rowsOf(surface, above(top), above(bottom) - above(top));
        if (!strip) return nullptr;
        scaleInto(*bitmap, {0, top, bitmap->width, bottom}, *strip, {0, 0, strip->width, strip->height});
    }
    return bitmap;
}

std::shared_ptr<const Bitmap> decoded(std::string_view file, std::shared_ptr<Bitmap> (*take)(SDL_Surface&)) {
    const Surface surface = surfaceOf(file);
    if (!surface || surface->w <= 0 || surface->h <= 0) return nullptr;
    auto bitmap = take(*surface);
    if (bitmap) bitmap->classify();
    return bitmap;
}

std::shared_ptr<Bitmap> whole(SDL_Surface& surface) { return rowsOf(surface, 0, surface.h); }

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

}  // namespace

Picture::Picture(std::shared_ptr<const Bitmap> pixels, std::string file)
    : width(pixels->width), height(pixels->height), file_(std::move(file)) {
    keep(std::move(pixels));
}

std::shared_ptr<const Picture> Picture::make(std::shared_ptr<const Bitmap> pixels, std::string file) {
    auto picture = std::make_shared<const Picture>(std::move(pixels), std::move(file));
    const std::lock_guard lock(known.mutex);
    known.pictures.push_back(picture);
    return picture;
}

std::shared_ptr<const Picture> Picture::read(std::string file, Sprite::Use use) {
    static std::mutex oneAtATime;  // each may take a quarter of a gigabyte
    std::unique_lock lock(oneAtATime, std::defer_lock);
    const bool isGiant = claimedArea(file) > usualArea;
    if (isGiant) lock.lock();
    const bool isShrunk = isGiant && use != Sprite::Use::sheet;
    auto pixels = decoded(file, isShrunk ? shrunk : whole);
    if (isShrunk) file.clear();
    return pixels ? make(std::move(pixels), std::move(file)) : nullptr;
}

std::shared_ptr<const Bitmap> Picture::pixels() const {
    isAskedFor_ = true;
    if (pixels_) return pixels_;
    auto pixels = decodeAgain();
    if (!pixels) throw std::bad_alloc();  // it could be read before
    keep(pixels);
    return pixels;
}

std::shared_ptr<const Bitmap> Picture::decodeAgain() const { return decoded(file_, whole); }

void Picture::wake(std::shared_ptr<const Bitmap> pixels) const {
    isAskedFor_ = true;
    if (!pixels_) keep(std::move(pixels));
}

void Picture::keep(std::shared_ptr<const Bitmap> pixels) const {
    if (file_.empty() || Bitmap::totalBytes() <= roomForPixels) pixels_ = std::move(pixels);
}

std::size_t Picture::restingBytes() const {
    std::size_t bytes = file_.empty() ? pixels_->bytes() : file_.size();
    for (const Scaled& entry : scaled) bytes += entry.bitmap->bytes();
    return bytes;
}

void Picture::rest() const {
    constexpr std::uint64_t justNow = 60, longAgo = 600;  // frames
    const bool isHeld = pixels_.use_count() > 1;          // so that letting go would free nothing
    if (!std::exchange(isAskedFor_, false) && !isHeld && !file_.empty()) pixels_.reset();
    const auto isOlder = [](std::uint64_t frames) {
        return [frames](const Scaled& entry) { return entry.lastDrawn + frames < framesDrawn; };
    };
    // What is not drawn at all, as the lobby while a machine is played, waits for its return.
    if (!std::ranges::all_of(scaled, isOlder(justNow))) std::erase_if(scaled, isOlder(longAgo));
}

void Picture::countFrame() { ++framesDrawn; }
std::uint64_t Picture::frame() { return framesDrawn; }

void Picture::restAll() {
    forEachKnown([](const Picture& picture) { picture.rest(); });
}

void Picture::forgetOtherSizes() {
    forEachKnown([](const Picture& picture) {
        std::erase_if(picture.scaled, [](const Scaled& entry) { return entry.lastDrawn != framesDrawn; });
    });
}

}  // namespace engine

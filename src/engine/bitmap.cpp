#include "engine/bitmap.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/parallel.h"
#include "engine/picture.h"

namespace engine {

namespace {

std::uint64_t newBitmapId() {
    static std::atomic<std::uint64_t> last{0};
    return ++last;
}

std::atomic<std::uint64_t> bytesMade{0}, bytesFreed{0};

Bitmap::Block stateOf(const Bitmap& bitmap, int left, int top) {
    const int right = std::min(left + Bitmap::blockSize, bitmap.width);
    const int bottom = std::min(top + Bitmap::blockSize, bitmap.height);
    Pixel all = ~Pixel{0}, any = 0;
    for (int y = top; y < bottom; ++y) {
        const Pixel* row = bitmap.row(y);
        for (int x = left; x < right; ++x) all &= row[x], any |= row[x];
    }
    return any == 0 ? Bitmap::clear : (all >> 24) == 255 ? Bitmap::solid : Bitmap::mixed;
}

// Which source pixels make one target pixel, along one direction.
struct Taps {
    std::vector<int> first, count;
    std::vector<float> weights;  // `stride` a target pixel
    int stride = 0;
};

void addShrunk(Taps& taps, int target, double ratio, int length) {
    const double from = target * ratio, to = from + ratio;
    const int first = std::min(int(from), length - 1), last = std::min(int(std::ceil(to - 1e-9)), length);
    taps.first.push_back(first);
    taps.count.push_back(std::max(1, last - first));
    for (int i = 0; i < taps.stride; ++i) {
        const double part = std::min<double>(first + i + 1, to) - std::max<double>(first + i, from);
        taps.weights.push_back(i < last - first || i == 0 ? float(std::max(0., part) / ratio) : 0);
    }
}

void addGrown(Taps& taps, int target, double ratio, int length) {
    const double centre = std::clamp((target + .5) * ratio - .5, 0., length - 1.);
    const int first = std::min(int(centre), std::max(0, length - 2));
    const auto part = float(centre - first);
    taps.first.push_back(first);
    taps.count.push_back(std::min(2, length));
    taps.weights.push_back(length > 1 ? 1 - part : 1);
    taps.weights.push_back(part);
}

Taps tapsFor(int length, int targetLength) {
    const double ratio = double(length) / targetLength;
    Taps taps;
    taps.stride = ratio > 1 ? int(std::ceil(ratio)) + 1 : 2;
    for (int i = 0; i < targetLength; ++i) {
        ratio > 1 ? addShrunk(taps, i, ratio, length) : addGrown(taps, i, ratio, length);
    }
    return taps;
}

using Channels = float __attribute__((vector_size(16)));
using Bytes4 = std::uint8_t __attribute__((vector_size(4)));

Channels channelsOf(Pixel pixel) {
    Bytes4 bytes;
    __builtin_memcpy(&bytes, &pixel, 4);
    return __builtin_convertvector(bytes, Channels);
}

Pixel pixelOf(Channels channels) {
    using Ints = std::int32_t __attribute__((vector_size(16)));
    const Ints whole = __builtin_convertvector(channels + .5f, Ints);
    const auto bytes = __builtin_convertvector(whole, Bytes4);
    Pixel pixel;
    __builtin_memcpy(&pixel, &bytes, 4);
    return pixel;
}

// One target row: the rows above each other first, then along the row.
void scaleRow(Pixel* target, const Bitmap& source, const PixelBox& from, const Taps& across, const Taps& down,
              int y, std::vector<Channels>& sums) {
    const int width = from.width(), first = down.first[y];
    sums.assign(width, Channels{});
    for (int i = 0; i < down.count[y]; ++i) {
        const float weight = down.weights[std::size_t(y) * down.stride + i];
        const Pixel* row = source.row(from.top + first + i) + from.left;
        for (int x = 0; x < width; ++x) sums[x] += channelsOf(row[x]) * weight;
    }
    for (std::size_t x = 0; x < across.first.size(); ++x) {
        Channels sum{};
        const float* weights = &across.weights[x * across.stride];
        for (int i = 0; i < across.count[x]; ++i) sum += sums[across.first[x] + i] * weights[i];
        target[x] = pixelOf(sum);
    }
}

}  // namespace

Bitmap::Bitmap(int width, int height)
    : width(width), height(height), id(newBitmapId()), pixels(std::size_t(width) * height) {
    bytesMade += bytes();
}

Bitmap::~Bitmap() { bytesFreed += bytes(); }

std::uint64_t Bitmap::freedBytes() { return bytesFreed; }
std::size_t Bitmap::totalBytes() {
    const std::uint64_t freed = bytesFreed;  // first, so that the difference is never negative
    return bytesMade - freed;
}

void Bitmap::classify() {
    blocks.clear();
    for (int y = 0; y < height; y += blockSize) {
        for (int x = 0; x < width; x += blockSize) blocks.push_back(stateOf(*this, x, y));
    }
}

bool Bitmap::isSolid(int left, int top, int right, int bottom) const {
    if (blocks.empty()) return false;
    for (int y = top / blockSize; y * blockSize < bottom; ++y) {
        for (int x = left / blockSize; x * blockSize < right; ++x) {
            if (blocks[std::size_t(y) * blocksAcross() + x] != solid) return false;
        }
    }
    return true;
}

void scaleInto(Bitmap& target, const PixelBox& to, const Bitmap& source, const PixelBox& from) {
    if (to.isEmpty() || from.isEmpty()) return;
    if (from.width() == to.width() && from.height() == to.height()) {
        for (int y = 0; y < to.height(); ++y)
            std::copy_n(source.row(from.top + y) + from.left, to.width(), target.row(to.top + y) + to.left);
        return;
    }
    const Taps across = tapsFor(from.width(), to.width()), down = tapsFor(from.height(), to.height());
    const int rowsAtOnce = 32;
    const double work = 4. * from.width() * from.height();
    inParallel((to.height() + rowsAtOnce - 1) / rowsAtOnce, work, [&](int part) {
        std::vector<Channels> sums;
        const int last = std::min(to.height(), (part + 1) * rowsAtOnce);
        for (int y = part * rowsAtOnce; y < last; ++y) {
            scaleRow(target.row(to.top + y) + to.left, source, from, across, down, y, sums);
        }
    });
}

int pixelsFor(float length) {
    constexpr float noise = .01f;  // of lengths that are whole
    return int(std::ceil(std::clamp(length, 0.f, 1e6f) - noise));
}

PixelBox regionFromTop(const Sprite& sprite) {
    const Box& region = sprite.region();
    const int height = sprite.picture()->height;
    const int left = int(region.corner.x), bottom = height - int(region.corner.y);
    return {left, bottom - int(region.size.y), left + int(region.size.x), bottom};
}

namespace {

// Three stretches along one direction, in source and target pixels.
struct Thirds {
    int from[4], to[4];
};

Thirds thirdsOf(int from, int fromEnd, int to, float first, float last, float density, float scale) {
    const float room = float(to) / std::max(1.f, (first + last) * scale);
    const float shown = scale * std::min(1.f, room);  // borders shrink when there is no room for them
    const int a = int(std::lround(first * density)), b = int(std::lround(last * density));
    const int ta = int(std::lround(first * shown)), tb = int(std::lround(last * shown));
    return {{from, from + a, fromEnd - b, fromEnd}, {0, ta, std::max(ta, to - tb), to}};
}

std::shared_ptr<const Bitmap> makeScaled(const Sprite& sprite, const PixelBox& region, int width, int height,
                                         Vec2 scale) {
    const bool isFrame = sprite.look().fullSize != Vec2{};
    const auto frame = isFrame ? uprightBitmap(sprite) : nullptr;
    if (isFrame && frame->width == width && frame->height == height) return frame;
    auto bitmap = std::make_shared<Bitmap>(width, height);
    const auto pixels = sprite.picture()->pixels();
    const Bitmap& source = *pixels;
    const Borders& borders = sprite.look().borders;
    if (isFrame) {
        scaleInto(*bitmap, {0, 0, width, height}, *frame, {0, 0, frame->width, frame->height});
    } else if (!borders.any()) {
        scaleInto(*bitmap, {0, 0, width, height}, source, region);
    } else {
        const float density = sprite.look().density;
        const Thirds x =
            thirdsOf(region.left, region.right, width, borders.left, borders.right, density, scale.x);
        const Thirds y =
            thirdsOf(region.top, region.bottom, height, borders.top, borders.bottom, density, scale.y);
        for (int i = 0; i < 9; ++i) {
            const int c = i % 3, r = i / 3;
            scaleInto(*bitmap, {x.to[c], y.to[r], x.to[c + 1], y.to[r + 1]}, source,
                      {x.from[c], y.from[r], x.from[c + 1], y.from[r + 1]});
        }
    }
    bitmap->classify();
    return bitmap;
}

bool isWhole(const Sprite& sprite, const PixelBox& region, int width, int height) {
    const Picture& picture = *sprite.picture();
    return region == PixelBox{0, 0, picture.width, picture.height} && width == picture.width &&
           height == picture.height && sprite.look().fullSize == Vec2{};
}

}  // namespace

std::shared_ptr<const Bitmap> scaledTo(const Sprite& sprite, int width, int height, Vec2 scale) {
    const PixelBox region = regionFromTop(sprite);
    const Picture& picture = *sprite.picture();
    const Borders& look = sprite.look().borders;
    if (!look.any() && isWhole(sprite, region, width, height)) return picture.pixels();
    const Borders borders{look.left * scale.x, look.bottom * scale.y, look.right * scale.x,
                          look.top * scale.y};
    for (auto& entry : picture.scaled) {
        if (entry.width != width || entry.height != height || !(entry.region == region)) continue;
        if (entry.borders != borders || entry.fullSize != sprite.look().fullSize) continue;
        entry.lastDrawn = Picture::frame();
        return entry.bitmap;
    }
    auto bitmap = makeScaled(sprite, region, width, height, scale);
    picture.scaled.push_back(
        {region, sprite.look().fullSize, width, height, borders, bitmap, Picture::frame()});
    return bitmap;
}

}  // namespace engine

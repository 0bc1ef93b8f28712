// The inner loops of blend.cpp, which takes them in once for each kind of processor.

namespace {

// Four pixels: as bytes, and as 16-bit numbers to calculate with. The compiler makes the processor's vector
// instructions from these, whatever it has.
using Bytes = std::uint8_t __attribute__((vector_size(16)));
using Words = std::uint16_t __attribute__((vector_size(32)));

Words load(const Pixel* from) {
    Bytes bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return __builtin_convertvector(bytes, Words);
}
// Each number for all channels of its pixel.
Words load(const std::uint8_t* from) {
    using Quarter = std::uint8_t __attribute__((vector_size(4)));
    Quarter b;
    std::memcpy(&b, from, sizeof b);
    return __builtin_convertvector(
        __builtin_shufflevector(b, b, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3), Words);
}
void store(Pixel* to, Words words) {
    const auto bytes = __builtin_convertvector(words, Bytes);
    std::memcpy(to, &bytes, sizeof bytes);
}
// a x b / 255, rounded
Words part(Words a, Words b) {
    const Words product = a * b + 128;
    return (product + (product >> 8)) >> 8;
}
Words alphas(Words p) {
    return __builtin_shufflevector(p, p, 3, 3, 3, 3, 7, 7, 7, 7, 11, 11, 11, 11, 15, 15, 15, 15);
}
Words over(Words source, Words target) { return source + part(target, 255 - alphas(source)); }

Words tintWords(Tint t) {
    return Words{t.blue, t.green, t.red, t.alpha, t.blue, t.green, t.red, t.alpha,
                 t.blue, t.green, t.red, t.alpha, t.blue, t.green, t.red, t.alpha};
}

template <class From, class Change>
void eachFour(Pixel* to, const From* from, int count, Change change) {
    int x = 0;
    for (; x + 4 <= count; x += 4) store(to + x, change(load(from + x), load(to + x)));
    if (x == count) return;
    From source[4] = {};
    Pixel target[4] = {};
    std::copy(from + x, from + count, source);
    std::copy(to + x, to + count, target);
    store(target, change(load(source), load(target)));
    std::copy(target, target + (count - x), to + x);
}

// (p (256 - f) + q f) / 256 for all four channels
Pixel mix(Pixel p, Pixel q, unsigned f) {
    constexpr Pixel mask = 0x00ff00ff;
    const Pixel low = ((p & mask) * (256 - f) + (q & mask) * f) >> 8 & mask;
    const Pixel high = ((p >> 8 & mask) * (256 - f) + (q >> 8 & mask) * f) & ~mask;
    return low | high;
}

// Places in a bitmap: 16 bits below the point. No call of `floor` for each pixel.
constexpr int onePixel = 1 << 16;

// A place between four pixels, two above and two below; its parts of 256 of the way to the right and down.
struct Spot {
    const Pixel *upper, *lower;
    int right, down;
};

inline Words between(Words from, Words to, Words way) { return ((from << 8) + (to - from) * way) >> 8; }

// Between the upper and the lower pixels of two spots.
inline Words columnsOf(const Spot& a, const Spot& b) {
    const auto pairs = [](const Pixel* first, const Pixel* second) {
        Pixel pixels[4];
        std::memcpy(pixels, first, 8);
        std::memcpy(pixels + 2, second, 8);
        return load(pixels);
    };
    const Words down = __builtin_shufflevector(weights.of[a.down], weights.of[b.down], 0, 1, 2, 3, 4, 5, 6, 7,
                                               8, 9, 10, 11, 12, 13, 14, 15);
    return between(pairs(a.upper, b.upper), pairs(a.lower, b.lower), down);
}

inline Words blendSpots(const Spot (&spots)[4]) {
    const Words even = columnsOf(spots[0], spots[2]), odd = columnsOf(spots[1], spots[3]);
    const Words left =
        __builtin_shufflevector(even, odd, 0, 1, 2, 3, 16, 17, 18, 19, 8, 9, 10, 11, 24, 25, 26, 27);
    const Words right =
        __builtin_shufflevector(even, odd, 4, 5, 6, 7, 20, 21, 22, 23, 12, 13, 14, 15, 28, 29, 30, 31);
    const auto way = [&](int i) { return weights.of[spots[i].right]; };
    const TwoPixels first = __builtin_shufflevector(way(0), way(1), 0, 1, 2, 3, 8, 9, 10, 11);
    const TwoPixels last = __builtin_shufflevector(way(2), way(3), 0, 1, 2, 3, 8, 9, 10, 11);
    return between(
        left, right,
        __builtin_shufflevector(first, last, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15));
}

// The places of a bitmap that lie on a straight way.
struct Way {
    const Bitmap& bitmap;
    int u, v, stepU, stepV;

    bool isWithin(std::int64_t i) const {
        return std::uint64_t((u + i * stepU) >> 16) < std::uint64_t(bitmap.width - 1) &&
               std::uint64_t((v + i * stepV) >> 16) < std::uint64_t(bitmap.height - 1);
    }
    Spot spot(int i) const {
        const int x = u + i * stepU, y = v + i * stepV;
        const Pixel* upper = bitmap.pixels.data() + (y >> 16) * bitmap.width + (x >> 16);
        return {upper, upper + bitmap.width, x >> 8 & 255, y >> 8 & 255};
    }
    // Nothing lies beyond the edge, so that it comes out soft.
    Spot spotAtEdge(int i, Pixel (&around)[4]) const {
        const int x = u + i * stepU, y = v + i * stepV;
        for (int k = 0; k < 4; ++k) {
            const int column = (x >> 16) + k % 2, row = (y >> 16) + k / 2;
            const bool isThere = column >= 0 && row >= 0 && column < bitmap.width && row < bitmap.height;
            around[k] = isThere ? bitmap.row(row)[column] : 0;
        }
        return {around, around + 2, x >> 8 & 255, y >> 8 & 255};
    }
};

// Makes whole fours. On a straight way all lies within the bitmap when its ends do.
void sampleRow(Pixel* made, int count, const Bitmap& bitmap, Vec2 start, Vec2 step) {
    const Way way{bitmap, int((start.x - .5f) * onePixel), int((start.y - .5f) * onePixel),
                  int(step.x * onePixel), int(step.y * onePixel)};
    int i = 0;
    if (way.isWithin(0) && way.isWithin(count - 1)) {
        for (; i + 4 <= count; i += 4)
            store(made + i, blendSpots({way.spot(i), way.spot(i + 1), way.spot(i + 2), way.spot(i + 3)}));
    }
    for (; i < count; i += 4) {
        Pixel around[4][4];
        const auto spot = [&](int k) {
            return way.isWithin(i + k) ? way.spot(i + k) : way.spotAtEdge(i + k, around[k]);
        };
        store(made + i, blendSpots({spot(0), spot(1), spot(2), spot(3)}));
    }
}

// How much of a pixel around `at` lies within 0..length.
float covered(float at, float length) {
    return std::clamp(std::min(at + .5f, length) - std::max(at - .5f, 0.f), 0.f, 1.f);
}

void coverRow(Pixel* made, int count, Vec2 size, Vec2 start, Vec2 step) {
    for (int i = 0; i < count; ++i) {
        const Vec2 at = start + step * float(i);
        made[i] = mix(0, ~Pixel{0}, unsigned(covered(at.x, size.x) * covered(at.y, size.y) * 256));
    }
}

constexpr int atOnce = 64;

void sampleOrCover(Pixel* made, int count, const Bitmap* bitmap, Vec2 size, Vec2 start, Vec2 step) {
    bitmap ? sampleRow(made, count, *bitmap, start, step) : coverRow(made, count, size, start, step);
}

// Whether only clear blocks lie between two places; beyond the edge all is clear.
bool isClear(const Bitmap& bitmap, Vec2 a, Vec2 b) {
    if (bitmap.blocks.empty()) return false;
    const auto block = [](float at, int length) {
        return int(std::clamp(at, 0.f, float(length - 1))) / Bitmap::blockSize;
    };
    const int left = block(std::min(a.x, b.x) - 1, bitmap.width),
              right = block(std::max(a.x, b.x) + 1, bitmap.width);
    const int last = block(std::max(a.y, b.y) + 1, bitmap.height);
    for (int y = block(std::min(a.y, b.y) - 1, bitmap.height); y <= last; ++y) {
        const auto* row = bitmap.blocks.data() + std::size_t(y) * bitmap.blocksAcross();
        if (std::any_of(row + left, row + right + 1, [](auto state) { return state != Bitmap::clear; }))
            return false;
    }
    return true;
}

// Cuts left..right to where `start + x step` lies within low..high.
void cutWhere(float start, float step, float low, float high, int& left, int& right) {
    if (std::abs(step) < 1e-6f) {
        if (start < low || start > high) right = left;
        return;
    }
    const float a = (low - start) / step, b = (high - start) / step;
    left = std::max(left, int(std::floor(std::clamp(std::min(a, b), -1e6f, 1e6f))));
    right = std::min(right, int(std::ceil(std::clamp(std::max(a, b), -1e6f, 1e6f))) + 1);
}

}  // namespace

void blendPixels(Pixel* to, const Pixel* from, int count, Tint tint) {
    if (tint.isNone()) return eachFour(to, from, count, [](Words s, Words t) { return over(s, t); });
    const Words factor = tintWords(tint);
    eachFour(to, from, count, [factor](Words s, Words t) { return over(part(s, factor), t); });
}

void fillPixels(Pixel* to, int count, Tint tint) {
    if (tint.alpha == 255) {
        std::fill(to, to + count, tint.pixel());
        return;
    }
    const Words colour = tintWords(tint);
    eachFour(to, to, count, [colour](Words, Words t) { return over(colour, t); });
}

void colourPixels(Pixel* to, const std::uint8_t* coverage, int count, Tint tint) {
    const Words colour = tintWords(tint);
    const auto some = [](Words pixels, Words of) { return pixels * (of + (of >> 7)) >> 8; };
    eachFour(to, coverage, count, [=](Words c, Words target) {
        const Words source = some(colour, c);
        return source + some(target, 255 - alphas(source));
    });
}

void warpPixels(Pixel* row, int y, int left, int right, const Quad& quad) {
    const Transform& t = quad.toSource;
    const Vec2 start = t({.5f, float(y) + .5f}), step{t.a, t.b};
    cutWhere(start.x, t.a, -1, quad.size.x + 1, left, right);
    cutWhere(start.y, t.b, -1, quad.size.y + 1, left, right);
    Pixel made[atOnce];
    for (; left < right; left += atOnce) {
        const int count = std::min(atOnce, right - left);
        const Vec2 from = start + step * float(left);
        if (quad.bitmap && isClear(*quad.bitmap, from, from + step * float(count))) continue;
        sampleOrCover(made, count, quad.bitmap.get(), quad.size, from, step);
        blendPixels(row + left, made, count, quad.tint);
    }
}

void cutPixels(Pixel* pixels, int y, int left, int right, const Shape& shape) {
    const Transform& t = shape.toSource;
    const Vec2 start = t({.5f, float(y) + .5f}), step{t.a, t.b};
    Pixel cover[atOnce];
    for (; left < right; left += atOnce) {
        const int count = std::min(atOnce, right - left);
        sampleOrCover(cover, count, shape.bitmap.get(), shape.size, start + step * float(left), step);
        for (int i = 0; i < count; ++i, ++pixels) {
            const unsigned alpha = cover[i] >> 24;
            *pixels = mix(0, *pixels, alpha + (alpha >> 7));
        }
    }
}

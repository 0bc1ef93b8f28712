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

template <class Change>
void eachFour(Pixel* to, const Pixel* from, int count, Change change) {
    int x = 0;
    for (; x + 4 <= count; x += 4) store(to + x, change(load(from + x), load(to + x)));
    if (x == count) return;
    Pixel source[4] = {}, target[4] = {};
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

// Four neighbours, weighed by the place between them.
inline Pixel blendOfFour(const Pixel* upper, const Pixel* lower, int u, int v) {
    const auto pair = [](const Pixel* from) {
        Half bytes;
        std::memcpy(&bytes, from, sizeof bytes);
        return __builtin_convertvector(bytes, HalfWords);
    };
    const HalfWords down = weights.down[v >> 8 & 255];
    const HalfWords column = (pair(upper) * (256 - down) + pair(lower) * down) >> 8;
    const HalfWords weighed = column * weights.across[u >> 8 & 255];
    const HalfWords sum = (weighed + __builtin_shufflevector(weighed, weighed, 4, 5, 6, 7, 4, 5, 6, 7)) >> 8;
    const auto bytes = __builtin_convertvector(sum, Half);
    Pixel pixel;
    std::memcpy(&pixel, &bytes, sizeof pixel);
    return pixel;
}

// Nothing lies beyond the edge, so that it comes out soft.
Pixel sampleAtEdge(const Bitmap& bitmap, int x, int y, int u, int v) {
    const auto at = [&](int i, int j) -> Pixel {
        return i < 0 || j < 0 || i >= bitmap.width || j >= bitmap.height ? 0 : bitmap.row(j)[i];
    };
    const Pixel upper[2] = {at(x, y), at(x + 1, y)}, lower[2] = {at(x, y + 1), at(x + 1, y + 1)};
    return blendOfFour(upper, lower, u, v);
}

// On a straight way all lies within the bitmap when its ends do.
void sampleRow(Pixel* made, int count, const Bitmap& bitmap, Vec2 start, Vec2 step) {
    int u = int((start.x - .5f) * onePixel), v = int((start.y - .5f) * onePixel);
    const int stepU = int(step.x * onePixel), stepV = int(step.y * onePixel);
    const auto isWithin = [&](std::int64_t i) {
        return std::uint64_t((u + i * stepU) >> 16) < std::uint64_t(bitmap.width - 1) &&
               std::uint64_t((v + i * stepV) >> 16) < std::uint64_t(bitmap.height - 1);
    };
    const bool isWhollyWithin = isWithin(0) && isWithin(count - 1);
    for (int i = 0; i < count; ++i, u += stepU, v += stepV) {
        if (isWhollyWithin || isWithin(0)) {
            const Pixel *upper = bitmap.row(v >> 16) + (u >> 16), *lower = upper + bitmap.width;
            made[i] = blendOfFour(upper, lower, u, v);
        } else {
            made[i] = sampleAtEdge(bitmap, u >> 16, v >> 16, u, v);
        }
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

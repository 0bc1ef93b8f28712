#include "engine/blend.h"

#include <algorithm>
#include <cmath>
#include <cstring>

// Vectors wider than the processor's only matter between files; here all is inlined.
#pragma clang diagnostic ignored "-Wpsabi"

namespace engine {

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

Pixel pixelOf(Tint t) { return Pixel(t.alpha) << 24 | t.red << 16 | t.green << 8 | t.blue; }

// (p (256 - f) + q f) / 256 for all four channels
Pixel mix(Pixel p, Pixel q, unsigned f) {
    constexpr Pixel mask = 0x00ff00ff;
    const Pixel low = ((p & mask) * (256 - f) + (q & mask) * f) >> 8 & mask;
    const Pixel high = ((p >> 8 & mask) * (256 - f) + (q >> 8 & mask) * f) & ~mask;
    return low | high;
}

Pixel sample(const Bitmap& bitmap, float u, float v) {
    const float left = std::floor(u - .5f), top = std::floor(v - .5f);
    const int x = int(left), y = int(top);
    const auto fx = unsigned((u - .5f - left) * 256), fy = unsigned((v - .5f - top) * 256);
    if (x >= 0 && y >= 0 && x + 1 < bitmap.width && y + 1 < bitmap.height) {
        const Pixel* p = bitmap.row(y) + x;
        return mix(mix(p[0], p[1], fx), mix(p[bitmap.width], p[bitmap.width + 1], fx), fy);
    }
    const auto at = [&](int i, int j) -> Pixel {  // nothing beyond the edge, so that it comes out soft
        return i < 0 || j < 0 || i >= bitmap.width || j >= bitmap.height ? 0 : bitmap.row(j)[i];
    };
    return mix(mix(at(x, y), at(x + 1, y), fx), mix(at(x, y + 1), at(x + 1, y + 1), fx), fy);
}

// How much of a pixel around `at` lies within 0..length.
float covered(float at, float length) {
    return std::clamp(std::min(at + .5f, length) - std::max(at - .5f, 0.f), 0.f, 1.f);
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

void blendRow(Pixel* to, const Pixel* from, int count, Tint tint) {
    if (tint.isNone()) return eachFour(to, from, count, [](Words s, Words t) { return over(s, t); });
    const Words factor = tintWords(tint);
    eachFour(to, from, count, [factor](Words s, Words t) { return over(part(s, factor), t); });
}

void fillRow(Pixel* to, int count, Tint tint) {
    if (tint.alpha == 255) {
        std::fill(to, to + count, pixelOf(tint));
        return;
    }
    const Words colour = tintWords(tint);
    eachFour(to, to, count, [colour](Words, Words t) { return over(colour, t); });
}

void warpRow(Pixel* row, int y, int left, int right, const Quad& quad) {
    const Transform& t = quad.toSource;
    const Vec2 start = t({.5f, float(y) + .5f});
    cutWhere(start.x, t.a, -1, quad.size.x + 1, left, right);
    cutWhere(start.y, t.b, -1, quad.size.y + 1, left, right);
    constexpr int chunk = 64;
    Pixel made[chunk];
    for (; left < right; left += chunk) {
        const int count = std::min(chunk, right - left);
        for (int i = 0; i < count; ++i) {
            const float u = start.x + t.a * float(left + i), v = start.y + t.b * float(left + i);
            if (quad.bitmap) {
                made[i] = sample(*quad.bitmap, u, v);
            } else {
                const float part = covered(u, quad.size.x) * covered(v, quad.size.y);
                made[i] = mix(0, ~Pixel{0}, unsigned(part * 256 + .5f));
            }
        }
        blendRow(row + left, made, count, quad.tint);
    }
}

}  // namespace engine

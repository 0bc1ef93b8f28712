#include "engine/blend.h"

#include <algorithm>
#include <cmath>
#include <cstring>

// Vectors wider than the processor's only matter between files; here all is inlined.
#pragma clang diagnostic ignored "-Wpsabi"

namespace engine {

namespace {

// Two pixels, to calculate with.
using Half = std::uint8_t __attribute__((vector_size(8)));
using HalfWords = std::uint16_t __attribute__((vector_size(16)));

// For each place between two pixels: their weights, of 256, and the lower one's for both.
struct Weights {
    HalfWords across[256], down[256];
    constexpr Weights() : across(), down() {
        for (int i = 0; i < 256; ++i) {
            const auto f = std::uint16_t(i), g = std::uint16_t(256 - i);
            across[i] = HalfWords{g, g, g, g, f, f, f, f};
            down[i] = HalfWords{f, f, f, f, f, f, f, f};
        }
    }
};
constinit const Weights weights;

}  // namespace

namespace usual {
#include "engine/blend_rows.h"
}  // namespace usual

// Processors of the last ten years take twice as many pixels at a time.
#ifdef __x86_64__
#pragma clang attribute push(__attribute__((target("avx2"))), apply_to = function)
namespace wide {
#include "engine/blend_rows.h"
}  // namespace wide
#pragma clang attribute pop
const bool isWide = __builtin_cpu_supports("avx2");
#else
namespace wide = usual;
const bool isWide = false;
#endif

void blendRow(Pixel* to, const Pixel* from, int count, Tint tint) {
    (isWide ? wide::blendPixels : usual::blendPixels)(to, from, count, tint);
}
void fillRow(Pixel* to, int count, Tint tint) {
    (isWide ? wide::fillPixels : usual::fillPixels)(to, count, tint);
}
void warpRow(Pixel* row, int y, int left, int right, const Quad& quad) {
    (isWide ? wide::warpPixels : usual::warpPixels)(row, y, left, right, quad);
}
void cutRow(Pixel* pixels, int y, int left, int right, const Shape& shape) {
    (isWide ? wide::cutPixels : usual::cutPixels)(pixels, y, left, right, shape);
}

}  // namespace engine

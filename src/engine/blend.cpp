#include "engine/blend.h"

#include <algorithm>
#include <cmath>
#include <cstring>

// Vectors wider than the processor's only matter between files; here all is inlined.
#pragma clang diagnostic ignored "-Wpsabi"

namespace engine {

namespace {

// Each number below 256 for all channels of two pixels: weights come sooner from here than spread out anew.
using TwoPixels = std::uint16_t __attribute__((vector_size(16)));
struct Weights {
    TwoPixels of[256];
    constexpr Weights() : of() {
        for (int i = 0; i < 256; ++i) {
            const auto f = std::uint16_t(i);
            of[i] = TwoPixels{f, f, f, f, f, f, f, f};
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
void colourRow(Pixel* to, const std::uint8_t* coverage, int count, Tint colour) {
    (isWide ? wide::colourPixels : usual::colourPixels)(to, coverage, count, colour);
}
void warpRow(Pixel* row, int y, int left, int right, const Quad& quad) {
    (isWide ? wide::warpPixels : usual::warpPixels)(row, y, left, right, quad);
}
void cutRow(Pixel* pixels, int y, int left, int right, const Shape& shape) {
    (isWide ? wide::cutPixels : usual::cutPixels)(pixels, y, left, right, shape);
}

}  // namespace engine

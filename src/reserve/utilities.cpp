/*
 * Free functions for weighted draws, crossing lines, comparing and mapping floats, and making or
 * cutting text. Both GetRandomWeight overloads add up the weights, draw a number up to that sum
 * from the engine's random source, and let one template find the weight it falls into.
 */
#include "reserve/utilities.h"

#include <cmath>
#include <limits>
#include <numeric>

#include "base/number_text.h"

namespace {

template <class Weight>
int indexAt(std::span<const Weight> weights, Weight drawn) {
    for (std::size_t i = 0; i < weights.size(); ++i) {
        // With weights 2, 3 and 5 and a draw of 4, the first weight is passed and leaves 2, which
        // is below 3, so the index is 1. A weight of 0 is never chosen, as the draw doesn't go
        // below 0.
        if (drawn < weights[i]) return static_cast<int>(i);
        drawn -= weights[i];
    }
    return -1;
}

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
bool isPart(float value) { return value >= 0 && value <= 1; }

}  // namespace

int GetRandomWeight(std::span<const float> weights) {
    if (weights.empty()) return -1;
    const float sum = std::accumulate(weights.begin(), weights.end(), 0.f);
    return indexAt(weights, static_cast<float>(randomSource().randomFloat(0, sum)));
}

int GetRandomWeight(std::span<const int> weights) {
    const int sum = std::accumulate(weights.begin(), weights.end(), 0);
    return sum > 0 ? indexAt(weights, randomSource().randomInt(0, sum)) : -1;
}

std::optional<Vec2> CheckCross(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2) {
    const Vec2 a = a2 - a1, b = b2 - b1, between = a1 - b1;
    const float turn = cross(a, b);
    // The cross product is 0 for parallel lines and also when one line has no length; dividing by
    // it would be meaningless.
    if (turn == 0) return {};
    // Each value is the crossing's place along its line, 0 at the start and 1 at the end, both
    // ends included. For (0,0)-(2,2) and (0,2)-(2,0), `turn` is -8 and alongB is -4 / -8 = .5,
    // which gives (1,1).
    const float alongB = cross(a, between) / turn, alongA = cross(b, between) / turn;
    if (!isPart(alongA) || !isPart(alongB)) return {};
    return b1 + b * alongB;
}

bool Approximately(float a, float b) {
    const float size = std::max(std::abs(a), std::abs(b));
    // The tolerance grows with the larger value. The tiny lower bound is there for 0 against 0,
    // which a strict comparison with 0 would call different.
    return std::abs(b - a) < std::max(1e-6f * size, 8 * std::numeric_limits<float>::denorm_min());
}

float Map(float value, float fromLow, float fromHigh, float toLow, float toHigh) {
    // Not clamped: 15 from 0..10 to 0..100 gives 150. The two ends of the first range must differ.
    return (value - fromLow) * (toHigh - toLow) / (fromHigh - fromLow) + toLow;
}

std::string GetReadableFileSize(std::int64_t bytes) {
    if (bytes < 1024) return std::to_string(bytes) + " bytes";
    double size = static_cast<double>(bytes) / 1024;
    const char* unit = " KB";
    for (const char* next : {" MB", " GB"}) {
        if (size < 1024) break;
        size /= 1024;
        unit = next;
    }
    return fixedNumber(size, 1) + unit;
}

std::vector<std::string> ExtractParams(std::string_view text, std::string_view key, char splitter) {
    const std::size_t at = text.find(key);
    return at == std::string_view::npos ? std::vector<std::string>() : split(text.substr(at), splitter);
}

#pragma once
// Small helpers that neither the language nor the engine has.
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/engine.h"
#include "engine/geometry.h"
#include "engine/names.h"

// The index of a weight drawn by chance; -1 when there is nothing to draw from.
int GetRandomWeight(std::span<const float> weights);
int GetRandomWeight(std::span<const int> weights);

// In place. Every item leaves its place: of two they always swap.
template <class T>
std::vector<T>& Shuffle(std::vector<T>& list) {
    for (auto last = static_cast<int>(list.size()) - 1; last > 0; --last) {
        std::swap(list[static_cast<std::size_t>(randomSource().randomInt(0, last))],
                  list[static_cast<std::size_t>(last)]);
    }
    return list;
}

// Where two lines from point to point cross; none when they don't, or run along each other.
std::optional<Vec2> CheckCross(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2);

bool Approximately(float a, float b);
// A value's place in one range, carried over to another.
float Map(float value, float fromLow, float fromHigh, float toLow, float toHigh);

std::string GetReadableFileSize(std::int64_t bytes);  // "1023 bytes", "1.5 KB"
// From the first occurrence of the key on, cut at each splitter; nothing when the key is absent.
std::vector<std::string> ExtractParams(std::string_view text, std::string_view key, char splitter);

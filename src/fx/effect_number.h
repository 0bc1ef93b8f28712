#pragma once
// Numbers of effect files: what nobody could draw is refused where it is read.
#include <cmath>

#include "base/json.h"

inline float drawable(double value) {
    if (!(std::abs(value) <= 1e6)) throw DocumentError("a number is out of range");
    return static_cast<float>(value);
}

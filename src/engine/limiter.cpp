#include "engine/limiter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/sound_stream.h"

namespace engine {

namespace {
constexpr int framesAhead = samplesPerSecond / 200;
constexpr float risePerFrame = 1 / (.08f * samplesPerSecond);
}  // namespace

Limiter::Limiter() : coming_(2 * framesAhead) {}

void Limiter::follow(float peak) {
    if (const float needed = ceiling / std::max(peak, ceiling); needed < 1) {
        hold_ = framesAhead + 1;
        lowest_ = std::min(lowest_, std::min(needed, gain_));
        fall_ = std::max(fall_, (gain_ - needed) / framesAhead);
    }
    if (hold_ > 0) {
        --hold_;
        gain_ = std::max(lowest_, gain_ - fall_);
        return;
    }
    gain_ = std::min(1.f, gain_ + risePerFrame);
    lowest_ = 1;
    fall_ = 0;
}

void Limiter::process(float* samples, int frames) {
    for (int i = 0; i < frames; ++i) {
        follow(std::max(std::abs(samples[2 * i]), std::abs(samples[2 * i + 1])));
        for (int ear = 0; ear < 2; ++ear)
            samples[2 * i + ear] = gain_ * std::exchange(coming_[place_ + ear], samples[2 * i + ear]);
        place_ = (place_ + 2) % coming_.size();
    }
}

}  // namespace engine

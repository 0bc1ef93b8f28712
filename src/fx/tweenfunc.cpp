#include "fx/tweenfunc.h"

#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace CC::tweenfunc {

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float overshoot = 1.70158f, wideOvershoot = overshoot * 1.525f;

float power(float base, int exponent) {
    float result = 1;
    for (; exponent > 0; --exponent) result *= base;
    return result;
}

// The first half of the curve, then the same upside down.
float powerInOut(float time, int exponent) {
    const float u = 2 * time;
    if (u < 1) return power(u, exponent) / 2;
    return 1 - power(2 - u, exponent) / 2;
}

float swing(float time, float period) { return std::sin((time - period / 4) * 2 * pi / period); }

float back(float time, float reach) { return time * time * ((reach + 1) * time - reach); }

}  // namespace

float linear(float time) { return time; }

float sineEaseIn(float time) { return 1 - std::cos(time * pi / 2); }
float sineEaseOut(float time) { return std::sin(time * pi / 2); }
float sineEaseInOut(float time) { return (1 - std::cos(pi * time)) / 2; }

float quadEaseIn(float time) { return power(time, 2); }
float quadEaseOut(float time) { return 1 - power(1 - time, 2); }
float quadEaseInOut(float time) { return powerInOut(time, 2); }
float cubicEaseIn(float time) { return power(time, 3); }
float cubicEaseOut(float time) { return 1 - power(1 - time, 3); }
float cubicEaseInOut(float time) { return powerInOut(time, 3); }
float quartEaseIn(float time) { return power(time, 4); }
float quartEaseOut(float time) { return 1 - power(1 - time, 4); }
float quartEaseInOut(float time) { return powerInOut(time, 4); }
float quintEaseIn(float time) { return power(time, 5); }
float quintEaseOut(float time) { return 1 - power(1 - time, 5); }
float quintEaseInOut(float time) { return powerInOut(time, 5); }

float expoEaseIn(float time) { return time == 0 ? 0 : std::exp2(10 * (time - 1)) - .001f; }
float expoEaseOut(float time) { return time == 1 ? 1 : 1 - std::exp2(-10 * time); }
float expoEaseInOut(float time) {
    const float u = 2 * time - 1;
    return u < 0 ? std::exp2(10 * u) / 2 : 1 - std::exp2(-10 * u) / 2;
}

float circEaseIn(float time) { return 1 - std::sqrt(1 - time * time); }
float circEaseOut(float time) { return std::sqrt(1 - (time - 1) * (time - 1)); }
float circEaseInOut(float time) {
    const float u = 2 * time;
    return u < 1 ? circEaseIn(u) / 2 : (circEaseOut(u - 1) + 1) / 2;
}

float elasticEaseIn(float time, float period) {
    if (time == 0 || time == 1) return time;
    return -std::exp2(10 * (time - 1)) * swing(time - 1, period);
}
float elasticEaseOut(float time, float period) {
    if (time == 0 || time == 1) return time;
    return std::exp2(-10 * time) * swing(time, period) + 1;
}
float elasticEaseInOut(float time, float period) {
    if (time == 0 || time == 1) return time;
    if (period == 0) period = .45f;
    const float v = 2 * time - 1;
    if (v < 0) return -std::exp2(10 * v) * swing(v, period) / 2;
    return std::exp2(-10 * v) * swing(v, period) / 2 + 1;
}

float backEaseIn(float time) { return back(time, overshoot); }
float backEaseOut(float time) { return 1 - back(1 - time, overshoot); }
float backEaseInOut(float time) {
    const float u = 2 * time;
    return u < 1 ? back(u, wideOvershoot) / 2 : 1 - back(2 - u, wideOvershoot) / 2;
}

float bounceTime(float time) {
    constexpr float height = 7.5625f, length = 2.75f;
    if (time < 1 / length) return height * time * time;
    const auto bounce = [time](float middle, float low) {
        const float u = time - middle / length;
        return height * u * u + low;
    };
    if (time < 2 / length) return bounce(1.5f, .75f);
    return time < 2.5f / length ? bounce(2.25f, .9375f) : bounce(2.625f, .984375f);
}
float bounceEaseIn(float time) { return 1 - bounceTime(1 - time); }
float bounceEaseOut(float time) { return bounceTime(time); }
float bounceEaseInOut(float time) {
    return time < .5f ? bounceEaseIn(2 * time) / 2 : (bounceTime(2 * time - 1) + 1) / 2;
}

float easeIn(float time, float rate) { return std::pow(time, rate); }
float easeOut(float time, float rate) { return std::pow(time, 1 / rate); }
float easeInOut(float time, float rate) {
    const float u = 2 * time;
    return u < 1 ? std::pow(u, rate) / 2 : 1 - std::pow(2 - u, rate) / 2;
}

float bezieratFunction(float a, float b, float c, float d, float t) {
    const float rest = 1 - t;
    return a * power(rest, 3) + 3 * b * t * power(rest, 2) + 3 * c * t * t * rest + d * power(t, 3);
}

float customEase(float time, std::span<const float> easingParam) {
    if (easingParam.empty()) return time;
    if (easingParam.size() < 8) throw std::invalid_argument("a custom ease needs eight numbers");
    return bezieratFunction(easingParam[1], easingParam[3], easingParam[5], easingParam[7], time);
}

float tweenTo(float time, TweenType type, std::span<const float> easingParam) {
    static constexpr std::array<float (*)(float), 31> curves{
        linear,         sineEaseIn,  sineEaseOut,  sineEaseInOut,  quadEaseIn,   quadEaseOut,
        quadEaseInOut,  cubicEaseIn, cubicEaseOut, cubicEaseInOut, quartEaseIn,  quartEaseOut,
        quartEaseInOut, quintEaseIn, quintEaseOut, quintEaseInOut, expoEaseIn,   expoEaseOut,
        expoEaseInOut,  circEaseIn,  circEaseOut,  circEaseInOut,  nullptr,      nullptr,
        nullptr,        backEaseIn,  backEaseOut,  backEaseInOut,  bounceEaseIn, bounceEaseOut,
        bounceEaseInOut};
    const float period = easingParam.empty() ? .3f : easingParam[0];
    if (type == CUSTOM_EASING) return customEase(time, easingParam);
    if (type == Elastic_EaseIn) return elasticEaseIn(time, period);
    if (type == Elastic_EaseOut) return elasticEaseOut(time, period);
    if (type == Elastic_EaseInOut) return elasticEaseInOut(time, period);
    const auto index = static_cast<std::size_t>(type);
    return index < curves.size() ? curves[index](time) : sineEaseInOut(time);
}

}  // namespace CC::tweenfunc

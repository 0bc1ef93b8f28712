#include "measure.h"

#include <algorithm>
#include <cmath>

namespace {

// A filter of second order over one channel.
struct Filter {
    double b0, b1, b2, a1, a2, x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    double operator()(double x) {
        const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1, x1 = x, y2 = y1, y1 = y;
        return y;
    }
};

// The two filters of the broadcasters' measure: the head's shape lifts the treble, and the bass counts
// little.
Filter trebleLift() {
    const double k = std::tan(M_PI * 1681.974450955533 / sampleRate), q = .7071752369554196;
    const double gain = std::pow(10, 3.999843853973347 / 20), part = std::pow(gain, .4996667741545416);
    const double a0 = 1 + k / q + k * k;
    return {(gain + part * k / q + k * k) / a0, 2 * (k * k - gain) / a0, (gain - part * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

Filter bassCut() {
    const double k = std::tan(M_PI * 38.13547087602444 / sampleRate), q = .5003270373238773;
    const double a0 = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

double decibels(double power) { return -.691 + 10 * std::log10(std::max(power, 1e-12)); }

std::vector<double> momentPowers(const Samples& samples) {
    const std::size_t frames = samples.size() / channels,
                      moment = std::min<std::size_t>(frames, sampleRate / 10);
    std::vector<double> sums(frames + 1);
    for (int channel = 0; channel < channels; ++channel) {
        Filter lift = trebleLift(), cut = bassCut();
        double sum = 0;
        for (std::size_t i = 0; i < frames; ++i) {
            const double value = cut(lift(samples[i * channels + channel]));
            sums[i + 1] += sum += value * value;
        }
    }
    std::vector<double> powers;
    for (std::size_t i = 0; moment > 0 && i + moment <= frames; i += std::max<std::size_t>(1, moment / 4))
        powers.push_back((sums[i + moment] - sums[i]) / moment);
    return powers;
}

double meanAbove(const std::vector<double>& powers, double least) {
    double sum = 0;
    int count = 0;
    for (const double power : powers)
        if (power >= least) sum += power, ++count;
    return count ? sum / count : 0;
}

}  // namespace

double loudness(const Samples& samples) {
    const std::vector<double> powers = momentPowers(samples);
    return decibels(meanAbove(powers, meanAbove(powers, 1e-7) / 10));
}

float peak(const Samples& samples) {
    float most = 0;
    for (const float sample : samples) most = std::max(most, std::abs(sample));
    return most;
}

double clickAtEnds(const Samples& samples, bool isLoop) {
    const std::size_t frames = samples.size() / channels,
                      near = std::min<std::size_t>(frames / 2, sampleRate / 100);
    double worst = 0;
    for (int channel = 0; channel < channels; ++channel) {
        auto at = [&](std::size_t i) { return samples[(i % frames) * channels + channel]; };
        double step = .004;  // below this nobody hears it
        for (std::size_t i = 1; i < near; ++i)
            step = std::max({step, std::abs(double(at(i)) - at(i - 1)),
                             std::abs(double(at(frames - i)) - at(frames - i - 1))});
        if (isLoop)
            worst = std::max(worst, std::abs(double(at(0)) - at(frames - 1)) / step);
        else
            worst = std::max(
                {worst, std::abs(at(0)) / .02, std::abs(at(frames - 1)) / .004});  // a stroke hides its start
    }
    return worst;
}

#include "nature.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>

namespace {

// The standard distributions differ from library to library, this one doesn't.
class Chance {
public:
    explicit Chance(double seed) : engine_(static_cast<unsigned>(seed * 7919 + 17)) { engine_.discard(3); }
    double between(double low, double high) {
        return low + (high - low) * static_cast<double>(engine_() - 1) / 2147483645.0;
    }

private:
    std::minstd_rand engine_;
};

// Waves from about -1 to 1, each half as long as the one before and `rough` times as high.
class Noise {
public:
    Noise(double seed, double rough) : rough_(rough) {
        Chance chance(seed);
        for (double& mark : marks_) mark = chance.between(-1, 1);
    }
    double at(double x) const {
        double sum = 0, height = 1;
        for (int octave = 0; octave < 5; ++octave, height *= rough_, x = 2 * x + 91) sum += height * wave(x);
        return sum;
    }

private:
    double wave(double x) const {
        const double whole = std::floor(x), part = x - whole, eased = part * part * (3 - 2 * part);
        const auto mark = [&](double n) { return marks_[static_cast<std::size_t>(n) % marks_.size()]; };
        return mark(whole) * (1 - eased) + mark(whole + 1) * eased;
    }
    std::array<double, 512> marks_;
    double rough_;
};

std::string ridge(const ReadNumber& number) {
    const Noise noise(number("seed", 1), number("rough", .45));
    const double top = number("top", 500), height = number("height", 60), wave = number("wave", 160);
    const double from = number("from", -16), to = number("to", 1382);
    std::string line = fmt::format("M{:.0f} 800", from);
    for (double x = from; x <= to; x += 4)
        line += fmt::format("L{:.0f} {:.1f}", x, top + height * (.5 - .5 * noise.at((x + 20) / wave)));
    return line + fmt::format("L{:.0f} 800Z", to);
}

// Small strokes around a middle, the lighter ones towards the sun in the upper right.
std::vector<std::string> leaves(const ReadNumber& number) {
    Chance chance(number("seed", 1));
    const double x = number("x", 0), y = number("y", 0), wide = number("wide", 60), high = number("high", 50);
    const double size = number("size", 10), tones = 6;
    std::vector<std::string> lines(static_cast<std::size_t>(tones));
    for (int i = 0, count = static_cast<int>(number("count", 160)); i < count; ++i) {
        const double angle = chance.between(0, 2 * std::numbers::pi),
                     far = std::pow(chance.between(0, 1), .55);
        const double dx = std::cos(angle) * far, dy = std::sin(angle) * far;
        const double bright = (dx * .6 - dy * .8) * .5 + .42 + chance.between(-.24, .24);
        const double turn = chance.between(0, 2 * std::numbers::pi), length = size * chance.between(.6, 1.25);
        const double cos = std::cos(turn) * length, sin = std::sin(turn) * length;
        const double px = x + dx * wide, py = y + dy * high;
        lines[static_cast<std::size_t>(std::clamp(bright * tones, 0., tones - 1))] +=
            fmt::format("M{:.1f} {:.1f}Q{:.1f} {:.1f} {:.1f} {:.1f}Q{:.1f} {:.1f} {:.1f} {:.1f}", px - cos,
                        py - sin, px - sin * .84, py + cos * .84, px + cos, py + sin, px + sin * .84,
                        py - cos * .84, px - cos, py - sin);
    }
    return lines;
}

// Bent blades that stand in clumps.
std::vector<std::string> grass(const ReadNumber& number) {
    Chance chance(number("seed", 1));
    const double left = number("left", 0), right = number("right", 1366), y = number("y", 690);
    const double high = number("high", 24), thick = number("thick", 3.4);
    std::vector<std::string> lines(4);
    for (int clump = 0, count = static_cast<int>(number("count", 12)); clump < count; ++clump) {
        const double middle = chance.between(left, right), foot = y + chance.between(-6, 6);
        for (int blade = 0; blade < 13; ++blade) {
            const double x = middle + chance.between(-.4, .4) * high, tall = high * chance.between(.45, 1);
            const double bend = tall * chance.between(-.5, .5);
            lines[static_cast<std::size_t>(chance.between(0, 3.99))] +=
                fmt::format("M{:.1f} {:.1f}Q{:.1f} {:.1f} {:.1f} {:.1f}Q{:.1f} {:.1f} {:.1f} {:.1f}Z",
                            x - thick / 2, foot, x, foot - tall * .6, x + bend, foot - tall, x + thick * .6,
                            foot - tall * .5, x + thick / 2, foot);
        }
    }
    return lines;
}

}  // namespace

bool isNature(std::string_view kind) { return kind == "ridge" || kind == "leaves" || kind == "grass"; }

std::vector<std::string> drawNature(std::string_view kind, const ReadNumber& number) {
    if (kind == "ridge") return {ridge(number)};
    return kind == "leaves" ? leaves(number) : grass(number);
}

// The random source against the tests that gaming devices must pass: on drawn stops, at the 99 per cent
// level. A true source fails each of them in one series of a hundred, so many series are judged together.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "machines/spin/strips.h"

namespace {

constexpr int draws = 10'000, series = 300;
constexpr double z99 = 2.5758;  // two-sided

using Stops = std::vector<int>;

Stops drawStops(Random& random, int length) {
    Stops stops(draws);
    for (int& stop : stops) stop = drawStop(random, length, StopRange::All);
    return stops;
}

// Are all stops equally frequent? The bound is the usual cube approximation of the chi-square distribution.
bool passesChiSquare(const Stops& stops, int length) {
    std::vector<int> counts(length);
    for (const int stop : stops) ++counts[stop];
    const double expected = double(draws) / length, freedom = length - 1;
    double sum = 0;
    for (const int count : counts) sum += (count - expected) * (count - expected) / expected;
    const double root = 1 - 2 / (9 * freedom) + 2.3263 * std::sqrt(2 / (9 * freedom));
    return sum <= freedom * root * root * root;
}

// Do high and low stops alternate as often as chance has it?
bool passesRuns(const Stops& stops, int length) {
    const auto isHigh = [&](int stop) { return stop >= length / 2; };
    const double high = double(std::ranges::count_if(stops, isHigh)), low = draws - high;
    double runs = 1;
    for (int i = 1; i < draws; ++i) runs += isHigh(stops[i]) != isHigh(stops[i - 1]);
    const double product = 2 * high * low, expected = product / draws + 1;
    const double variance = product * (product - draws) / (double(draws) * draws * (draws - 1.0));
    return std::abs(runs - expected) <= z99 * std::sqrt(variance);
}

// Does a stop tell anything about the next?
bool passesSerialCorrelation(const Stops& stops, int) {
    const double mean = std::accumulate(stops.begin(), stops.end(), 0.0) / draws;
    double shared = 0, own = 0;
    for (int i = 0; i < draws; ++i) {
        shared += (stops[i] - mean) * (stops[(i + 1) % draws] - mean);
        own += (stops[i] - mean) * (stops[i] - mean);
    }
    return std::abs(shared / own) <= z99 / std::sqrt(double(draws));
}

using Test = bool (*)(const Stops&, int);
const std::pair<const char*, Test> tests[] = {
    {"chi-square", passesChiSquare}, {"runs", passesRuns}, {"serial correlation", passesSerialCorrelation}};

TEST(Chance, drawnStopsPassAtTheNinetyNinePercentLevel) {
    for (const int length : {8, 31, 32, 97})
        for (const auto& [name, passes] : tests) {
            int failures = 0;
            for (int seed = 1; seed <= series; ++seed) {
                Random random(seed);
                failures += !passes(drawStops(random, length), length);
            }
            // Three of 300 are expected; more than ten come once in several thousand runs of this test.
            EXPECT_LE(failures, 10) << name << ", strips of " << length;
        }
}

// Sources with the flaws that the three tests are for.
struct Favouring : Random {
    using Random::Random;
    int randomInt(int low, int high) override {
        return Random::randomInt(0, 10) ? Random::randomInt(low, high) : low;
    }
};
struct Repeating : Random {
    using Random::Random;
    int last = 0;
    int randomInt(int low, int high) override {
        return Random::randomInt(0, 10) ? last = Random::randomInt(low, high) : last;
    }
};

TEST(Chance, flawedSourcesFail) {
    Favouring favouring(1);
    EXPECT_FALSE(passesChiSquare(drawStops(favouring, 32), 32));
    Repeating repeating(1);
    const Stops stops = drawStops(repeating, 32);
    EXPECT_FALSE(passesRuns(stops, 32));
    EXPECT_FALSE(passesSerialCorrelation(stops, 32));
}

}  // namespace

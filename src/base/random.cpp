#include "base/random.h"

#include <fmt/format.h>
#include <unistd.h>

#include <stdexcept>

namespace {

// Not std::random_device: opening one costs more than a whole spin, and each spin has a new id.
std::uint64_t systemWord() {
    std::uint64_t word = 0;
    if (getentropy(&word, sizeof word) != 0) throw std::runtime_error("the system gives no random numbers");
    return word;
}

// Spreads one seed over the whole state, so that near seeds give unrelated series.
std::uint64_t spread(std::uint64_t& seed) {
    std::uint64_t word = seed += 0x9e3779b97f4a7c15;
    word = (word ^ (word >> 30)) * 0xbf58476d1ce4e5b9;
    word = (word ^ (word >> 27)) * 0x94d049bb133111eb;
    return word ^ (word >> 31);
}

}  // namespace

Random::Random() : state_{systemWord(), systemWord(), systemWord(), systemWord() | 1} {}

Random::Random(std::uint64_t seed) {
    for (auto& word : state_) word = spread(seed);
}

int Random::randomInt(int low, int high) {
    if (high <= low) return low;
    // Multiply and take the upper half; the few draws that would favour low values are drawn again.
    const auto range = static_cast<std::uint32_t>(static_cast<std::int64_t>(high) - low);
    std::uint64_t product = (next() >> 32) * range;
    if (auto rest = static_cast<std::uint32_t>(product); rest < range) {
        const std::uint32_t refused = -range % range;
        while (rest < refused) {
            product = (next() >> 32) * range;
            rest = static_cast<std::uint32_t>(product);
        }
    }
    return static_cast<int>(low + static_cast<std::int64_t>(product >> 32));
}

double Random::randomFloat(double low, double high) {
    constexpr double steps = (1ULL << 53) - 1;
    return low + (high - low) * (static_cast<double>(next() >> 11) / steps);
}

std::string newGuid() {
    const std::uint64_t a = (systemWord() & ~0xf000ULL) | 0x4000,
                        b = (systemWord() & ~(3ULL << 62)) | (2ULL << 62);
    return fmt::format("{:08x}-{:04x}-{:04x}-{:04x}-{:012x}", a >> 32, (a >> 16) & 0xffff, a & 0xffff,
                       b >> 48, b & 0xffffffffffff);
}

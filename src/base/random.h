#pragma once
// The one source of chance. Game code asks for it by reference, so that a test can seed it or script every
// draw.
#include <array>
#include <cstdint>
#include <string>

class Random {
public:
    Random();  // seeded from the system
    explicit Random(std::uint64_t seed);
    virtual ~Random() = default;

    // Uniform in [low, high); `low` when high <= low, as for a strip of one symbol.
    virtual int randomInt(int low, int high);
    // Uniform, both ends possible.
    virtual double randomFloat(double low, double high);

    std::uint64_t next() {
        const std::uint64_t result = rotate(state_[1] * 5, 7) * 9, shifted = state_[1] << 17;
        state_[2] ^= state_[0];
        state_[3] ^= state_[1];
        state_[1] ^= state_[2];
        state_[0] ^= state_[3];
        state_[2] ^= shifted;
        state_[3] = rotate(state_[3], 45);
        return result;
    }

private:
    static std::uint64_t rotate(std::uint64_t value, int by) { return (value << by) | (value >> (64 - by)); }
    std::array<std::uint64_t, 4> state_;
};

// A name that nobody else has, from the system's randomness: 8-4-4-4-12 hexadecimal digits.
std::string newGuid();

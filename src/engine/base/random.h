#pragma once

#include <cstddef>
#include <cstdint>
#include <random>
#include <string>

namespace engine {

// A stream of random numbers. Gameplay that must not be disturbed by others, or be repeatable, has one of its own.
class Random {
public:
    Random();  // differs from run to run
    explicit Random(std::uint64_t seed) : generator_(seed) {}

    // The session's common stream. Main thread only.
    static Random& common();

    // The upper bound is left out. An empty range gives `min` and draws nothing.
    int range(int min, int max);
    // Both ends are possible.
    float range(float min, float max);
    float value() { return range(0.0f, 1.0f); }
    std::uint64_t bits() { return generator_(); }

private:
    std::mt19937_64 generator_;
};

// Bytes and numbers that nobody can foretell. From any thread.
void strongRandom(void* bytes, std::size_t count);
std::uint32_t strongRandom(std::uint32_t bound);  // from 0 up to, without, the bound

// A new identifier of 32 lower-case hexadecimal digits. From any thread.
std::string newId32();

}  // namespace engine

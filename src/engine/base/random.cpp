/*
 * Two sources of chance: a generator with a strong seed behind Random, which common() shares
 * within the session, and strongRandom(), which asks OpenSSL each time and throws when that fails.
 */
#include "engine/base/random.h"

#include <openssl/rand.h>

#include "engine/base/error.h"
#include "engine/base/guid.h"
#include "engine/base/session.h"

namespace engine {

Random::Random() {
    std::uint32_t numbers[8];
    strongRandom(numbers, sizeof numbers);
    std::seed_seq seed(std::begin(numbers), std::end(numbers));
    generator_.seed(seed);
}

Random& Random::common() {
    return Session::current().get<Random>();
}

int Random::range(int min, int max) {
    // `max` itself is never drawn, and an empty range gives `min`.
    if (max <= min) return min;
    return std::uniform_int_distribution<int>(min, max - 1)(generator_);
}

float Random::range(float min, float max) {
    // 24 bits fill a float's digits, so that the last step is exactly `max`.
    constexpr std::uint64_t steps = (1u << 24) - 1;
    const double share = static_cast<double>(generator_() >> 40) / static_cast<double>(steps);
    // Reckoned in double, since max - min can overflow a float.
    return static_cast<float>(min + (static_cast<double>(max) - min) * share);
}

void strongRandom(void* bytes, std::size_t count) {
    if (RAND_bytes(static_cast<unsigned char*>(bytes), static_cast<int>(count)) != 1) {
        throw Error("The system gives no random numbers.");
    }
}

std::uint32_t strongRandom(std::uint32_t bound) {
    if (bound < 2) return 0;
    // The last numbers would make the lowest results likelier.
    const std::uint32_t end = UINT32_MAX - UINT32_MAX % bound;
    // For a bound of 10, `end` is 4294967290, a multiple of 10; the six numbers from there on are
    // drawn again.
    std::uint32_t number = 0;
    do {
        strongRandom(&number, sizeof number);
    } while (number >= end);
    return number % bound;
}

std::string newId32() {
    return Guid::random().text();
}

}  // namespace engine

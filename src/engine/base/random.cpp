#include "engine/base/random.h"

#include <unistd.h>

#include <cerrno>

#include "engine/base/error.h"
#include "engine/base/session.h"

namespace engine {

Random::Random() {
    std::random_device device;
    std::seed_seq seed{device(), device(), device(), device()};
    generator_.seed(seed);
}

Random& Random::common() {
    return Session::current().get<Random>();
}

int Random::range(int min, int max) {
    if (max <= min) return min;
    return std::uniform_int_distribution<int>(min, max - 1)(generator_);
}

float Random::range(float min, float max) {
    // 24 bits fill a float's digits, so that the last step is exactly `max`.
    constexpr std::uint64_t steps = (1u << 24) - 1;
    const double share = static_cast<double>(generator_() >> 40) / static_cast<double>(steps);
    return static_cast<float>(min + (static_cast<double>(max) - min) * share);
}

std::string newId32() {
    unsigned char bytes[16];
    if (getentropy(bytes, sizeof bytes) != 0)
        throw Error(ErrorKind::IO, "The system gives no random numbers.", {}, errno);
    std::string id;
    for (const unsigned char byte : bytes) {
        id += "0123456789abcdef"[byte >> 4];
        id += "0123456789abcdef"[byte & 15];
    }
    return id;
}

}  // namespace engine

#include "engine/tween/smooth.h"

#include <cmath>

namespace engine {

float smoothDamp(float value, float target, float& velocity, float smoothTime, float deltaTime) {
    constexpr float close = 1e-4f;
    const float stiffness = 2 / std::fmax(smoothTime, close);
    const float left = value - target;
    const float push = (velocity + stiffness * left) * deltaTime;
    const float decay = std::exp(-stiffness * deltaTime);
    velocity = (velocity - stiffness * push) * decay;
    const float next = (left + push) * decay;
    const bool hasArrived = std::abs(next) < close && std::abs(velocity) < close * stiffness;
    if (!hasArrived && next * left >= 0) return target + next;
    velocity = 0;
    return target;
}

}  // namespace engine

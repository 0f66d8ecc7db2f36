#pragma once

namespace engine {

// Follows a target like a critically damped spring: quick at first, without overshoot, in about
// `smoothTime` seconds. Call it each frame with the same `velocity`, which it keeps for itself. Lands
// exactly on the target.
float smoothDamp(float value, float target, float& velocity, float smoothTime, float deltaTime);

}  // namespace engine

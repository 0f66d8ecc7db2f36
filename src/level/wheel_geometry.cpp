/*
 * Works out where the letters of a wheel stand, first evenly round a circle, then in a random
 * order of those places.
 */
#include "level/wheel_geometry.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace Kestrova::Tillwick::Presentation {

std::vector<engine::Vec2> CirclePositions(int count, float radius) {
    std::vector<engine::Vec2> positions;
    for (int i = 0; i < count; ++i) {
        // With count 4 and radius 100, i = 1 is a quarter turn and gives (-100, 0), left of the
        // centre.
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(count);
        positions.push_back(engine::Vec2{-std::sin(angle), std::cos(angle)} * radius);
    }
    return positions;
}

std::vector<engine::Vec2> ShuffledPositions(std::vector<engine::Vec2> positions, engine::Vec2 firstLetter,
                                            const std::function<int(int)>& random) {
    const int count = static_cast<int>(positions.size());
    if (count < 2) return positions;
    const auto swap = [&](int a, int b) {
        std::swap(positions[static_cast<std::size_t>(a)], positions[static_cast<std::size_t>(b)]);
    };
    for (int i = 0; i < 10 * count; ++i) {
        const int a = random(count), b = random(count);
        swap(a, b);
    }
    // random(count - 1) gives 0 to count - 2, so the partner is 1 to count - 1, never place 0
    // itself.
    if ((positions[0] - firstLetter).length() < 1) swap(0, 1 + random(count - 1));
    return positions;
}

}  // namespace Kestrova::Tillwick::Presentation

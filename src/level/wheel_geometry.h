#pragma once

#include <functional>
#include <vector>

#include "engine/base/geometry.h"

namespace Kestrova::Tillwick::Presentation {

// The places of `count` letters on a circle: the first at the top, the others counter-clockwise.
std::vector<engine::Vec2> CirclePositions(int count, float radius);

// A random order of the places in which the first letter always moves away from `firstLetter`, where it stands now.
// `random(n)` draws from 0 to n - 1.
std::vector<engine::Vec2> ShuffledPositions(std::vector<engine::Vec2> positions, engine::Vec2 firstLetter,
                                            const std::function<int(int)>& random);

}  // namespace Kestrova::Tillwick::Presentation

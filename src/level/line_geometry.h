#pragma once

#include <vector>

#include "engine/base/geometry.h"

namespace Crossloom {

std::vector<engine::Vec2> WithoutRepeats(const std::vector<engine::Vec2>& points);

// `count` points, evenly spaced in the length of the polyline, on the natural cubic spline through the given ones. No
// two neighbours may be equal.
std::vector<engine::Vec2> SmoothLine(const std::vector<engine::Vec2>& points, int count);

}  // namespace Crossloom

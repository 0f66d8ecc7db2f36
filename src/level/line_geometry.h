#pragma once

#include <vector>

#include "engine/base/geometry.h"

namespace Crossloom {

// A thick line with round ends and joints, as triangles: three points each.
struct LineShape {
    float thickness = 10;    // to each side of the line; also the radius of ends and joints
    int lineRoundness = 12;  // triangles in a semicircle or joint; 0 draws neither ends nor joints
    bool cubicSpline = false;
};

std::vector<engine::Vec2> WithoutRepeats(const std::vector<engine::Vec2>& points);

// `count` points, evenly spaced in the length of the polyline, on the natural cubic spline through the given ones.
std::vector<engine::Vec2> SmoothLine(const std::vector<engine::Vec2>& points, int count);

std::vector<engine::Vec2> LineTriangles(const std::vector<engine::Vec2>& points, const LineShape& shape);

}  // namespace Crossloom

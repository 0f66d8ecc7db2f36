#include "level/line_geometry.h"

#include <cmath>
#include <numbers>

namespace Crossloom {
namespace {

using engine::Vec2;

Vec2 Rotated(Vec2 v, float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {v.x * c - v.y * s, v.x * s + v.y * c};
}

// A fan about `center` that starts at `center + arm` and turns by `angle`.
void AddFan(std::vector<Vec2>& triangles, Vec2 center, Vec2 arm, float angle, int count) {
    Vec2 from = center + arm;
    for (int i = 1; i <= count; ++i) {
        const Vec2 to = center + Rotated(arm, angle * static_cast<float>(i) / static_cast<float>(count));
        triangles.insert(triangles.end(), {center, from, to});
        from = to;
    }
}

// The second derivatives of the natural cubic spline through (t, values).
std::vector<double> SplineCurvature(const std::vector<double>& t, const std::vector<double>& values) {
    const std::size_t n = t.size();
    std::vector<double> curvature(n, 0.0), upper(n, 0.0), right(n, 0.0);
    for (std::size_t i = 1; i + 1 < n; ++i) {
        const double before = t[i] - t[i - 1], after = t[i + 1] - t[i];
        const double slopeChange = (values[i + 1] - values[i]) / after - (values[i] - values[i - 1]) / before;
        const double pivot = 2 * (before + after) - before * upper[i - 1];
        upper[i] = after / pivot;
        right[i] = (6 * slopeChange - before * right[i - 1]) / pivot;
    }
    for (std::size_t i = n - 1; i-- > 1;) curvature[i] = right[i] - upper[i] * curvature[i + 1];
    return curvature;
}

double SplineAt(const std::vector<double>& t, const std::vector<double>& values,
                const std::vector<double>& curvature, std::size_t segment, double at) {
    const double width = t[segment + 1] - t[segment];
    const double a = (t[segment + 1] - at) / width, b = (at - t[segment]) / width;
    return a * values[segment] + b * values[segment + 1] +
           ((a * a * a - a) * curvature[segment] + (b * b * b - b) * curvature[segment + 1]) * width * width /
               6;
}

}  // namespace

std::vector<Vec2> WithoutRepeats(const std::vector<Vec2>& points) {
    std::vector<Vec2> kept;
    for (const Vec2 point : points) {
        if (kept.empty() || kept.back() != point) kept.push_back(point);
    }
    return kept;
}

std::vector<Vec2> SmoothLine(const std::vector<Vec2>& points, int count) {
    std::vector<double> length{0}, x, y;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (i > 0) length.push_back(length.back() + (points[i] - points[i - 1]).length());
        x.push_back(points[i].x);
        y.push_back(points[i].y);
    }
    const std::vector<double> bendX = SplineCurvature(length, x), bendY = SplineCurvature(length, y);
    std::vector<Vec2> smooth;
    std::size_t segment = 0;
    for (int i = 0; i < count; ++i) {
        const double at = length.back() * i / (count - 1);
        while (segment + 2 < length.size() && at > length[segment + 1]) ++segment;
        smooth.push_back({static_cast<float>(SplineAt(length, x, bendX, segment, at)),
                          static_cast<float>(SplineAt(length, y, bendY, segment, at))});
    }
    return smooth;
}

std::vector<Vec2> LineTriangles(const std::vector<Vec2>& points, const LineShape& shape) {
    std::vector<Vec2> triangles;
    if (points.size() < 2) return triangles;
    constexpr float halfTurn = std::numbers::pi_v<float>;
    Vec2 sideBefore;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vec2 from = points[i], to = points[i + 1];
        const Vec2 direction = (to - from) / (to - from).length();
        const Vec2 side = Vec2{-direction.y, direction.x} * shape.thickness;
        if (i == 0) {
            AddFan(triangles, from, side, halfTurn, shape.lineRoundness);
        } else if (shape.lineRoundness > 0) {
            // The gap opens on the outer side of the turn.
            const float turn = std::atan2(sideBefore.x * side.y - sideBefore.y * side.x,
                                          sideBefore.x * side.x + sideBefore.y * side.y);
            const Vec2 outer = turn > 0 ? -sideBefore : sideBefore;
            AddFan(triangles, from, outer, turn, shape.cubicSpline ? 1 : shape.lineRoundness);
        }
        triangles.insert(triangles.end(),
                         {from + side, from - side, to + side, from - side, to - side, to + side});
        sideBefore = side;
    }
    AddFan(triangles, points.back(), -sideBefore, halfTurn, shape.lineRoundness);
    return triangles;
}

}  // namespace Crossloom

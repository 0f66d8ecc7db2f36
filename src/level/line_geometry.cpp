/*
 * Turns a polyline into a smooth curve. SmoothLine takes the running length along the points as
 * the parameter, fits one spline to x and one to y, and reads both at even steps of that length.
 * WithoutRepeats prepares its input, since two equal neighbours would make a segment of zero
 * length and a division by zero.
 */
#include "level/line_geometry.h"

namespace Crossloom {
namespace {

using engine::Vec2;

// The second derivatives of the natural cubic spline through (t, values).
std::vector<double> SplineCurvature(const std::vector<double>& t, const std::vector<double>& values) {
    const std::size_t n = t.size();
    std::vector<double> curvature(n, 0.0), upper(n, 0.0), right(n, 0.0);
    // Forward pass over the tridiagonal system. The ends keep a curvature of zero, which is what
    // makes the spline natural, so two points give a straight line.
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

// Needs at least two points and a count of two or more.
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
        // With lengths 0, 5, 11 and a count of 12, the step is 1: position 5 still belongs to
        // segment 0, position 6 to segment 1. Positions only grow, so the segment never has to go
        // back.
        const double at = length.back() * i / (count - 1);
        while (segment + 2 < length.size() && at > length[segment + 1]) ++segment;
        smooth.push_back({static_cast<float>(SplineAt(length, x, bendX, segment, at)),
                          static_cast<float>(SplineAt(length, y, bendY, segment, at))});
    }
    return smooth;
}

}  // namespace Crossloom

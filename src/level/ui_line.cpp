/*
 * Keeps the points of a line and turns them into a mesh, which stays empty below two points.
 */
#include "level/ui_line.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "level/line_geometry.h"

namespace Crossloom {

ENGINE_DESCRIBE(UILine) {
    FIELD(thickness);
    FIELD(cubicSpline);
    FIELD(cubicSplinePoints);
}

void UILine::SetPoints(const std::vector<engine::Vec2>& points) {
    linePoints = WithoutRepeats(points);
    // Two points stay straight; five points with cubicSplinePoints at 0 ask for five, never fewer
    // than came in.
    if (cubicSpline && linePoints.size() >= 3) {
        linePoints = SmoothLine(linePoints, std::max(cubicSplinePoints, static_cast<int>(linePoints.size())));
    }
    markChanged();
}

void UILine::build(engine::Mesh& mesh) {
    if (linePoints.size() >= 2) mesh.addLine(linePoints, 2 * thickness, engine::Color::white());
}

}  // namespace Crossloom

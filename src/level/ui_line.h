#pragma once

#include <vector>

#include "engine/draw/graphic.h"

namespace Crossloom {

// The thick line that joins the selected letters, with round ends and joints, smoothed into a curve when asked.
class UILine final : public engine::Graphic {
    ENGINE_TYPE(UILine, engine::Graphic)

public:
    const std::vector<engine::Vec2>& LinePoints() const { return linePoints; }
    void SetPoints(const std::vector<engine::Vec2>& points);

protected:
    void build(engine::Mesh& mesh) override;

private:
    float thickness = 10;  // half of the line's width
    bool cubicSpline = false;
    int cubicSplinePoints = 0;
    std::vector<engine::Vec2> linePoints;
};

}  // namespace Crossloom

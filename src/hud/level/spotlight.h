#pragma once

#include "engine/draw/graphic.h"

namespace Kestrova::Tillwick::Presentation {

// Darkens everything but a circle, through which the eye and the finger reach what lies behind. The circle fills the
// node's width; the dark around it has no end.
class Spotlight final : public engine::Graphic {
    ENGINE_TYPE(Spotlight, engine::Graphic)

public:
    bool takesTouchAt(engine::Vec2 point) const override;

protected:
    void build(engine::Mesh& mesh) override;

private:
    float softness = 24;  // width of the edge
};

}  // namespace Kestrova::Tillwick::Presentation

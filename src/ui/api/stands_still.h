#pragma once

#include "engine/scene/component.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick::Presentation {

// For what is filled anew where the player has just tapped, such as a shelf, or a row that moves up: it takes no tap until
// it has stood still for a second, or his second tap would buy what he hasn't seen yet.
class StandsStill final : public engine::Component {
    ENGINE_TYPE(StandsStill, engine::Component)

public:
    static void Await(engine::Node& node);
    void update() override;

private:
    engine::Ref<engine::CanvasGroup> _group;
    engine::Vec3 _place, _scale;
    double _since = 0;
};

}  // namespace Kestrova::Tillwick::Presentation

#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/tween/tween.h"

namespace Kestrova::Tillwick {

// An ant that carries a letter to a cell, and runs home.
class AntBehaviourComponent final : public engine::Component {
    ENGINE_TYPE(AntBehaviourComponent, engine::Component)

public:
    // The whole way takes `lifetime` seconds; then it is switched off.
    void SetAntToHisDestiny(engine::Vec3 start, const engine::Node& target, engine::Vec3 dyingPoint,
                            float lifetime, const std::string& letter);

    void update() override;
    void disabled() override { _life.kill(); }

private:
    void Face(engine::Vec3 point, float seconds);

    engine::Ref<engine::Text> letterText;
    engine::Ref<engine::Node> letterGO, _body;
    engine::Tween _life;
    float _step = 0;
};

}  // namespace Kestrova::Tillwick

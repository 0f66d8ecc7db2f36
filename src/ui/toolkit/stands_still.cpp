/*
 * Makes a node deaf to input until it has rested for a second. Await switches off its canvas
 * group, adding component and group where they lack, and update switches the group on again.
 */
#include "ui/api/stands_still.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StandsStill) {}

void StandsStill::Await(engine::Node& node) {
    engine::Ref<StandsStill> waiting = node.get<StandsStill>();
    if (!waiting) waiting = &node.add<StandsStill>();
    if (!waiting->_group) waiting->_group = node.get<engine::CanvasGroup>();
    if (!waiting->_group) waiting->_group = &node.add<engine::CanvasGroup>();
    waiting->_group->setInteractable(false);
    waiting->_since = engine::Session::current().clock().time();
}

void StandsStill::update() {
    if (!_group || _group->isInteractable()) return;
    const double now = engine::Session::current().clock().time();
    const engine::Vec3 place = node().position(), scale = node().worldScale();
    // Either change starts the second anew: a slide last seen moving at 3.0 is released at 4.0.
    if (place != std::exchange(_place, place) || scale != std::exchange(_scale, scale)) _since = now;
    if (now - _since >= 1) _group->setInteractable(true);
}

}  // namespace Kestrova::Tillwick::Presentation

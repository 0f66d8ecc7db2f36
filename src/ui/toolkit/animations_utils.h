#pragma once

#include <functional>

#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

// The two ways in which things arrive and leave. Both are harmless on a node that is gone, and then don't call back.
class AnimationsUtils {
public:
    // Grows from nothing a little past the final scale and settles there.
    static void PlayScalarShow(engine::Node* node, float duration, float finalScale = 1, float delay = 0,
                               std::function<void()> callback = {});
    // Grows a little, then shrinks away. Stops what moves the node meanwhile.
    static void PlayScalarHide(engine::Node* node, float duration, float delay = 0,
                               std::function<void()> callback = {});
};

}  // namespace Kestrova::Tillwick::Presentation

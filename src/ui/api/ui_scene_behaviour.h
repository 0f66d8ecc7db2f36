#pragma once

#include "engine/scene/node.h"
#include "engine/ui/canvas_group.h"

namespace Marrowtap {

// The base of components that stand on a rectangle of a canvas.
class UISceneBehaviour : public engine::Component {
    ENGINE_TYPE(UISceneBehaviour, engine::Component)

public:
    // None unless the node is one.
    engine::RectTransform* RectT() const;
    // The node's own, added at the first call when it has none.
    engine::CanvasGroup& CG();

private:
    engine::Ref<engine::CanvasGroup> _canvasGroup;
};

}  // namespace Marrowtap

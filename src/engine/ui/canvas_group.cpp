/*
 * Combines the canvas groups around a node into one effect: opacities multiply, and both switches
 * hold only if every counted group has them on. The same rule runs downwards in inside, for a walk
 * through the tree, and upwards in at, for a single node.
 */
#include "engine/ui/canvas_group.h"

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace engine {

ENGINE_DESCRIBE(CanvasGroup) {
    FIELD_AS(alpha_, "alpha");
    FIELD_AS(interactable_, "interactable");
    FIELD_AS(blocksTouches_, "blocksTouches");
    FIELD_AS(ignoresParents_, "ignoresParents");
}

ENGINE_DESCRIBE(RectMask) {}

CanvasGroup::Effect CanvasGroup::inside(const Effect& outer) const {
    if (ignoresParents_) return {alpha_, interactable_, blocksTouches_};
    return {outer.alpha * alpha_, outer.interactable && interactable_, outer.blocksTouches && blocksTouches_};
}

CanvasGroup::Effect CanvasGroup::at(const Node& node) {
    Effect effect;
    // From the inside out, so that it may stop at a group that ignores those around it.
    for (const Node* step = &node; step; step = step->parent()) {
        const CanvasGroup* group = step->get<CanvasGroup>();
        if (!group || !group->isEnabled()) continue;
        effect = {effect.alpha * group->alpha_, effect.interactable && group->interactable_,
                  effect.blocksTouches && group->blocksTouches_};
        // The ignoring group itself has been counted by now; only those above it are left out.
        if (group->ignoresParents_) break;
    }
    return effect;
}

}  // namespace engine

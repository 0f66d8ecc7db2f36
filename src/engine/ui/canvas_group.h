#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tint.h"

namespace engine {

// Fades a whole branch of the tree and decides whether it takes touches. Groups inside groups multiply their
// opacity; a control works only when all groups around it let it. An invisible group that blocks touches
// still takes them.
class CanvasGroup final : public Component, public Fadable {
    ENGINE_TYPE(CanvasGroup, Component)

public:
    float alpha() const override { return alpha_; }
    void setAlpha(float alpha) override { alpha_ = alpha; }
    bool isInteractable() const { return interactable_; }
    void setInteractable(bool on) { interactable_ = on; }
    // Off: touches fall through to what lies behind.
    bool blocksTouches() const { return blocksTouches_; }
    void setBlocksTouches(bool on) { blocksTouches_ = on; }
    // The groups above this one don't count for it.
    bool ignoresParents() const { return ignoresParents_; }
    void setIgnoresParents(bool on) { ignoresParents_ = on; }

    // What the groups at a node and above it make together.
    struct Effect {
        float alpha = 1;
        bool interactable = true, blocksTouches = true;
    };
    static Effect at(const Node& node);
    // What is left of `outer` inside this group.
    Effect inside(const Effect& outer) const;

private:
    float alpha_ = 1;
    bool interactable_ = true, blocksTouches_ = true, ignoresParents_ = false;
};

// Hides what lies below its node and reaches out of its rectangle, for the eye and for the finger.
class RectMask final : public Component {
    ENGINE_TYPE(RectMask, Component)
};

}  // namespace engine

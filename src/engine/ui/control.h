#pragma once

#include <utility>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/draw/material.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace engine {

class Graphic;
class Image;
class RectTransform;

// Base of what a finger can work. A control looks pressable: while it is held, its face, a node with all that
// is on it, goes down onto its base, and comes back with a small bounce. Switched off, it is drawn with its
// off-material and raises nothing; a canvas group around it can take its touches away without a change of
// looks.
class Control : public Component,
                public PointerDownHandler,
                public PointerUpHandler,
                public PointerHoverHandler {
    ENGINE_TYPE(Control, Component)

public:
    // Its own switch.
    bool interactable() const { return interactable_; }
    void setInteractable(bool on);
    // The switch, and all groups around it.
    bool isInteractable() const;
    bool isHeld() const { return isHeld_; }
    // The picture on its own node, or the first one below it.
    Image* image() const;

    void pointerDown(const PointerEvent& event) override;
    void pointerUp(const PointerEvent& event) override;
    void pointerEnter(const PointerEvent& event) override;
    void pointerExit(const PointerEvent& event) override;

    void enabled() override;
    void disabled() override;

    // The input module tells which control the keys go to.
    virtual void selected() {}
    virtual void deselected() {}
    virtual void submitted() {}
    // The arrow keys are its own.
    virtual bool usesArrows() const { return false; }

private:
    void show();
    void moveFace(bool down);

    bool interactable_ = true, isHeld_ = false, isFaceDown_ = false;
    Ref<RectTransform> face_;
    float pressedShift_ = 10;
    AssetPtr<Material> offMaterial_;
    // Those that are drawn with the off-material now, and what they had before.
    std::vector<std::pair<Ref<Graphic>, AssetPtr<Material>>> pale_;
    float faceHeight_ = 0;
    Tween movement_;
};

}  // namespace engine

#pragma once

#include "engine/input/pointer.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace engine {

class Graphic;
class Image;

// Base of what a finger can work. A control looks pressable: while it is held, its face, a node with all that is on it,
// goes down onto its base, and comes back with a small bounce. Switched off by itself or by a canvas group around it, it
// raises nothing and turns pale.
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
    void pointerExit(const PointerEvent& event) override;
    void pointerEnter(const PointerEvent& event) override;

    void enabled() override;
    void disabled() override;
    void lateUpdate() override;

protected:
    // While it is the one that keys go to.
    virtual void selected() {}
    virtual void deselected() {}
    virtual void submitted() {}

private:
    friend class InputModule;
    void showHeld(bool held);

    bool interactable_ = true, isHeld_ = false, isShownOff_ = false;
    Ref<Node> face_;
    float pressedShift_ = 10;
    float faceHeight_ = 0;
    Tween movement_;
};

}  // namespace engine

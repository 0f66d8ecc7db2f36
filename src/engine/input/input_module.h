#pragma once

#include <map>
#include <vector>

#include "engine/base/ref.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"

namespace engine {

class Collider;
class Graphic;

// Something under a point of the screen that takes touches.
struct PointerHit {
    Node* node = nullptr;
    Graphic* graphic = nullptr;  // one of these two
    Collider* collider = nullptr;
    Camera* camera = nullptr;  // that sees it; none on an overlay
};

// The graphics under a point of the screen that take touches, topmost first.
std::vector<PointerHit> uiHits(Vec2 screenPoint);

// Turns touches into pointer events for the components under them. A scene has one; derive from it to treat fingers in
// another way.
class InputModule : public Component {
    ENGINE_TYPE(InputModule, Component)

public:
    // The one that works now; none without one in the scene.
    static InputModule* current();

    // What the pointer last hit; the mouse is `PointerEvent::mouse`.
    Node* lastHit(int pointer = PointerEvent::mouse) const;
    bool isOverUi(int pointer = PointerEvent::mouse) const;

    // The component that typed text and the keys go to.
    Component* selected() const { return selected_.get(); }
    void select(Component* component);

    void enabled() override;

protected:
    // One frame: all touches, or the mouse when none is down; then the keys.
    virtual void process();
    // True when any touch was there.
    virtual bool processTouches();
    void processTouch(const Touch& touch);
    void processMouse();
    void processKeys();

private:
    struct Pointer {
        PointerEvent event;
        PointerHit hit;
        Ref<Component> pressed, clicked, dragged;
        std::vector<Ref<Component>> hovered;
        bool dragBegan = false;
    };
    void point(Pointer& pointer, Vec2 position);
    void press(Pointer& pointer);
    void drag(Pointer& pointer);
    void release(Pointer& pointer, bool cancelled);
    void hover(Pointer& pointer, Node* node);

    std::map<int, Pointer> pointers_;
    Ref<Component> selected_;
};

}  // namespace engine

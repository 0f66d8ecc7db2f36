#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/base/ref.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"

namespace engine {

class Control;
class Graphic;

// A graphic under a point of the screen that takes touches.
struct PointerHit {
    Node* node = nullptr;
    Graphic* graphic = nullptr;
    Camera* camera = nullptr;  // that sees it; none on an overlay
};

// Topmost first.
std::vector<PointerHit> uiHits(Vec2 screenPoint);

// Turns touches into pointer events for the components under them, and keys into events of the selected
// control. A scene has one; derive from it to treat fingers in another way. When the application loses the
// focus, it lets go of everything.
class InputModule : public Component {
    ENGINE_TYPE(InputModule, Component)

public:
    // The one that works now; none without one in the scene.
    static InputModule* current();

    // Where the keys go.
    Control* selected() const { return selected_.get(); }
    void select(Control* control);

    void enabled() override;
    void disabled() override;

protected:
    // One frame: the fingers, or the mouse when none is down; then the keys.
    virtual void process();
    // True when any finger was there.
    virtual bool processTouches();
    void processTouch(const Touch& touch);
    void processMouse();
    void processKeys();

private:
    // What one pointer has to do with one thing that it hit. There are two: the topmost graphic, and the
    // topmost collider, which gets its events as well.
    struct Grip {
        Ref<Node> hit, pressed, clicked, dragged;
        std::vector<Ref<Node>> hovered;
        Ref<Camera> camera;
        bool isDragging = false;
    };
    struct Pointer {
        PointerEvent event;
        Grip graphic, world;
    };
    // Looks what lies under the pointer now.
    void point(Pointer& pointer, Vec2 position);
    void press(Pointer& pointer, Grip& grip);
    void drag(Pointer& pointer, Grip& grip);
    void release(Pointer& pointer, Grip& grip, bool isCancelled);
    void hover(Pointer& pointer, Grip& grip, Node* node);
    void end(Pointer& pointer, bool isCancelled);
    // Lets go of everything.
    void endAll();
    PointerEvent eventOf(const Pointer& pointer, const Grip& grip) const;
    void selectNext(Vec2 direction);

    std::shared_ptr<Pointer> pointerOf(int id);

    // Shared, since a handler may switch this module off.
    std::map<int, std::shared_ptr<Pointer>> pointers_;
    Ref<Control> selected_;
};

}  // namespace engine

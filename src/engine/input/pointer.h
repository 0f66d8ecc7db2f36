#pragma once

#include "engine/base/geometry.h"

namespace engine {

class Camera;
class Node;

// A finger or the mouse at one moment. Positions are in pixels from the screen's lower left corner.
struct PointerEvent {
    static constexpr int mouse = -1;

    int pointer = mouse;   // the finger's number
    Vec2 position, delta;  // `delta`: since the last event of a drag
    Vec2 pressPosition;
    Camera* camera = nullptr;  // that sees what was hit; none on an overlay
    Node* target = nullptr;    // what lies under the pointer now, before asking its parents
    bool isDragging = false;   // the finger has moved too far for a tap
    bool isCancelled = false;  // the finger wasn't lifted: the application has lost the focus, for instance
    float wheel = 0;           // up is above 0

    // The same places on the plane that what was hit stands on.
    Vec3 worldPosition() const { return worldPoint(position); }
    Vec3 worldPressPosition() const { return worldPoint(pressPosition); }

private:
    Vec3 worldPoint(Vec2 point) const;
};

// A component hears of pointers by implementing these beside its base class. An event goes to the topmost
// graphic or collider under the finger, and from there to the nearest node upwards that has a component for
// it. Whoever took the press gets the release, and whoever took the drag its moves and its end, wherever the
// finger is by then.
class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void pointerDown(const PointerEvent& event) = 0;
};
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void pointerUp(const PointerEvent& event) = 0;
};
// Pressed and released on the same component, without a drag in between.
class PointerClickHandler {
public:
    virtual ~PointerClickHandler() = default;
    virtual void pointerClick(const PointerEvent& event) = 0;
};
// The pointer has come over the component or one of its children, or has left them.
class PointerHoverHandler {
public:
    virtual ~PointerHoverHandler() = default;
    virtual void pointerEnter(const PointerEvent& event) {}
    virtual void pointerExit(const PointerEvent& event) = 0;
};
class DragHandler {
public:
    virtual ~DragHandler() = default;
    virtual void dragBegan(const PointerEvent& event) {}
    virtual void dragged(const PointerEvent& event) = 0;
    virtual void dragEnded(const PointerEvent& event) {}
    // Whether moves count from the first pixel on. Otherwise a drag begins when the finger has left the place
    // of a tap.
    virtual bool dragsAtOnce() const { return false; }
};
class WheelHandler {
public:
    virtual ~WheelHandler() = default;
    virtual void wheelTurned(const PointerEvent& event) = 0;
};

}  // namespace engine

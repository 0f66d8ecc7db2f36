#pragma once

#include "engine/input/pointer.h"
#include "engine/scene/component.h"
#include "engine/scene/control_event.h"

namespace engine {

class RectTransform;

// Moves its content behind a window, the viewport: under the finger, on with the speed that the finger left
// it, and back when it was pulled past an end. A drag may begin on a control inside, which then isn't tapped.
class ScrollView final : public Component,
                         public PointerDownHandler,
                         public DragHandler,
                         public WheelHandler {
    ENGINE_TYPE(ScrollView, Component)

public:
    // On every movement, whoever causes it, with the normalised position.
    ControlEvent<Vec2> onChanged;
    ControlEvent<> onDragBegan, onDragEnded;

    RectTransform* content() const { return content_.get(); }
    void setContent(RectTransform* content);
    // Its own rectangle when none was given.
    RectTransform& viewport() const;
    bool horizontal() const { return horizontal_; }
    void setHorizontal(bool on) { horizontal_ = on; }
    bool vertical() const { return vertical_; }
    void setVertical(bool on) { vertical_ = on; }

    // 0 is the left or bottom end, 1 the other one. Where everything fits into the window, the position is 0
    // or 1.
    Vec2 normalizedPosition() const;
    void setNormalizedPosition(Vec2 position);
    void setHorizontalPosition(float position) { setNormalizedPosition({position, normalizedPosition().y}); }
    void setVerticalPosition(float position) { setNormalizedPosition({normalizedPosition().x, position}); }
    // The content's anchored position.
    Vec2 contentOffset() const;
    void setContentOffset(Vec2 offset);

    // In units a second. Comes to exactly 0 when the content stands still.
    Vec2 velocity() const { return velocity_; }
    void setVelocity(Vec2 velocity) { velocity_ = velocity; }
    void stop() { velocity_ = {}; }
    // Ends all movement, inside of the ends.
    void settle();
    bool isDragged() const { return isDragged_; }

    void enabled() override;
    void disabled() override;
    void lateUpdate() override;
    void pointerDown(const PointerEvent& event) override;
    void dragBegan(const PointerEvent& event) override;
    void dragged(const PointerEvent& event) override;
    void dragEnded(const PointerEvent& event) override;
    void wheelTurned(const PointerEvent& event) override;

private:
    // How far the content would have to move to leave no gap in the window.
    Vec2 gap(Vec2 moved = {}) const;
    Vec2 toLocal(const PointerEvent& event) const;
    Rect contentInView() const;
    void moveTo(Vec2 offset);

    Ref<RectTransform> content_, viewport_;
    bool horizontal_ = false, vertical_ = true, isElastic_ = true, hasInertia_ = true;
    float slowdown_ = 0.135f;  // the share of the speed that is left after a second
    Vec2 velocity_, grabbedAt_, offsetAtGrab_, offsetLastFrame_;
    Vec2 lastOffset_;  // that `onChanged` has told of
    bool isDragged_ = false;
};

}  // namespace engine

#pragma once

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {

// Makes its node a rectangle inside its parent's rectangle. The anchors name two points of the parent (0 to
// 1 on each axis); the size is the distance between them plus `sizeDelta`; the pivot is the point of the
// rectangle that sits at the node's position. Every setter changes one value and keeps the others. y grows
// upwards.
class RectTransform final : public Component {
    ENGINE_TYPE(RectTransform, Component)

public:
    Vec2 anchorMin() const { return anchorMin_; }
    Vec2 anchorMax() const { return anchorMax_; }
    Vec2 pivot() const { return pivot_; }
    Vec2 anchoredPosition() const { return anchoredPosition_; }
    Vec2 sizeDelta() const { return sizeDelta_; }
    // The distances of the lower left and upper right corners from their anchors.
    Vec2 offsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
    Vec2 offsetMax() const { return anchoredPosition_ + sizeDelta_ * (Vec2{1, 1} - pivot_); }
    void setAnchorMin(Vec2 anchor);
    void setAnchorMax(Vec2 anchor);
    void setAnchors(Vec2 min, Vec2 max);
    void setPivot(Vec2 pivot);
    void setAnchoredPosition(Vec2 position);
    void setSizeDelta(Vec2 size);
    void setOffsetMin(Vec2 offset);
    void setOffsetMax(Vec2 offset);

    // In the node's own units, with the pivot at 0.
    const Rect& rect() const { return rect_; }
    float width() const { return rect_.width; }
    float height() const { return rect_.height; }
    // Sets the computed size, whatever the anchors are.
    void setWidth(float width);
    void setHeight(float height);
    // Lower left, upper left, upper right, lower right, in the world.
    void worldCorners(Vec3 (&corners)[4]) const;

private:
    friend class Node;
    friend class NodeBuilder;

    // Where `anchoredPosition` counts from, in the parent's units.
    Vec2 anchorPoint() const;
    void attached();
    // The node was given a position: the anchored one follows it.
    void nodeMoved();
    // Works out rectangle and place anew, and those of the rectangles inside when it changes.
    void refresh();

    Vec2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f}, anchoredPosition_,
        sizeDelta_{100, 100};
    Rect rect_;
};

}  // namespace engine

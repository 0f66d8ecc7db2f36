#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {

// An area of the world that takes touches: its node, or the nearest one above that listens, hears of them.
// What lies over it on a canvas doesn't keep them away; who minds asks `uiHits` itself.
class Collider : public Component {
    ENGINE_TYPE(Collider, Component)

public:
    bool contains(Vec2 worldPoint) const;
    // What encloses it, in the units of its node.
    Rect bounds() const;

    void enabled() override;
    void disabled() override;

protected:
    virtual bool containsLocal(Vec2 point) const = 0;
    virtual Rect localBounds() const = 0;
    Vec2 offset_;
};

class BoxCollider final : public Collider {
    ENGINE_TYPE(BoxCollider, Collider)
public:
    Vec2 size() const { return size_; }
    void setSize(Vec2 size) { size_ = size; }

private:
    bool containsLocal(Vec2 point) const override;
    Rect localBounds() const override { return {-size_.x / 2, -size_.y / 2, size_.x, size_.y}; }
    Vec2 size_{1, 1};
};

// The active colliders at a point of the world, the one nearest to the camera first, then in order of their
// activation; at most `limit`.
std::vector<Collider*> collidersAt(Vec2 worldPoint, int limit = 16);

}  // namespace engine

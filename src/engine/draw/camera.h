#pragma once

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {

// Looks at the world from its node's place, straight ahead and without perspective. Pixels count from the
// screen's lower left corner; a viewport point is 0 to 1 on both axes. A point's z is kept by all
// conversions.
//
// Things of the world are drawn by the main camera, those below a canvas by that canvas's camera. Cameras
// draw one over the other, by their order.
class Camera final : public Component {
    ENGINE_TYPE(Camera, Component)

public:
    // The active camera whose node has the tag "MainCamera", or else the first active one; none without any.
    static Camera* main();

    // Half of the height that it shows, in units: a larger one shows more.
    float halfHeight() const { return halfHeight_; }
    void setHalfHeight(float halfHeight) { halfHeight_ = halfHeight; }
    // Width by height, of the screen.
    float aspect() const;
    int order() const { return order_; }
    void setOrder(int order) { order_ = order; }
    // Painted behind all that it draws; clear keeps what the cameras before it have drawn.
    const Color& background() const { return background_; }
    void setBackground(const Color& color) { background_ = color; }
    // What it sees of the world.
    Rect view() const;

    Vec3 worldToScreen(Vec3 point) const;
    Vec3 screenToWorld(Vec3 point) const;
    Vec3 worldToViewport(Vec3 point) const;
    Vec3 viewportToWorld(Vec3 point) const;
    Vec3 screenToViewport(Vec3 point) const;
    Vec3 viewportToScreen(Vec3 point) const;

    void enabled() override;
    void disabled() override;

private:
    float halfHeight_ = 5;
    int order_ = 0;
    Color background_ = Color::clear();
};

}  // namespace engine

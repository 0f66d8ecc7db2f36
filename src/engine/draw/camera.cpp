/*
 * Converts points between the world, the viewport and the screen: view() links the first two, the
 * size of the current Screen the last two. An enabled camera is listed in the current SceneView
 * and leaves the list when disabled, and main() searches that list. Nothing is cached, so each
 * conversion follows the node, the half height and the screen as they are at the call.
 */
#include "engine/draw/camera.h"

#include "engine/base/type_builder.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/screen.h"
#include "engine/scene/node.h"

namespace engine {

ENGINE_DESCRIBE(Camera) {
    FIELD_AS(halfHeight_, "halfHeight");
    FIELD_AS(order_, "order");
    FIELD_AS(background_, "background");
}

Camera* Camera::main() {
    const std::vector<Camera*>& cameras = SceneView::current().cameras();
    for (Camera* camera : cameras) {
        if (camera->node().tag() == "MainCamera") return camera;
    }
    return cameras.empty() ? nullptr : cameras.front();
}

float Camera::aspect() const {
    const Vec2 size = Screen::current().size();
    // A screen without height counts as square, which avoids a division by zero.
    return size.y > 0 ? size.x / size.y : 1;
}

Rect Camera::view() const {
    const Vec3 center = node().position();
    const float halfWidth = halfHeight_ * aspect();
    // With a half height of 5 on a screen of 1600 by 800, the view is 20 wide and 10 high around
    // the node.
    return {center.x - halfWidth, center.y - halfHeight_, halfWidth * 2, halfHeight_ * 2};
}

Vec3 Camera::worldToViewport(Vec3 point) const {
    const Rect view = this->view();
    if (view.width == 0 || view.height == 0) return {0, 0, point.z};
    return {(point.x - view.x) / view.width, (point.y - view.y) / view.height, point.z};
}

Vec3 Camera::viewportToWorld(Vec3 point) const {
    const Rect view = this->view();
    return {view.x + point.x * view.width, view.y + point.y * view.height, point.z};
}

Vec3 Camera::screenToViewport(Vec3 point) const {
    const Vec2 size = Screen::current().size();
    return {point.x / size.x, point.y / size.y, point.z};
}

Vec3 Camera::viewportToScreen(Vec3 point) const {
    const Vec2 size = Screen::current().size();
    return {point.x * size.x, point.y * size.y, point.z};
}

Vec3 Camera::worldToScreen(Vec3 point) const {
    return viewportToScreen(worldToViewport(point));
}

Vec3 Camera::screenToWorld(Vec3 point) const {
    return viewportToWorld(screenToViewport(point));
}

void Camera::enabled() {
    SceneView::current().add(*this);
}

void Camera::disabled() {
    SceneView::current().remove(*this);
}

}  // namespace engine

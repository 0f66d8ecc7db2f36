/*
 * Keeps a list of the enabled colliders for each session and answers which of them lie at a point
 * of the world. A collider enters the list when enabled and must leave it when disabled, because
 * the list holds plain pointers.
 */
#include "engine/input/collider.h"

#include <algorithm>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace engine {
namespace {

// In order of activation.
struct Colliders {
    std::vector<Collider*> active;
    static std::vector<Collider*>& current() { return Session::current().get<Colliders>().active; }
};

}  // namespace

ENGINE_DESCRIBE(Collider) {
    FIELD_AS(offset_, "offset");
}
ENGINE_DESCRIBE(BoxCollider) {
    FIELD_AS(size_, "size");
}

void Collider::enabled() {
    Colliders::current().push_back(this);
}

void Collider::disabled() {
    std::erase(Colliders::current(), this);
}

bool Collider::contains(Vec2 worldPoint) const {
    // Taking off the offset lets each shape test around its own origin.
    return containsLocal(node().worldToLocal(Vec3(worldPoint, node().position().z)).xy() - offset_);
}

Rect Collider::bounds() const {
    const Rect local = localBounds();
    return {local.x + offset_.x, local.y + offset_.y, local.width, local.height};
}

bool BoxCollider::containsLocal(Vec2 point) const {
    // The edges belong to the box: a width of 1 takes x from -0.5 to 0.5.
    return std::abs(point.x) <= size_.x / 2 && std::abs(point.y) <= size_.y / 2;
}

std::vector<Collider*> collidersAt(Vec2 worldPoint, int limit) {
    std::vector<Collider*> found;
    for (Collider* collider : Colliders::current()) {
        if (collider->contains(worldPoint)) found.push_back(collider);
    }
    // Stable, so that colliders of equal z stay in order of activation.
    std::stable_sort(found.begin(), found.end(), [](const Collider* a, const Collider* b) {
        return a->node().position().z < b->node().position().z;
    });
    // Cut only after sorting, so the nearest remain. A negative limit counts as 0; cast directly
    // it would become huge.
    if (found.size() > static_cast<std::size_t>(std::max(0, limit))) {
        found.resize(static_cast<std::size_t>(std::max(0, limit)));
    }
    return found;
}

}  // namespace engine

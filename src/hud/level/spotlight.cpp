/*
 * Draws a dark sheet with a round hole and takes the touches that fall outside the hole. Both
 * methods derive the same middle and radius from the node's rectangle, so what is seen and what
 * can be touched agree.
 */
#include "hud/level/spotlight.h"

#include <array>
#include <cmath>
#include <numbers>

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(Spotlight) {
    FIELD(softness);
}

bool Spotlight::takesTouchAt(engine::Vec2 point) const {
    const engine::Rect area = rect();
    const engine::Vec2 way = point - engine::Vec2{area.x + area.width / 2, area.y + area.height / 2};
    // Touches on the soft edge are taken too, since the hole ends at the inner radius.
    return std::hypot(way.x, way.y) > area.width / 2;
}

void Spotlight::build(engine::Mesh& mesh) {
    constexpr std::uint32_t segments = 72;
    constexpr float farAway = 8000;
    const engine::Rect area = rect();
    const engine::Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
    const float radius = area.width / 2;
    const std::array<float, 3> radii = {radius, radius + softness, farAway};
    // One spoke more than there are segments: the last lies on the first and closes the circle.
    for (std::uint32_t i = 0; i <= segments; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / segments;
        const engine::Vec2 direction{std::cos(angle), std::sin(angle)};
        std::uint32_t first = 0;
        for (std::size_t ring = 0; ring < radii.size(); ++ring) {
            // Clear at the inner ring and opaque from the second on, so the edge fades across
            // `softness`.
            const std::uint32_t vertex =
                mesh.add({middle + direction * radii[ring], {}, {1, 1, 1, ring == 0 ? 0.0f : 1.0f}, {}});
            if (ring == 0) first = vertex;
        }
        if (i == 0) continue;
        for (std::uint32_t ring = 0; ring + 1 < radii.size(); ++ring) {
            // Three vertices a spoke: with spoke 2 starting at vertex 6, ring 0 joins 3, 4, 7 and
            // 3, 7, 6.
            const std::uint32_t here = first + ring, before = here - static_cast<std::uint32_t>(radii.size());
            mesh.addTriangle(before, before + 1, here + 1);
            mesh.addTriangle(before, here + 1, here);
        }
    }
}

}  // namespace Kestrova::Tillwick::Presentation

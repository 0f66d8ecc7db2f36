/*
 * Two images that replace a step of the base class: one builds its mesh as a fan of triangles
 * around a middle point, the other computes its native size from a canvas.
 */
#include "ui/toolkit/image_shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/type_builder.h"
#include "engine/draw/mesh.h"
#include "engine/draw/texture.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(CircularMask) {
    FIELD(Radius);
    FIELD(CirclePivot);
}

void CircularMask::build(engine::Mesh& mesh) {
    constexpr int corners = 36;
    const engine::Rect area = rect();
    // The shares below divide by both sides, so an empty rectangle draws nothing.
    if (area.width <= 0 || area.height <= 0) return;
    const engine::Rect uv = sprite() ? sprite()->uv() : engine::Rect{0, 0, 1, 1};
    mesh.use(sprite() ? sprite()->texture() : nullptr);
    // Clamps a point to the rectangle and takes the texture position from the same share. A disc
    // that is too large is therefore cut flat at the edges, without distorting the picture.
    const auto add = [&](engine::Vec2 point) {
        const engine::Vec2 share{std::clamp((point.x - area.x) / area.width, 0.0f, 1.0f),
                                 std::clamp((point.y - area.y) / area.height, 0.0f, 1.0f)};
        // Textures count from their upper edge.
        return mesh.add({area.min() + area.size() * share,
                         {uv.x + uv.width * share.x, uv.y + uv.height * (1 - share.y)}});
    };
    const engine::Vec2 center = area.min() + area.size() * CirclePivot;
    const std::uint32_t middle = add(center);
    // Runs to 36 inclusive: the 37th point repeats the first at the full angle and closes the
    // disc. Each triangle joins the middle with two neighbouring points, 10 degrees apart.
    for (int i = 0; i <= corners; ++i) {
        const float angle = static_cast<float>(i) / corners * 2 * std::numbers::pi_v<float>;
        const std::uint32_t point = add(center + engine::Vec2{std::cos(angle), std::sin(angle)} * Radius);
        if (i > 0) mesh.addTriangle(middle, point - 1, point);
    }
}

ENGINE_DESCRIBE(ImageClampView) {
    FIELD(_canvas);
    FIELD(_maxSize);
    description.operation<Self, &ImageClampView::setNativeSize>("SetNativeSize");
}

void ImageClampView::setNativeSize() {
    Image::setNativeSize();
    engine::RectTransform* rectangle = node().rectangle();
    if (!rectangle || !sprite() || sprite()->part().height <= 0) return;
    const float height = _canvas->height() * _maxSize;
    // On a canvas 1000 high with _maxSize 0.7 the height is 700, and a picture of 200 by 100
    // becomes 1400 wide.
    rectangle->setSizeDelta({height * sprite()->part().width / sprite()->part().height, height});
}

}  // namespace Kestrova::Tillwick::Presentation

/*
 * Turns sprites and textures into meshes for the node's rectangle. The setters of sprite, texture,
 * kind and fill store a value and mark the mesh as changed; `build` runs later, from
 * `Graphic::mesh`, and for an image picks a plain, cut or sliced shape by the kind. Vertices are
 * white because the graphic's colour is applied at drawing. Rectangles count y upwards and texture
 * coordinates downwards, so y is flipped wherever one is mapped to the other.
 */
#include "engine/draw/image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/slices.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace engine {
namespace {

// Units of a canvas that a pixel of a sprite takes: sprites have 100 pixels in a unit of the world, and a
// canvas is drawn 100 times as large.
float unitsPerPixel(const Sprite& sprite) {
    // At 200 pixels per unit, a pixel takes 100 / 200 = 0.5. Without a positive density it takes
    // 1, which avoids a division by 0.
    return sprite.pixelsPerUnit() > 0 ? 100 / sprite.pixelsPerUnit() : 1;
}

Rect inside(const Rect& rect, Vec2 size) {
    if (size.x <= 0 || size.y <= 0) return rect;
    // The smaller ratio lets both sides fit: a 50 x 50 picture in a 200 x 100 rectangle is scaled
    // by min(4, 2) = 2 and stands in the middle at 100 x 100.
    const float scale = std::min(rect.width / size.x, rect.height / size.y);
    const Vec2 fitted = size * scale;
    return {rect.center().x - fitted.x / 2, rect.center().y - fitted.y / 2, fitted.x, fitted.y};
}

// The part of a rectangle that a hand has passed since it stood at the top.
std::vector<Vec2> passed(const Rect& rect, float amount, bool clockwise) {
    const Vec2 center = rect.center(), half = rect.size() / 2;
    const float side = clockwise ? 1.f : -1.f;
    const auto onEdge = [&](float share) {
        const float angle = share * 2 * std::numbers::pi_v<float>;
        const Vec2 direction{std::sin(angle) * side, std::cos(angle)};
        // Dividing by the larger component moves the point from the circle out to a square from -1
        // to 1, which `half` stretches to the rectangle. A share of 0.125 is 45 degrees, (0.71,
        // 0.71), and becomes the corner (1, 1).
        const float reach = std::max(std::abs(direction.x), std::abs(direction.y));
        return center + direction / reach * half;
    };
    // The centre comes first because `fill` fans its triangles out from the first point.
    std::vector<Vec2> points{center, onEdge(0)};
    // The shares of a turn at which the corners lie. An amount of 0.3 has passed the first of
    // them, which gives four points: centre, top, corner and end.
    for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f}) {
        if (corner < amount) points.push_back(onEdge(corner));
    }
    points.push_back(onEdge(amount));
    return points;
}

void resize(const Graphic& graphic, Vec2 size) {
    if (RectTransform* rectangle = graphic.node().rectangle()) {
        rectangle->setWidth(size.x);
        rectangle->setHeight(size.y);
    }
}

}  // namespace

ENGINE_DESCRIBE(Image) {
    FIELD_AS(sprite_, "sprite");
    FIELD_AS(kind_, "kind");
    FIELD_AS(fillKind_, "fillKind");
    FIELD_AS(fillAmount_, "fillAmount");
    FIELD_AS(pixelsPerUnitMultiplier_, "pixelsPerUnitMultiplier");
    FIELD_AS(keepsAspect_, "keepsAspect");
}

void Image::setSprite(AssetPtr<Sprite> sprite) {
    // A lost sprite is taken again even if it is the same one, so that the mesh is rebuilt.
    if (sprite_ == sprite && !sprite_.isLost()) return;
    sprite_ = std::move(sprite);
    markChanged();
}

void Image::setKind(ImageKind kind) {
    kind_ = kind;
    markChanged();
}

void Image::setPixelsPerUnitMultiplier(float multiplier) {
    pixelsPerUnitMultiplier_ = multiplier;
    markChanged();
}

void Image::setFillAmount(float amount) {
    // Limited before the comparison, so that 1.5 on a full image changes nothing.
    amount = std::clamp(amount, 0.f, 1.f);
    if (amount == fillAmount_) return;
    fillAmount_ = amount;
    markChanged();
}

void Image::setFillKind(FillKind kind) {
    fillKind_ = kind;
    markChanged();
}

void Image::setNativeSize() {
    if (const Sprite* sprite = this->sprite()) resize(*this, sprite->part().size() * unitsPerPixel(*sprite));
}

// What can be stretched needs no more room than its edges.
float Image::preferredWidth() const {
    if (!sprite()) return -1;
    const Border& border = sprite()->border();
    const bool isStretched = kind_ == ImageKind::Sliced || kind_ == ImageKind::Tiled;
    // At 100 pixels per unit, a sprite 40 pixels wide with borders of 10 wants 40 units when
    // simple and 20 when sliced.
    return (isStretched ? border.left + border.right : sprite()->part().width) * unitsPerPixel(*sprite());
}

float Image::preferredHeight() const {
    if (!sprite()) return -1;
    const Border& border = sprite()->border();
    const bool isStretched = kind_ == ImageKind::Sliced || kind_ == ImageKind::Tiled;
    return (isStretched ? border.bottom + border.top : sprite()->part().height) * unitsPerPixel(*sprite());
}

void Image::build(Mesh& mesh) {
    if (sprite_.isLost()) return;
    const Sprite* sprite = this->sprite();
    Rect rect = this->rect();
    if (!sprite) {
        if (kind_ == ImageKind::Filled) {
            fill(mesh, rect, {});
        } else {
            mesh.addRoundedRect(rect, 0, Color::white());
        }
        return;
    }
    if (keepsAspect_ && kind_ != ImageKind::Sliced) rect = inside(rect, sprite->part().size());
    // Has to come before the shape, as a part begins at the vertices and indices that exist at
    // this moment.
    mesh.use(sprite->texture());
    if (kind_ == ImageKind::Simple) {
        mesh.addRect(rect, sprite->uv(), Color::white());
    } else if (kind_ == ImageKind::Filled) {
        fill(mesh, rect, sprite->uv());
    } else {
        // A multiplier of 2 halves the scale. The lower limit keeps 0 and negative values out of
        // the division.
        const float scale = unitsPerPixel(*sprite) / std::max(pixelsPerUnitMultiplier_, 0.01f);
        addSliced(mesh, *sprite, rect, scale, Color::white(), kind_ == ImageKind::Tiled);
    }
}

void Image::fill(Mesh& mesh, const Rect& rect, const Rect& uv) const {
    if (fillAmount_ <= 0) return;
    std::vector<Vec2> points;
    if (fillKind_ == FillKind::Clockwise || fillKind_ == FillKind::Counterclockwise) {
        points = passed(rect, fillAmount_, fillKind_ == FillKind::Clockwise);
    } else {
        Vec2 low = rect.min(), high = rect.max();
        // A quarter from the left of a rectangle 200 wide ends at 50. The texture coordinates
        // below are taken from the place in the whole rectangle, so the picture is cut and not
        // squeezed.
        if (fillKind_ == FillKind::FromLeft) high.x = low.x + rect.width * fillAmount_;
        if (fillKind_ == FillKind::FromRight) low.x = high.x - rect.width * fillAmount_;
        if (fillKind_ == FillKind::FromBottom) high.y = low.y + rect.height * fillAmount_;
        if (fillKind_ == FillKind::FromTop) low.y = high.y - rect.height * fillAmount_;
        points = {low, {low.x, high.y}, high, {high.x, low.y}};
    }
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    for (const Vec2 point : points) {
        const Vec2 share = Vec2{(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height};
        mesh.add({point, {uv.x + uv.width * share.x, uv.y + uv.height * (1 - share.y)}, Color::white(), {}});
    }
    for (std::uint32_t i = 1; i + 1 < points.size(); ++i) mesh.addTriangle(first, first + i, first + i + 1);
}

ENGINE_DESCRIBE(RawImage) {
    FIELD_AS(texture_, "texture");
    FIELD_AS(part_, "part");
}

void RawImage::setTexture(AssetPtr<Texture> texture) {
    texture_ = std::move(texture);
    markChanged();
}

void RawImage::build(Mesh& mesh) {
    if (texture_.isLost()) return;
    mesh.use(texture_);
    // The top of the part becomes the start in y: the upper half, {0, 0.5, 1, 0.5}, has its top at
    // 1 and gives y = 0 with a height of 0.5.
    mesh.addRect(rect(), {part_.x, 1 - part_.max().y, part_.width, part_.height}, Color::white());
}

}  // namespace engine

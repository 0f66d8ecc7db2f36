/*
 * Puts meshes of the scene into the draw list. Renderer::draw joins mesh, place, colour and
 * material, and the other renderers supply their own mesh and, where needed, place or colour.
 * Sprites and lines build their mesh when it is first asked for and keep it while isBuilt_ holds,
 * so whatever changes their shape must clear that flag. Renderers are known to the SceneView from
 * enabled to disabled.
 */
#include "engine/draw/renderer.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/screen.h"
#include "engine/draw/slices.h"
#include "engine/scene/node.h"

namespace engine {

ENGINE_DESCRIBE(Renderer) {
    FIELD_AS(color_, "color");
    FIELD_AS(material_, "material");
    FIELD_AS(sortingLayer_, "sortingLayer");
    FIELD_AS(sortingOrder_, "sortingOrder");
}

void Renderer::setMaterial(AssetPtr<Material> material) {
    material_ = std::move(material);
    // The new material may be shared, so the next ownMaterial must copy it again.
    ownsMaterial_ = false;
}

// Copies at the first call and returns that copy afterwards, so changes to it don't reach others
// that use the original.
Material& Renderer::ownMaterial() {
    if (!ownsMaterial_ || !material_) {
        material_ = material_ ? material_->copy(" (INSTANCE)") : Material::create("(INSTANCE)");
        ownsMaterial_ = true;
    }
    return *material_;
}

Transform3 Renderer::place() const {
    return node().toWorld();
}

Rect Renderer::bounds() const {
    const Rect own = mesh().bounds();
    const Transform3 place = this->place();
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    // All four corners, since any of them may end up outermost once turned: a 2 by 2 square turned
    // by 45 degrees needs a box about 2.83 wide.
    for (const Vec2 corner : {own.min(), own.max(), Vec2{own.x, own.max().y}, Vec2{own.max().x, own.y}}) {
        const Vec2 point = place.apply(corner).xy();
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Renderer::draw(DrawList& list) {
    list.draw(mesh(), place(), shownColor(), material());
}

Color Renderer::shownColor() const {
    return material() ? color_ * material()->tint() : color_;
}

void Renderer::enabled() {
    Screen::current();
    SceneView::current().add(*this);
}

void Renderer::disabled() {
    SceneView::current().remove(*this);
    // The flag falls before the event, so listeners already find it hidden, and nothing is raised
    // if it wasn't visible.
    if (std::exchange(isVisible_, false)) visibilityChanged.raise(false);
}

ENGINE_DESCRIBE(SpriteRenderer) {
    FIELD_AS(sprite_, "sprite");
    FIELD_AS(flipX_, "flippedX");
    FIELD_AS(size_, "size");
}

void SpriteRenderer::setSprite(AssetPtr<Sprite> sprite) {
    sprite_ = std::move(sprite);
    isBuilt_ = false;
}

void SpriteRenderer::setSize(Vec2 size) {
    size_ = size;
    isBuilt_ = false;
}

const Mesh& SpriteRenderer::mesh() const {
    if (isBuilt_) return mesh_;
    // Set before the sprite is looked at: having none also counts as built, with an empty mesh.
    isBuilt_ = true;
    mesh_.clear();
    const Sprite* sprite = this->sprite();
    if (!sprite) return mesh_;
    // Both sides must be above 0; otherwise the sprite's own size holds.
    const bool isStretched = size_.x > 0 && size_.y > 0;
    const Vec2 size = isStretched ? size_ : sprite->size();
    // The pivot is a share of the size and lands on the node's origin: 0.5, 0.5 at 2 by 1 starts
    // at -1, -0.5.
    const Rect rect{-sprite->pivot().x * size.x, -sprite->pivot().y * size.y, size.x, size.y};
    mesh_.use(sprite->texture());
    if (isStretched && sprite->border()) {
        addSliced(mesh_, *sprite, rect, 1 / sprite->pixelsPerUnit(), Color::white());
    } else {
        mesh_.addRect(rect, sprite->uv(), Color::white());
    }
    if (flipX_) {
        // Mirrors about the pivot, not the middle of the picture. This also turns the winding of
        // the triangles around.
        for (Mesh::Vertex& vertex : mesh_.vertices) vertex.position.x = -vertex.position.x;
    }
    return mesh_;
}

ENGINE_DESCRIBE(MeshFilter) {}
ENGINE_DESCRIBE(MeshRenderer) {}

Color MeshRenderer::shownColor() const {
    // A block's colour takes the place of the material's tint, which then doesn't count.
    return block_ ? block_->color * color() : Renderer::shownColor();
}

const Mesh& MeshRenderer::mesh() const {
    // Static, because a reference to it is returned.
    static const Mesh empty;
    const MeshFilter* filter = node().get<MeshFilter>();
    return filter ? filter->mesh : empty;
}

ENGINE_DESCRIBE(LineRenderer) {
    FIELD_AS(points_, "points");
    FIELD_AS(isLoop_, "loop");
    FIELD_AS(width_, "width");
    FIELD_AS(usesWorldSpace_, "usesWorldSpace");
}

void LineRenderer::setPoints(std::vector<Vec3> points) {
    points_ = std::move(points);
    isBuilt_ = false;
}

void LineRenderer::setLoop(bool on) {
    isLoop_ = on;
    isBuilt_ = false;
}

void LineRenderer::setWidth(float width) {
    width_ = width;
    isBuilt_ = false;
}

Transform3 LineRenderer::place() const {
    // World points are already where they belong, so the node's own place must not move them
    // again.
    return usesWorldSpace_ ? Transform3() : Renderer::place();
}

const Mesh& LineRenderer::mesh() const {
    if (isBuilt_) return mesh_;
    isBuilt_ = true;
    mesh_.clear();
    std::vector<Vec2> points;
    // The line is flat: z is dropped.
    for (const Vec3& point : points_) points.push_back(point.xy());
    if (width_ > 0) mesh_.addLine(points, width_, Color::white(), isLoop_);
    return mesh_;
}

}  // namespace engine

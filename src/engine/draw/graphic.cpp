/*
 * Keeps a graphic's mesh and hands it to the draw list with its colour and material. The mesh is
 * rebuilt late: changes set a flag, and `mesh` calls `build` when the flag is set or the
 * material's version differs from the one it last built with.
 */
#include "engine/draw/graphic.h"

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/draw_list.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace engine {

ENGINE_DESCRIBE(Graphic) {
    FIELD_AS(color_, "color");
    FIELD_AS(material_, "material");
    FIELD_AS(takesTouches_, "takesTouches");
}

void Graphic::setColor(const Color& color) {
    // Needs no rebuild: the colour isn't in the mesh, `shownColor` multiplies it in at drawing.
    color_ = color;
}

void Graphic::setMaterial(AssetPtr<Material> material) {
    if (material_ != material) markChanged();
    material_ = std::move(material);
    ownsMaterial_ = false;
}

Material& Graphic::ownMaterial() {
    if (!ownsMaterial_ || !material_) {
        const Material* shared = sharedMaterial();
        material_ = shared ? shared->copy(" (INSTANCE)") : Material::create("(INSTANCE)");
        ownsMaterial_ = true;
        // The copy's version starts at 0 again and may equal the remembered one, so the flag has
        // to force the rebuild.
        markChanged();
    }
    return *material_;
}

bool Graphic::takesTouchAt(Vec2 point) const {
    return rect().contains(point);
}

Rect Graphic::rect() const {
    const RectTransform* rectangle = node().rectangle();
    return rectangle ? rectangle->rect() : Rect{};
}

const Mesh& Graphic::mesh() {
    const Material* material = sharedMaterial();
    const std::uint32_t version = material ? material->version() : 0;
    if (isChanged_ || version != materialVersion_) {
        // Cleared before `build`, so that a `markChanged` during it counts for the next call.
        isChanged_ = false;
        materialVersion_ = version;
        mesh_.clear();
        build(mesh_);
    }
    return mesh_;
}

void Graphic::draw(DrawList& list, float alpha, const Rect* clip) {
    list.draw(mesh(), node().toWorld(), shownColor(alpha), sharedMaterial(), clip);
}

Color Graphic::shownColor(float alpha) const {
    const Material* material = sharedMaterial();
    const Color color = material ? this->color() * material->tint() : this->color();
    return color.withAlpha(color.a * alpha);
}

void Graphic::enabled() {
    markChanged();
}

}  // namespace engine

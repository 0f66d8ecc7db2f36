/*
 * Keeps the text as a mesh and lays it out again only once isBuilt_ has been cleared. draw()
 * clears it when the scale or the material's version has changed, and mesh() rebuilds on demand.
 */
#include "engine/draw/world_text.h"

#include "engine/assets/assets.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/text_fields.h"
#include "engine/scene/node.h"

namespace engine {

ENGINE_DESCRIBE(WorldText) {
    TEXT_FIELDS;
    FIELD_AS(size_, "size");
}

void WorldText::setSize(Vec2 size) {
    size_ = size;
    markLayout();
}

void WorldText::enabled() {
    Renderer::enabled();
    markLayout();
}

Transform3 WorldText::place() const {
    Transform3 place = node().toWorld();
    // Layout counts in hundredths of a unit, so a width of 1000 spans 10 units; the node's
    // position stays unscaled.
    place.axisX = place.axisX / 100;
    place.axisY = place.axisY / 100;
    return place;
}

Material* WorldText::textMaterial() const {
    if (Material* own = material()) return own;
    return font() ? font()->material() : nullptr;
}

const Mesh& WorldText::mesh() const {
    if (!isBuilt_) {
        mesh_.clear();
        // Laying out the text changes nothing that anybody sees from outside.
        isBuilt_ = const_cast<WorldText*>(this)->buildText(mesh_, scale_.value());
    }
    return mesh_;
}

void WorldText::draw(DrawList& list) {
    const Material* material = textMaterial();
    const std::uint32_t version = material ? material->version() : 0;
    // follow() stands first so that it runs on each draw; after the version test it would
    // sometimes be skipped.
    if (scale_.follow(list, place()) || version != materialVersion_) isBuilt_ = false;
    materialVersion_ = version;
    list.draw(mesh(), scale_.settled(list, place()), shownColor(), material);
}

}  // namespace engine

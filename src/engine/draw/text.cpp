/*
 * Makes a text block a graphic of a canvas: it tells the layout its preferred size, builds its
 * mesh at the scale of the screen, and marks itself changed when text, rectangle or scale change.
 */
#include "engine/draw/text.h"

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/text_fields.h"
#include "engine/scene/node.h"
#include "engine/ui/layout.h"

namespace engine {

ENGINE_DESCRIBE(TextGraphic) {
    TEXT_FIELDS;
}
ENGINE_DESCRIBE(Text) {}
ENGINE_DESCRIBE(PlainText) {}

float TextGraphic::preferredWidth() const {
    return sizeOf(text()).x;
}

float TextGraphic::preferredHeight() const {
    return wraps() ? sizeOf(text(), rect().width).y : sizeOf(text()).y;
}

void TextGraphic::enabled() {
    Graphic::enabled();
    markLayout();
}

void TextGraphic::rectangleChanged() {
    // Not markLayout(), which would mark the node for layout again in answer to its new rectangle.
    dropLayout();
    markChanged();
}

void TextGraphic::layoutChanged() {
    markChanged();
    if (isActive()) layout::mark(node());
}

Material* TextGraphic::sharedMaterial() const {
    if (Material* own = material()) return own;
    return font() ? font()->material() : nullptr;
}

void TextGraphic::build(Mesh& mesh) {
    isWhole_ = buildText(mesh, scale_.value());
}

void TextGraphic::draw(DrawList& list, float alpha, const Rect* clip) {
    const Transform3 place = node().toWorld();
    // An incomplete mesh is built again at each drawing until buildText() has found all its glyph
    // images.
    if (scale_.follow(list, place) || !isWhole_) markChanged();
    list.draw(mesh(), scale_.settled(list, place), shownColor(alpha), sharedMaterial(), clip);
}

}  // namespace engine

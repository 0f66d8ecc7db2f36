/*
 * Puts the sprite that an icon record names on the linked image, or on the node's own image when
 * none is linked.
 */
#include "vistas/ui/task_icon_view.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(VistasTaskOrChoiceIconView) {
    OPTIONAL(_image);
}

void VistasTaskOrChoiceIconView::SetIcon(const VistasTaskOrChoiceIcon& icon, const engine::Color& color) {
    engine::Image* image = _image ? _image.get() : node().get<engine::Image>();
    if (!image) return;
    image->setColor(color == engine::Color::clear() ? engine::Color::white() : color);
    // The atlas key "farm" and the name "gate" look up "farm[gate]". An empty name clears the
    // sprite, and without a sprite the image is switched off.
    image->setSprite(icon.name.empty() ? nullptr
                                       : engine::Assets::current().find<engine::Sprite>(
                                             icon.atlasRef.key() + "[" + icon.name + "]"));
    image->setEnabled(image->sprite() != nullptr);
}

}  // namespace Kestrova::Vistas

/*
 * Switches everything below a node between its normal look and a grey one. The first call of
 * SetOffline walks the tree once and remembers images with their materials and texts with an added
 * component; each call then applies the state to those lists. Nodes added after that walk aren't
 * affected.
 */
#include "ui/screens/no_internet_view.h"

#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/texture.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(IgnoreNoInternetGrayscale) {}

ENGINE_DESCRIBE(NoInternetConnectionView) {
    OPTIONAL(_offlineIcon);
    OPTIONAL(_offlineTab);
    FIELD(_grayscaleMaterial);
    FIELD(_grayscaleFaceTexture);
    FIELD(_disableObjects);
}

void NoInternetConnectionView::SetOffline(bool offline) {
    _offline = offline;
    // Must run before materials are changed below, because Collect stores the current ones as
    // those to restore.
    if (!std::exchange(_initialized, true)) Collect(node());
    for (const auto& sign : {_offlineIcon, _offlineTab}) {
        if (sign) sign->setActive(offline);
    }
    for (const auto& object : _disableObjects) {
        if (object) object->setActive(!offline);
    }
    for (const auto& [image, material] : _childImages) {
        if (image) image->setMaterial(offline ? _grayscaleMaterial : material);
    }
    for (const auto& text : _childTexts) {
        if (text) text->SetGrayscale(offline);
    }
}

void NoInternetConnectionView::Collect(const engine::Node& parent) {
    for (engine::Node* child : parent.children()) {
        if (!child->get<IgnoreNoInternetGrayscale>()) {
            auto* image = child->get<engine::Image>();
            // An image that shares its node with a RectMask keeps its material.
            if (image && !child->get<engine::RectMask>()) _childImages.emplace_back(image, image->material());
            if (child->get<engine::Text>()) {
                auto& text = child->add<GrayscaleInkline>();
                text.InitMaterial(_grayscaleFaceTexture);
                _childTexts.emplace_back(&text);
            }
        }
        // Stands outside the check, so children of an ignored node are still collected.
        Collect(*child);
    }
}

}  // namespace Kestrova::Tillwick::Presentation

#pragma once

#include <utility>
#include <vector>

#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "ui/texts/text_looks.h"

namespace Kestrova::Tillwick::Presentation {

// Its node keeps its colours while a view around it is offline; those below it don't.
class IgnoreNoInternetGrayscale final : public engine::Component {
    ENGINE_TYPE(IgnoreNoInternetGrayscale, engine::Component)
};

// Shows what needs the network without colour while there is none. It learns what is below it when it is first told.
class NoInternetConnectionView final : public engine::Component {
    ENGINE_TYPE(NoInternetConnectionView, engine::Component)

public:
    bool Offline() const { return _offline; }
    void SetOffline(bool offline);

private:
    void Collect(const engine::Node& parent);

    engine::Ref<engine::Node> _offlineIcon, _offlineTab;
    engine::AssetPtr<engine::Material> _grayscaleMaterial;
    engine::AssetPtr<engine::Texture> _grayscaleFaceTexture;
    std::vector<engine::Ref<engine::Node>> _disableObjects;  // switched off while offline

    std::vector<std::pair<engine::Ref<engine::Image>, engine::AssetPtr<engine::Material>>> _childImages;
    std::vector<engine::Ref<GrayscaleInkline>> _childTexts;
    bool _initialized = false, _offline = false;
};

}  // namespace Kestrova::Tillwick::Presentation

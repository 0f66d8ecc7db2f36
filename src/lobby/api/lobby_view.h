#pragma once

#include "core/api/disposable.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// Where the farm's screen has room for what the flow of states puts there. States find it as a shared view.
class LobbyView final : public engine::Component {
    ENGINE_TYPE(LobbyView, engine::Component)

public:
    engine::Node* InAppBadgeContainer() const { return _inAppBadgeContainer.get(); }
    // Shown with the badge.
    engine::Node* InAppBadgeRootTransform() const { return _inAppBadgeRootTransform.get(); }
    engine::Node* GcoButton() const { return _gcoButton.get(); }

    void created() override;
    void destroyed() override { _disposables.Dispose(); }

private:
    engine::Ref<engine::Node> _inAppBadgeContainer, _inAppBadgeRootTransform, _gcoButton;
    Assets::DisposableCollection _disposables;
};

}  // namespace Kestrova::Tillwick

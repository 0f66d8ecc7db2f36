#pragma once

#include "core/api/disposable.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace Kestrova::Tillwick {

// Where other features put their buttons on the farm's screen. Found through `SharedView<LobbyView>`.
class LobbyView final : public engine::Component {
    ENGINE_TYPE(LobbyView, engine::Component)

public:
    engine::Node* InAppBadgeContainer() const { return _inAppBadgeContainer.get(); }
    engine::Node* InAppBadgeRootTransform() const { return _inAppBadgeRootTransform.get(); }
    engine::Node* GcoButton() const { return _gcoButton.get(); }

    void created() override;
    void destroyed() override;

private:
    engine::Ref<engine::Node> _inAppBadgeContainer, _inAppBadgeRootTransform, _gcoButton;
    Assets::DisposableCollection _disposables;
};

}  // namespace Kestrova::Tillwick

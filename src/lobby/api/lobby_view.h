#pragma once

#include "core/api/disposable.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace Kestrova::Tillwick {

// Where the badges of in-app messages and the cash-out button are put, which are loaded while the game runs. Found through
// `SharedView<LobbyView>`. All other features have their buttons in `content/farm/feature_buttons.json`.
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

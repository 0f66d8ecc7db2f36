#pragma once

#include "core/api/disposable.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// Where the level's screen has room for what the flow of states puts there. States find it as a shared view.
class LevelView final : public engine::Component {
    ENGINE_TYPE(LevelView, engine::Component)

public:
    engine::Node* InAppBadgeContainer() const { return _inAppBadgeContainer.get(); }

    void created() override;
    void destroyed() override { _disposables.Dispose(); }

private:
    engine::Ref<engine::Node> _inAppBadgeContainer;
    Assets::DisposableCollection _disposables;
};

}  // namespace Kestrova::Tillwick

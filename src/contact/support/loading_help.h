#pragma once

#include "engine/draw/text.h"
#include "engine/scene/component.h"
#include "engine/ui/button.h"

namespace Kestrova::TillwickShared::UI {

// A small button of the loading screen for players whose game doesn't start: it appears after a while, and writes to
// support. Stands beside the button's node, which is switched off until then.
class LoadingScreenCustomerSupportView final : public engine::Component {
    ENGINE_TYPE(LoadingScreenCustomerSupportView, engine::Component)

public:
    void created() override;
    void enabled() override;

private:
    static engine::Task<void> ContactSupport(engine::Ref<LoadingScreenCustomerSupportView> self);

    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Text> _helpText;
    bool _isWaitingForLogs = false;
};

}  // namespace Kestrova::TillwickShared::UI

#pragma once

#include "cloud/api/account.h"
#include "engine/draw/text.h"
#include "engine/scene/component.h"
#include "engine/ui/button.h"

namespace Kestrova::Tillwick {

// Stands on a pop-up with a button to sign in, and shows that button while there is somebody to sign in.
class LoginButtons final : public engine::Component {
    ENGINE_TYPE(LoginButtons, engine::Component)

public:
    void created() override;
    void enabled() override { Refresh(); }
    void update() override;

private:
    void Refresh();

    engine::Ref<engine::Button> _googleButton;
    engine::Ref<engine::Text> _reward;  // in coins, as long as there is one
    UiLoginCommon _login;
};

}  // namespace Kestrova::Tillwick

#include "cloud/account/login_buttons.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LoginButtons) {
    FIELD(_googleButton);
    OPTIONAL(_reward);
}

void LoginButtons::created() {
    _googleButton->onClick.subscribe(life(), [this] {
        _googleButton->setInteractable(false);
        // The pop-up may be gone before the answer comes.
        _login.OnGoogleLogin([self = engine::Ref<LoginButtons>(this)] {
            if (!self) return;
            self->_googleButton->setInteractable(true);
            self->Refresh();
            // Others may move to where he has tapped.
            engine::Node* place = self->_googleButton->node().parent();
            if (place && !self->_googleButton->isActive()) Presentation::StandsStill::Await(*place);
        });
    });
}

void LoginButtons::Refresh() {
    _googleButton->node().setActive(_login.GetLoginButtonStates().Google);
    if (!_reward) return;
    const int coins = UiLoginCommon::RewardForFirstLogin();
    _reward->setText(engine::formatShown("+{0}", {coins}));
    _reward->node().setActive(coins > 0);
}

}  // namespace Kestrova::Tillwick

/*
 * Signs the player in by a button, and decides whether that button is shown and how many coins it
 * promises. LoginButtons compares the button with UiLoginCommon's answer at each update and
 * refreshes only on a difference. A tap locks the button and starts SignInByButton, which works
 * against a time limit, reports failures in a pop-up and then runs the callback that unlocks the
 * button.
 */
#include "cloud/account/login_buttons.h"

#include "cloud/api/cloud.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/node.h"
#include "host/api/am.h"
#include "host/api/engine_timeout.h"
#include "host/api/network.h"
#include "platform/services.h"
#include "ui/api/popups.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick {
namespace {

// The callback is taken by value, so that it lives in the coroutine until the answer comes.
engine::Task<void> SignInByButton(bool isApple, std::function<void()> onFinally) {
    const App::EngineCancellationTokenSource timeout(30.0f);
    try {
        auto& api = AM::Get<ISignInApi>();
        co_await (isApple ? api.SignInAppleAsync(timeout.Token()) : api.SignInGoogleAsync(timeout.Token()));
    } catch (const engine::Error& error) {
        // Whoever calls it off himself needs no word.
        if (!error.isCancelled() || timeout.Token().isCancelled()) {
            engine::logException(error, "Signing in");
            if (auto* popups = AM::Find<Marrowtap::IPopupManager>())
                HasInternet() ? popups->ShowSignInError() : popups->ShowNoInternetPopup();
        }
    }
    // Reached after success and after a caught error alike, since the button stays locked without
    // it.
    if (onFinally) onFinally();
}

}  // namespace

UiLoginCommon::ButtonStates UiLoginCommon::GetLoginButtonStates() const {
    const auto* api = AM::Find<ISignInApi>();
    // Empty states hide every button: there is no service, he is signed in already, or there is no
    // network.
    if (!api || api->IsAppleUser() || api->IsGoogleUser() || !HasInternet()) return {};
    return {.Google = platform::Services::current().device.platformName == "Android"};
}
int UiLoginCommon::RewardForFirstLogin() {
    // Zero stands for no reward. The device's preference outlasts a change of save and the
    // variable goes along with the save, so either of them rules out a second reward.
    if (engine::Preferences::current().has("RewardedLogin") ||
        AM::Get<Player2>().Vars().HasValue(RewardedVariable))
        return 0;
    return AM::Get<IConfiguration>().GetInt("reward_for_google_login", 200);
}
void UiLoginCommon::OnAppleLogin(std::function<void()> onFinally) const {
    SignInByButton(true, std::move(onFinally)).forget();
}
void UiLoginCommon::OnGoogleLogin(std::function<void()> onFinally) const {
    SignInByButton(false, std::move(onFinally)).forget();
}

ENGINE_DESCRIBE(LoginButtons) {
    FIELD(_googleButton);
    OPTIONAL(_reward);
}

void LoginButtons::created() {
    _googleButton->onClick.subscribe(life(), [this] {
        // Locked before the request, so that a second tap can't start another one.
        _googleButton->setInteractable(false);
        // The pop-up may be gone before the answer comes.
        _login.OnGoogleLogin([self = engine::Ref<LoginButtons>(this)] {
            if (self) self->_googleButton->setInteractable(true);
        });
    });
}

void LoginButtons::update() {
    // The player has signed in, or the network has come or gone.
    engine::Node& button = _googleButton->node();
    // Asks what is shown and not what was shown last, so the steps below run only when the answer
    // changes.
    if (button.isSelfActive() == _login.GetLoginButtonStates().Google) return;
    Refresh();
    // Others may move to where he is about to tap.
    if (button.parent()) Presentation::StandsStill::Await(*button.parent());
}

void LoginButtons::Refresh() {
    _googleButton->node().setActive(_login.GetLoginButtonStates().Google);
    if (!_reward) return;
    const int coins = UiLoginCommon::RewardForFirstLogin();
    // 200 coins read "+200". At zero the text is set, too, but its node is hidden below.
    _reward->setText(engine::formatShown("+{0}", {coins}));
    _reward->node().setActive(coins > 0);
}

}  // namespace Kestrova::Tillwick

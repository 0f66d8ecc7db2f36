/*
 * Switches two marks on the farm's screen. The offline mark follows messages, and each handler
 * looks up the half that its message doesn't carry. The settings badge checks its conditions when
 * enabled and then about once a second.
 */
#include "lobby/screen/lobby_indicators.h"

#include "ads/api/no_ads.h"
#include "contact/api/notifications.h"
#include "core/api/messenger.h"
#include "data/api/connection_status.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/messages.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(NoInternetConnectionLobbyIndicatorView) {
    FIELD(_noInternetConnectionIndicator);
}

void NoInternetConnectionLobbyIndicatorView::created() {
    auto& messenger = Messaging::Messenger::Default();
    const auto show = [this](bool isConnected, bool hasNoAds) {
        _noInternetConnectionIndicator->setActive(!isConnected && !hasNoAds);
    };
    life().add(messenger.Register<ConnectionStatusChangedMessage>(
        [show](const ConnectionStatusChangedMessage& status) {
            const auto* noAds = AM::Find<INoAdsStatus>();
            show(status.HasConnection(), noAds && noAds->IsNoAdsActive());
        }));
    life().add(messenger.Register<NoAdsStatusChangedMessage>([show](const NoAdsStatusChangedMessage& status) {
        // Without a handler the device counts as online, so a missing service doesn't bring up the
        // mark.
        const auto* connection = AM::Find<Http::HttpConnectionStatusHandler>();
        show(!connection || connection->IsConnectionAvailable(), status.HaveAnyNoAds());
    }));
}

ENGINE_DESCRIBE(NotificationSettingsBadgeController) {
    FIELD(_badge);
}

void NotificationSettingsBadgeController::update() {
    if (engine::Session::current().clock().realtime() >= _nextUpdate) UpdateState();
}

void NotificationSettingsBadgeController::UpdateState() {
    constexpr double interval = 1;
    // Also set when the component is enabled, so update then waits a full second.
    _nextUpdate = engine::Session::current().clock().realtime() + interval;
    const auto* reminders = AM::Find<Notifications::INotificationsFeature>();
    // One switch that is off is enough: on in the game but off in the system still shows the
    // badge. Days are UTC days, so a look at 23:50 UTC hides it for ten minutes.
    _badge->setActive(reminders && reminders->IsInitializedAndEnabled() &&
                      reminders->SettingsToggleEnabled() &&
                      !(reminders->NotificationsEnabled() && reminders->SystemNotificationsEnabled()) &&
                      reminders->LastNotificationsSettingsOpenTime().date() != engine::utcNow().date());
}

}  // namespace Kestrova::Tillwick

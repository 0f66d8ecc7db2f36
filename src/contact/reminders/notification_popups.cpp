/*
 * Runs the question that is put to the player ahead of the device's own request, and the popup
 * that leads to the device's settings. The action shows the popup, a button closes it with or
 * without an answer, OnPopupClosed keeps that answer, and InvokeAsync turns a yes into a
 * permission request.
 */
#include "contact/reminders/notification_popups.h"

#include "contact/api/notifications.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

using Notifications::INotificationsFeature;

engine::Task<void> NotificationsAuthorizationAction::InvokeAsync(engine::CancelToken token) {
    // The coroutine has only a bare this, so self keeps the action alive while the popup is open.
    const auto self = shared_from_this();
    co_await PopupAction::InvokeAsync(std::move(token));
    auto* feature = AM::Find<INotificationsFeature>();
    // Checked again after the wait, since the permission may have been given or asked for
    // meanwhile.
    if (_isConfirmed && feature && feature->ShouldRequestPermissionAuthorization())
        co_await feature->RequestPermissionAuthorizationAsync();
}

void NotificationsAuthorizationAction::OnPopupClosed(bool, const std::any& outData) {
    // The pointer form of any_cast gives null for an empty or foreign value instead of throwing,
    // so a popup closed without an answer counts as a no.
    const auto* answer = std::any_cast<NotificationAuthorizationOutData>(&outData);
    _isConfirmed = answer && answer->Confirmed;
}

namespace Presentation {

ENGINE_DESCRIBE(NotificationAuthorizationPopup) {
    FIELD(_confirmButton);
    FIELD(_laterButton);
}

void NotificationAuthorizationPopup::created() {
    APopup::created();
    _confirmButton->onClick.subscribe(life(),
                                      [this] { Hide(false, NotificationAuthorizationOutData{true}); });
    _laterButton->onClick.subscribe(life(), [this] { Hide(true); });
}

ENGINE_DESCRIBE(OpenNotificationSettingsPopup) {
    FIELD(_confirmButton);
}

void OpenNotificationSettingsPopup::created() {
    APopup::created();
    _confirmButton->onClick.subscribe(life(), [this] {
        if (auto* feature = AM::Find<INotificationsFeature>()) feature->OpenSystemNotificationSettings();
        Hide(true);
    });
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick

/*
 * Declares the popup that asks about reminders, the action that shows it and acts on the answer,
 * and the popup that leads to the device's settings. The answer travels from the popup to the
 * action as NotificationAuthorizationOutData.
 */
#pragma once

#include "engine/ui/button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

struct NotificationAuthorizationOutData {
    bool Confirmed = false;
};

// Asks whether reminders are welcome, before the device does.
class NotificationsAuthorizationAction final : public Marrowtap::PopupAction {
public:
    // The action must be owned by a shared_ptr, because InvokeAsync calls shared_from_this.
    NotificationsAuthorizationAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::notifications_auth_popup, placement, std::move(funnel)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    // Has to run before the base's InvokeAsync finishes, since the answer is read right after it.
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    // Stays false unless the popup closes with a confirmed answer.
    bool _isConfirmed = false;
};

namespace Presentation {

class NotificationAuthorizationPopup final
    : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData, NotificationAuthorizationOutData> {
    ENGINE_TYPE(NotificationAuthorizationPopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _confirmButton, _laterButton;
};

// Where the device has refused reminders, only its settings allow them.
class OpenNotificationSettingsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(OpenNotificationSettingsPopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _confirmButton;
};

}  // namespace Presentation
}  // namespace Kestrova::Tillwick

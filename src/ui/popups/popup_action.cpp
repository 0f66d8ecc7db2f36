#include "ui/api/popup_action.h"

#include "app/api/am.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "ui/api/message_popup.h"
#include "ui/popups/popup_messages.h"

namespace Marrowtap {

using Kestrova::Tillwick::AM;

namespace {

// Cancelled when the popup can't be shown now.
engine::Task<void> ShowAsync(PopupID id, std::any inData, PopupEventData eventData,
                             PopupCloseCompleted closeCompleted) {
    engine::CompletionSource<void> closed;
    PopupCallbacks callbacks;
    callbacks.CloseCompleted = [closed, closeCompleted = std::move(closeCompleted)](
                                   APopup* popup, bool cancelled, const std::any& inData,
                                   const std::any& outData) {
        if (closeCompleted) {
            engine::guarded("PopupAction", [&] { closeCompleted(popup, cancelled, inData, outData); });
        }
        closed.trySetResult();
    };
    auto* popups = AM::Find<IPopupManager>();
    if (!popups || !popups->Show(id, std::move(inData), std::move(eventData), std::move(callbacks))) {
        closed.trySetCancelled();
    }
    return closed.task();
}

}  // namespace

PopupAction::PopupAction(PopupID id, const Kestrova::Tillwick::Placement* placement,
                         Kestrova::Tracking::FunnelPtr funnel, bool requiresInternet)
    : PlacementAction(placement, std::move(funnel)), _popupId(id), _requiresInternet(requiresInternet) {
    _eventData.Name = engine::enumName(id);
    _eventData.Funnel = Funnel();
    const auto* flow = Funnel().get();
    _eventData.Trigger = flow ? flow->Trigger.value_or("") : "";
    _eventData.TriggerPlace = flow ? flow->Source.value_or("") : "";
    if (_eventData.Trigger.empty()) _eventData.Trigger = "auto_opened";
}

std::string PopupAction::Tag() const {
    return engine::enumName(_popupId);
}

engine::Task<void> PopupAction::InvokeAsync(engine::CancelToken) {
    if (_requiresInternet && !HasInternet()) return ShowNoInternetAsync();
    return ShowPopupAsync(_popupId, _inData);
}

engine::Task<void> PopupAction::ShowPopupAsync(PopupID id, std::any inData) {
    if (_eventData.TriggerPlace.empty()) _eventData.TriggerPlace = engine::classNameOf(*this);
    return ShowAsync(
        id, std::move(inData), _eventData,
        [self = shared_from_this()](APopup*, bool cancelled, const std::any&, const std::any& outData) {
            self->OnPopupClosed(cancelled, outData);
        });
}

engine::Task<void> PopupAction::ShowNoInternetAsync() {
    return engine::doneTask();
}

engine::Task<void> PopupAction::ShowMessageAsync(std::string message, std::string header) {
    return ShowAsync(PopupID::message,
                     Kestrova::MessagePopupInData{std::move(message), std::move(header), "Ok"}, {}, {});
}

}  // namespace Marrowtap

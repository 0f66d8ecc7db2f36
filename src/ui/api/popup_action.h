#pragma once

#include <any>
#include <utility>

#include "core/api/async_action.h"
#include "ui/api/popups.h"

namespace Marrowtap {

// Shows a popup when its turn in a queue has come, and ends when the popup is gone.
class PopupAction final : public Kestrova::Actions::IAsyncAction {
public:
    PopupAction(IPopupManager& popups, PopupID id, std::any inData, PopupEventData eventData)
        : _popups(popups), _id(id), _inData(std::move(inData)), _eventData(std::move(eventData)) {}

    engine::Task<void> InvokeAsync(engine::CancelToken) override {
        engine::CompletionSource<void> closed;
        PopupCallbacks callbacks;
        callbacks.CloseCompleted = [closed](APopup*, bool, const std::any&, const std::any&) {
            closed.trySetResult();
        };
        if (!_popups.Show(_id, _inData, _eventData, std::move(callbacks))) closed.trySetCancelled();
        return closed.task();
    }

private:
    IPopupManager& _popups;
    PopupID _id;
    std::any _inData;
    PopupEventData _eventData;
};

}  // namespace Marrowtap

#pragma once

#include <any>
#include <concepts>
#include <memory>
#include <string>
#include <utility>

#include "engine/base/ref.h"
#include "host/api/placements.h"
#include "host/api/window_action.h"
#include "ui/api/popup_data.h"
#include "ui/api/popups.h"

namespace Marrowtap {

// Shows a popup when its turn in a queue has come, and ends when the popup is gone. Features derive their own from it:
// these decide in `InvokeAsync` whether there is anything to show, and act on the answer in `OnPopupClosed`. What they
// schedule there runs right after this action.
//
//     class GiftAction final : public Marrowtap::PopupAction {
//     public:
//         GiftAction(SkuBundle gift, const Placement* placement, Tracking::FunnelPtr funnel)
//             : PopupAction(PopupID::gift_popup, GiftInData{gift}, placement, std::move(funnel)) {}
//
// Make actions with `std::make_shared`: the open popup keeps its action alive. One that was made in place hears of the
// popup's end only as long as it lives.
class PopupAction : public Kestrova::Tillwick::PlacementAction,
                    public Kestrova::Tillwick::ITaggable,
                    public Kestrova::Tillwick::IWindowAction,
                    public std::enable_shared_from_this<PopupAction>,
                    public engine::Referable {
public:
    // In-data that knows no flow yet gets this one.
    template <class TInData>
    PopupAction(PopupID id, TInData inData, const Kestrova::Tillwick::Placement* placement,
                Kestrova::Tracking::FunnelPtr funnel, bool requiresInternet = false)
        : PopupAction(id, placement, std::move(funnel), requiresInternet) {
        SetInData(std::move(inData));
    }
    PopupAction(PopupID id, const Kestrova::Tillwick::Placement* placement,
                Kestrova::Tracking::FunnelPtr funnel, bool requiresInternet = false);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    // The popup's name, unless there is more to tell.
    std::string Tag() const override;
    bool HasOpened() const override { return _hasOpened; }
    // What the player may buy, join or read, and hasn't asked for.
    bool IsInvitation() const override;
    // What analytics hears of the opening. The trigger's place is the action's class where nobody names another.
    PopupEventData& EventData() { return _eventData; }

    // A plain notice with the button "Ok". Ends when it is closed.
    static engine::Task<void> ShowMessageAsync(std::string message, std::string header);

protected:
    template <class TInData>
    void SetInData(TInData inData) {
        if constexpr (std::derived_from<TInData, Kestrova::Tillwick::Presentation::PopupData>) {
            if (!inData.Funnel) inData.Funnel = Funnel();
        }
        _inData = std::move(inData);
    }
    engine::Task<void> ShowPopupAsync(PopupID id, std::any inData);
    // In place of the popup, when it needs a connection and there is none.
    virtual engine::Task<void> ShowNoInternetAsync();
    // `cancelled` when the player closed it without an answer. An error here is logged and holds nobody up.
    virtual void OnPopupClosed(bool cancelled, const std::any& outData) {}

private:
    PopupID _popupId;
    bool _requiresInternet, _hasOpened = false;
    PopupEventData _eventData;
    std::any _inData;
};

}  // namespace Marrowtap

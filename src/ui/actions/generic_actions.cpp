/*
 * Builds popup and story actions that placements run one after another. The popup actions choose a
 * popup id and its data in their constructors and leave the showing to PopupAction, so their texts
 * are fixed when the action is made, not when it appears. Some add a step around that: an
 * analytics event before the popup, or a jump to the store after it. The story action shows no
 * popup and instead hands out a task that ends with the script.
 */
#include "core/api/analytics_event.h"
#include "engine/assets/assets.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "store/api/store_popup.h"
#include "story/api/tutorials.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_id.h"
#include "vistas/api/farm_loading.h"

namespace Kestrova::Tillwick {

using Tracking::FunnelPtr;

namespace {

// With a connection this returns the store text without asking the store, so it fits only when
// buying is already known to be impossible.
MessagePopupInData WhyNothingCanBeBought() {
    if (!HasInternet()) {
        return {Localized("message.popup_bad.internet.text", "In order to purchase connect to the Internet."),
                Localized("message.popup_bad.internet.title", "No Internet connection"), "Ok"};
    }
    return {Localized("message.popup.store_not_init",
                      "Store is not initialized yet. Please try again a bit later."),
            Localized("message.popup.slow_connection", "Slow connection"), "Ok"};
}

}  // namespace

// The popup data takes the message before the title, the reverse of the parameters here, so the
// two strings change places.
MessageAction::MessageAction(std::string title, std::string message, std::string button,
                             const Tillwick::Placement* placement, FunnelPtr funnel)
    : PopupAction(PopupID::message,
                  MessagePopupInData{std::move(message), std::move(title), std::move(button)}, placement,
                  std::move(funnel)) {}

FarmLoadErrorAction::FarmLoadErrorAction(const Tillwick::Placement* placement, FunnelPtr funnel)
    : MessageAction(Localized("message.popup.loading_error", "Loading Error"),
                    Localized("message.popup.farm_load_err",
                              "Farm download incomplete. Some items may not be displayed correctly."),
                    "Ok", placement, std::move(funnel)) {}

void FarmLoadErrorAction::RegisterPlacements(PlacementCollection& placements) {
    // The loader is looked up each time the placement fires, and a scene without one, or without a
    // result yet, queues nothing.
    placements["AppLoaded"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* loader = AM::Scene<IFarmLoader>();
        const FarmLoadResultPtr last = loader ? loader->LastLoadResult() : nullptr;
        if (last && last->IsIncomplete()) {
            queue.Add(std::make_shared<FarmLoadErrorAction>(args.Placement(), args.Funnel()));
        }
    });
}

engine::Task<void> FarmLoadErrorAction::InvokeAsync(engine::CancelToken token) {
    // Analytics is optional: without a provider the event is skipped and the popup still opens.
    if (auto* analytics = AM::Find<Analytics::IAnalyticsProvider>()) {
        Analytics::GetEventBuilder(analytics, "download_failed_dialog_shown").Send();
    }
    return PopupAction::InvokeAsync(std::move(token));
}

PurchasingUnavailableAction::PurchasingUnavailableAction(const Tillwick::Placement* placement,
                                                         FunnelPtr funnel)
    : PopupAction(PopupID::message, WhyNothingCanBeBought(), placement, std::move(funnel)) {}

ProductPurchasedAction::ProductPurchasedAction(const Tillwick::Placement* placement, FunnelPtr funnel)
    : PopupAction(PopupID::product_purchased, placement, std::move(funnel)) {}

NoInternetConnectionPopupAction::NoInternetConnectionPopupAction(FunnelPtr funnel)
    : PopupAction(PopupID::no_connection_popup, nullptr, std::move(funnel)) {}

void NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(FunnelPtr funnel) {
    auto* placements = AM::Find<PlacementCollection>();
    // A request made while the placements are busy is dropped, not kept for later.
    if (placements && !placements->IsBusy())
        placements->Invoke(std::make_shared<NoInternetConnectionPopupAction>(std::move(funnel)));
}

void NoInternetConnectionPopupAction::OnPopupClosed(bool cancelled, const std::any&) {
    if (cancelled) return;
    Presentation::StorePopupInData store;
    store.ScrollTo = Presentation::ScrollToEnum::NoAdsBundle;
    InvokePlacement("Store", PlacementArgs(store, Funnel()));
}

// Only a reference to the controller is kept, so it must outlive the action. A null pointer throws
// before the reference is bound.
RunScriptAction::RunScriptAction(INovelController* novelController, std::string script, std::string tag,
                                 bool addExitCommand, const Tillwick::Placement* placement, FunnelPtr funnel)
    : PlacementAction(placement, std::move(funnel)),
      _novelController(novelController ? *novelController
                                       : throw engine::Error::argumentNull("novelController")),
      _script(std::move(script)),
      _tag(std::move(tag)),
      _addExitCommand(addExitCommand) {}

engine::Task<void> RunScriptAction::InvokeAsync(engine::CancelToken) {
    // The callback takes its own copy of the source because this local is gone once the function
    // returns. The token is ignored, so cancelling doesn't end the wait; only the callback does.
    engine::CompletionSource<void> ended;
    // The line break gives the command a line of its own: "a" becomes "a", then "@@exit".
    const std::string text = _addExitCommand ? _script + "\n@@exit" : _script;
    _novelController.RunScripts(_tag, {engine::TextAsset::create(text, _tag)},
                                [ended] { ended.trySetResult(); });
    return ended.task();
}

}  // namespace Kestrova::Tillwick

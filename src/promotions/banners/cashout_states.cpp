/*
 * Puts the cash-out button on the farm and turns a tap on it into a message. GcoButtonRootState
 * loads the button for players in the configured segments and hands it over through the shared
 * ButtonPlace, where GcoButtonIdleState waits for it. A tap then completes the idle state with the
 * command that opens the message.
 */
#include "promotions/banners/cashout_states.h"

#include "core/api/analytics_event.h"
#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "features/api/app_info.h"
#include "features/api/segments.h"
#include "promotions/messages/in_app_message_state.h"

namespace Kestrova::GcoButton {

using Incent::CashoutButtonController;
using ButtonPlace = Assets::SharedView<CashoutButtonController>;

namespace {

// The letter after "gco_" is a Cyrillic one: configurations have it so.
constexpr const char *CashoutMessage = "gco_cashout_inapp_id",
                     *CollectMessage = "gco_\xD1\x81ollect_inapp_id";

}  // namespace

engine::Task<States::CommandPtr> GcoButtonRootState::Execute(States::IStateContext& context,
                                                             engine::CancelToken token) {
    const auto& settings = context.Get<IConfiguration>();
    if (!context.Get<Segments::ISegmentQueryable>().Query()->ContainsCsvAny(
            settings.GetString("gco_segments", ""))) {
        Logging::Info(context.Logger(), "Player is not in GCO segments, skipping button initialization.");
        // The state runs on as usual; just the button is left out, and ButtonPlace gets no view
        // from here.
        co_return co_await StateWithCompletionSource::Execute(context, token);
    }
    auto& resources = context.Resources();
    auto* button = co_await context.Get<Assets::IViewAssetLoader>().GetView<CashoutButtonController>(
        resources, "GCO_Button", _container.get(), token);
    // The idle state may get the button before Initialize has run. That does no harm, as taps
    // raise nothing until an answer allows collecting or cashing out.
    context.Get<ButtonPlace>().SetView(button, resources);
    // Added before the container is shown and before Initialize, which can throw, so the container
    // is hidden with the release of the resources in that case too. The lambda has its own Ref,
    // since the node may be gone by then.
    resources.Add([container = _container] {
        if (container) container->setActive(false);
    });
    if (_container) _container->setActive(true);
    button->Initialize(context.Get<Logging::ILoggerFactory>(), context.Get<Http::IHttpClientFactory>(),
                       settings.GetString("gco_api_url", "https://services.tillwick.invalid/cashout"),
                       context.Get<Tillwick::IAppInfo>().Idfa(),
                       settings.GetString("gco_bundle_id", "com.tillwick"));
    co_return co_await StateWithCompletionSource::Execute(context, token);
}

engine::Task<States::CommandPtr> GcoButtonIdleState::Execute(States::IStateContext& context,
                                                             engine::CancelToken token) {
    CashoutButtonController* button = co_await context.Get<ButtonPlace>().WaitForView(token);
    // Both subscriptions live as long as this coroutine, so taps are heard just while the state
    // runs and the captured context stays valid.
    const engine::Subscription cashout =
        button->CashoutClicked.subscribe([this, &context] { IconClicked(context, false); });
    const engine::Subscription collect =
        button->CollectClicked.subscribe([this, &context] { IconClicked(context, true); });
    co_return co_await StateWithCompletionSource::Execute(context, token);
}

void GcoButtonIdleState::IconClicked(States::IStateContext& context, bool collect) {
    // One funnel is shared by the analytics event and the message, so what follows can be traced
    // to the same tap.
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "Lobby";
    funnel->Trigger = "click";
    funnel->Type = collect ? "IncentCollect" : "IncentCashout";
    GetEventBuilder(context.Find<Analytics::IAnalyticsProvider>(), "icon_clicked").AddFunnel(funnel).Send();
    // Without a configured id, 0 is passed on to Open.
    const std::int32_t message =
        context.Get<IConfiguration>().GetInt(collect ? CollectMessage : CashoutMessage, 0);
    CompletionSource.trySetResult(Tillwick::InAppMessageState::Open(message, funnel));
}

}  // namespace Kestrova::GcoButton

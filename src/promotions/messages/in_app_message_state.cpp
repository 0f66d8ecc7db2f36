/*
 * Runs one step of the flow: it shows a message and waits until its action reports back. Open
 * looks the message up when the lazy command is resolved, not when it is made. Execute still
 * handles an action that can't be created, by going back.
 */
#include "promotions/messages/in_app_message_state.h"

#include "engine/base/async.h"
#include "host/api/placement_collection.h"
#include "promotions/messages/in_app_message_screens.h"

namespace Kestrova::Tillwick {

States::CommandPtr InAppMessageState::Open(std::int32_t inAppId, Tracking::FunnelPtr funnel) {
    const auto create = [args = Args{inAppId, std::move(funnel)}](IServiceProvider& services) {
        const bool isKnown = services.Get<InAppMessagesFeature>().TryGetInApp(args.InAppId) != nullptr;
        return isKnown ? States::Commands::GoTo<InAppMessageState>(args) : nullptr;
    };
    return States::Commands::Lazy(create, "InAppMessageState");
}

engine::Task<States::CommandPtr> InAppMessageState::Execute(States::IStateContext& context,
                                                            engine::CancelToken token) {
    const auto action = Presentation::InAppMessageAction::Create(_args.InAppId, _args.Funnel);
    if (!action) co_return States::Commands::GoBack();
    // On a queue of its own, which also runs what the message's button leads to.
    const engine::CompletionSource<void> done;
    // The callback shares its result with the wait below, whatever flag it brings. The token is
    // given to that wait, not to the action.
    context.Get<PlacementCollection>().InvokeImmediate(action, [done](bool) { done.trySetResult(); });
    co_await engine::withCancellation(done.task(), token);
    co_return States::Commands::GoBack();
}

}  // namespace Kestrova::Tillwick

/*
 * On each call from the update provider, checks whether the placements are busy and, if so,
 * completes the state with the step to WaitPlacementsIdleState.
 */
#include "host/placements/placements_idle_state.h"

namespace Kestrova::Tillwick {

engine::Task<States::CommandPtr> PlacementsIdleState::Execute(States::IStateContext& context,
                                                              engine::CancelToken token) {
    // Held in the coroutine until the base state has ended, so the check stays subscribed
    // throughout the wait.
    const engine::Subscription check =
        _updateProvider.Subscribe([source = CompletionSource, &placements = _placements] {
            if (placements.IsBusy()) source.trySetResult(States::Commands::GoTo<WaitPlacementsIdleState>());
        });
    co_return co_await StateWithCompletionSource::Execute(context, token);
}

}  // namespace Kestrova::Tillwick

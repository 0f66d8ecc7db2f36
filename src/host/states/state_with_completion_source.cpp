/*
 * Suspends a state until its completion source gets a command, and turns a cancelled token into a
 * cancellation of that source.
 */
#include "host/states/state_with_completion_source.h"

namespace Kestrova::States {

engine::Task<CommandPtr> StateWithCompletionSource::Execute(IStateContext&, engine::CancelToken token) {
    const auto source = CompletionSource;
    const engine::CancelRegistration registration =
        token.onCancel([source, token] { source.trySetCancelled(token); });
    co_return co_await source.task();
}

}  // namespace Kestrova::States

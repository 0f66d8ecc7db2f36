#pragma once

#include "engine/base/cancel.h"
#include "engine/base/task.h"
#include "host/api/service_collection.h"

// The cloud SDK checks once in each run whether it can be used. Whoever uses it waits for the outcome first:
//
//     co_await FirebaseInitializer::WaitInitializedAsync(token);

namespace Kestrova::Firebase {

namespace FirebaseInitializer {

// Starts the check; once in a run. Cancelling the token before the check has ended cancels it for everybody.
engine::Task<void> InitializeAsync(engine::CancelToken token);
// Ends as the initialization ends, also when that begins later. The token ends only this wait.
engine::Task<void> WaitInitializedAsync(engine::CancelToken token = {});

}  // namespace FirebaseInitializer

// Start-up begins the check once the player has answered about consent, and doesn't wait for it.
void AddFirebaseSdk(IServiceCollection& services);

}  // namespace Kestrova::Firebase

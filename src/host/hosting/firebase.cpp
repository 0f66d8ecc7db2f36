/*
 * Runs the check of the Firebase dependencies once per session and lets others wait for its
 * result. The start-up initializer registered here waits for the consent task, if there is one,
 * then calls `InitializeAsync`, which starts `Check`. `Check` settles the source in the session's
 * `InitializeOperation`. `InitializeAsync` and `WaitInitializedAsync` both hand out that source's
 * task, so waiting may begin before the check does.
 */
#include "host/api/firebase.h"

#include "analytics/api/consent.h"
#include "engine/base/async.h"
#include "engine/base/session.h"
#include "host/api/hosting.h"
#include "platform/services.h"

namespace Kestrova::Firebase {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;

// The one operation of this run.
struct InitializeOperation {
    engine::CompletionSource<void> source;
    bool initializeCalled = false;
    // Whoever waited before the check began isn't cancelled with start-up.
    bool waitedForEarly = false;
};

InitializeOperation& operation() {
    return engine::Session::current().get<InitializeOperation>();
}

Task<void> Check(engine::CompletionSource<void> source, CancelToken token) {
    // The platform's check isn't given the token and runs on after a cancellation. The source is
    // settled at once all the same, and the later `trySet` call then changes nothing.
    const engine::CancelRegistration registration =
        token.onCancel([source, token] { source.trySetCancelled(token); });
    try {
        const int status = co_await platform::Services::current().cloud->checkDependencies();
        if (status == 0) {
            source.trySetResult();
        } else {
            source.trySetError(
                Error("CheckAndFixDependenciesAsync failed with status " + std::to_string(status))
                    .withTypeName("FirebaseException"));
        }
    } catch (...) {
        source.trySetError(Error::current());
    }
}

Task<void> InitializeAfterConsent(IServiceProvider* services, CancelToken token) {
    if (const auto* consent = services->Find<Consent::IConsentInfo>()) {
        try {
            co_await consent->ConsentTask();
        } catch (...) {
            // What the player answered doesn't matter here.
        }
    }
    co_await FirebaseInitializer::InitializeAsync(token);
}

}  // namespace

Task<void> FirebaseInitializer::InitializeAsync(CancelToken token) {
    InitializeOperation& present = operation();
    if (present.initializeCalled) throw Error::invalidOperation("InitializeAsync has already been called");
    // Comes before the flag is set, so a call with a cancelled token doesn't use up the one
    // permitted call.
    token.throwIfCancelled();
    present.initializeCalled = true;
    Check(present.source, present.waitedForEarly ? CancelToken() : std::move(token)).forget();
    return present.source.task();
}

Task<void> FirebaseInitializer::WaitInitializedAsync(CancelToken token) {
    InitializeOperation& present = operation();
    if (!present.initializeCalled) present.waitedForEarly = true;
    const Task<void> task = present.source.task();
    // A cancelled token ends only this caller's wait; the shared check goes on for the others.
    return task.isDone() || !token.canBeCancelled() ? task : engine::withCancellation(task, std::move(token));
}

void AddFirebaseSdk(IServiceCollection& services) {
    Hosting::AddStartupInitializer(
        services,
        [](IServiceProvider& provider, CancelToken token) {
            return InitializeAfterConsent(&provider, token);
        },
        "InitializeFirebaseSdk", Hosting::AwaitMode::DoNotAwait);
}

}  // namespace Kestrova::Firebase

/*
 * Turns the asset system's callback-based operations into awaitable tasks and loads assets on top
 * of them. An operation that has already ended is answered at once; for others a completion source
 * is settled by the operation's callback or by cancellation. Waiting doesn't release the
 * operation, which is left to the caller.
 */
#include "data/api/asset_provider.h"

#include "engine/base/session.h"

namespace Kestrova::Assets {
namespace {

using engine::AssetOperation;
using engine::AssetStatus;
using engine::CancelToken;
using engine::Error;
using engine::Task;

Error FailureOf(const AssetOperation& operation, const std::string& debugName) {
    // Wrapping errors are peeled off, so the caller sees the root cause. Without a recorded error,
    // a general one is made from the debug name or, if that is empty, the operation's own name.
    if (const Error* error = operation.error()) return error->innermost();
    return GetDefaultException(debugName.empty() ? operation.name() : debugName);
}

Task<void> WaitFor(AssetOperation operation, std::string debugName, CancelToken token) {
    const engine::CompletionSource<void> ended;
    operation.whenDone([ended, operation, debugName] {
        // Validity is checked before the status, because the handle may have been released before
        // the callback runs.
        if (operation.isValid() && operation.status() == AssetStatus::Done) {
            ended.trySetResult();
        } else if (const CancelToken end = engine::Session::current().token(); end.isCancelled()) {
            // The game was closed while it loaded.
            ended.trySetCancelled(end);
        } else {
            ended.trySetError(FailureOf(operation, debugName));
        }
    });
    // Completion and cancellation can both arrive; the "try" calls let the first one decide and
    // ignore the other. The registration is a local so that it lasts as long as the wait.
    const engine::CancelRegistration registration =
        token.onCancel([ended, token] { ended.trySetCancelled(token); });
    co_await ended.task();
}

}  // namespace

Error GetDefaultException(std::string_view debugName) {
    return Error("AssetOperation " + std::string(debugName) + " has failed");
}

Task<void> ToTask(AssetOperation operation, std::string debugName, CancelToken token) {
    if (!operation.isValid()) throw Error::invalidOperation("The asset operation is invalid.");
    // The outcome of an ended operation goes before the token: a finished load succeeds even if
    // the token is already cancelled.
    if (operation.status() == AssetStatus::Done) return engine::doneTask();
    if (operation.status() == AssetStatus::Failed)
        return Task<void>::fromError(FailureOf(operation, debugName));
    if (token.isCancelled()) return Task<void>::fromCancelled(token);
    return WaitFor(std::move(operation), std::move(debugName), std::move(token));
}

// With a queue, the load becomes a named action in it; without one it starts immediately.
Task<engine::Object*> AddressableAssetProvider::GetObjectAsync(std::string key, Loader load,
                                                               CancelToken token) {
    if (!_getQueue) return load(std::move(token));
    return Actions::InvokeAsync<engine::Object*>(*_getQueue, "AddressableLoadAssetAction(" + key + ")",
                                                 std::move(load), std::move(token));
}

Task<void> AddressableAssetProvider::DownloadAsync(std::string key, CancelToken token) {
    AssetOperation download = engine::Assets::current().downloadDependencies(key);
    const engine::Task<void> ended = ToTask(download, std::move(key), std::move(token));
    // Tied to the end of the wait, so the handle is given back after success, failure and
    // cancellation alike.
    ended.whenDone([download]() mutable { download.release(); });
    return ended;
}

void AddressableAssetProvider::Release(engine::Object* asset) {
    if (asset) engine::Assets::current().release(asset);
}

}  // namespace Kestrova::Assets

/*
 * Runs one initializer of either kind and decides what its caller waits for. `StartInitializer`
 * starts `Initialize`, which logs, traces and catches failures, and then returns that task, a
 * finished one, or whichever of task and time-out ends first. The time-out task comes from
 * `StartTimeout` and is shared by all initializers of a run.
 */
#include "host/hosting/initializer_run.h"

#include "engine/base/type_name.h"

namespace Kestrova::Hosting {

using Diagnostics::ActivityStatus;
using engine::CancelToken;
using engine::Error;
using engine::Task;

namespace {

const char* ToString(AwaitMode mode) {
    switch (mode) {
        case AwaitMode::Await:
            return "Await";
        case AwaitMode::DoNotAwait:
            return "DoNotAwait";
        case AwaitMode::AwaitUntilTimeout:
            return "AwaitUntilTimeout";
    }
    return "";
}

// Takes its arguments by value, since it may go on after the caller has returned. The logger in
// `run` is still a reference and must outlive it.
template <class Initializer>
Task<void> Initialize(InitializerRun run, std::shared_ptr<Initializer> initializer, std::string name,
                      AwaitMode mode, CancelToken token) {
    if (token.isCancelled()) {
        Write(run.Logger, run.Events.Cancelled, {}, name);
        co_return;
    }
    const auto activity = run.ActivitySource ? run.ActivitySource->StartActivity(name) : nullptr;
    Write(run.Logger, run.Events.Started, {}, name, ToString(mode));
    std::optional<Error> failure;
    try {
        co_await initializer->InitializeAsync(InitializerContext{activity, run.Timeout}, token);
    } catch (...) {
        failure = Error::current();
    }
    // The initializer gets the activity in its context and may set a status itself, which is then
    // kept.
    if (activity && activity->Status() == ActivityStatus::Unset) {
        activity->SetStatus(failure ? ActivityStatus::Error : ActivityStatus::Ok,
                            failure ? failure->message() : "");
    }
    if (!failure) {
        Write(run.Logger, run.Events.Completed, {}, name);
    } else if (failure->isCancelled() && token.isCancelled()) {
        Write(run.Logger, run.Events.Cancelled, {}, name);
    } else {
        Write(run.Logger, run.Events.Failed, failure, name, failure->message());
    }
    if (activity) activity->Dispose();
}

Task<void> WhicheverEndsFirst(Task<void> task, Task<void> timeout) {
    // The time-out only ends the waiting. The initializer isn't cancelled and still logs its end.
    co_await engine::whenAny(std::vector{task, timeout});
}

template <class Initializer>
Task<void> StartInitializer(const InitializerRun& run, std::shared_ptr<Initializer> initializer,
                            CancelToken token) {
    // Name and mode are read first, because the pointer is moved away below.
    std::string name = initializer->Name();
    if (name.empty()) name = engine::classNameOf(*initializer);
    const AwaitMode mode = initializer->AwaitMode();
    const Task<void> task = Initialize(run, std::move(initializer), std::move(name), mode, token);
    switch (mode) {
        case AwaitMode::Await:
            return task;
        case AwaitMode::DoNotAwait:
            break;
        case AwaitMode::AwaitUntilTimeout:
            return WhicheverEndsFirst(task, run.TimeoutTask);
    }
    return engine::doneTask();
}

}  // namespace

Task<void> InitializerRun::StartTimeout(engine::TimeSpan timeout, CancelToken token) {
    // Zero and negative spans give a finished task, so `AwaitUntilTimeout` then holds nobody up.
    return timeout <= engine::TimeSpan::zero() ? engine::doneTask() : engine::delay(timeout, token);
}

Task<void> Start(const InitializerRun& run, std::shared_ptr<IStartupInitializer> initializer,
                 CancelToken token) {
    return StartInitializer(run, std::move(initializer), token);
}

Task<void> Start(const InitializerRun& run, std::shared_ptr<IHostInitializer> initializer,
                 CancelToken token) {
    return StartInitializer(run, std::move(initializer), token);
}

}  // namespace Kestrova::Hosting

/*
 * Starts, replaces and stops runs of the root state machine. StartStateMachine cancels the old
 * run, waits for its task, initializes a new machine and leaves ExecuteStateMachine running as the
 * task of the new run. The Run object is shared by these coroutines and the returned handle, while
 * _run points to the current one. Stopping means cancelling the source of a run; its coroutine
 * then cleans up through End and disposes the context.
 */
#include "host/states/app_state_machine.h"

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "host/states/state_with_sub_states.h"

namespace Kestrova::States {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::Trace;
using Tillwick::AppStateMachine;
using Tillwick::AppStateMachineIdleState;

Task<std::shared_ptr<IDisposable>> AppStateMachineWrapper::StartStateMachine(IServiceProvider& services,
                                                                             CancelToken token) {
    // Until the new machine runs, a further start has to wait for the same old one.
    const Task<void> previous = _run ? _run->task : Task<void>();
    Dispose();
    const auto run = std::make_shared<Run>(Run{engine::CancelSource::linked({token}), previous, nullptr});
    _run = run;
    // Holds the run and not the wrapper, so an old handle can't stop a newer run.
    const auto handle = std::make_shared<Assets::DisposableAction>([run] { run->source.cancel(); });
    try {
        // The wait can itself be cancelled, so a start that is given up doesn't hang on an old
        // run. How the old run ended doesn't matter here; the check below looks just at the new
        // run's source.
        if (previous) co_await engine::withCancellation(previous, run->source.token());
    } catch (...) {
    }
    if (run->source.isCancelled()) {
        End(run);
        co_return handle;
    }

    const auto context = StateContext::Create(typeid(AppStateMachine), services);
    std::optional<Error> failure;
    try {
        co_await InitializeStateMachine(run, context);
    } catch (...) {
        failure = Error::current();
    }
    // The context is disposed here because ExecuteStateMachine, which does it otherwise, never
    // starts. A cancelled caller gets the error thrown; other failures are logged and the handle
    // is returned.
    if (failure) {
        End(run);
        DisposeGuarded(*context);
        if (token.isCancelled()) throw token.error();
        engine::logException(*failure, "Start of the app state machine");
        co_return handle;
    }
    // Kept in the run so that the next start can wait for it.
    run->task = ExecuteStateMachine(run, context);
    co_return handle;
}

Task<void> AppStateMachineWrapper::InitializeStateMachine(std::shared_ptr<Run> run,
                                                          std::shared_ptr<StateContext> context) {
    Trace(context->Logger(), "ExecuteStateMachine");
    // Stored before the initialization, so StateMachine() can already find the machine while it
    // initializes.
    run->machine = context->Get<IStateFactory>().Create<AppStateMachine>(*context, AppStateMachine::Args{});
    auto* initializable = dynamic_cast<IInitializableState*>(run->machine.get());
    // Initialization is optional; a machine without it is ready at once.
    if (!initializable) co_return;
    std::optional<Error> failure;
    try {
        co_await initializable->InitializeAsync(run->source.token());
        Trace(context->Logger(), "ExecuteStateMachine - initialization finished");
    } catch (...) {
        failure = Error::current();
    }
    if (!failure) co_return;
    Trace(context->Logger(), failure->isCancelled() ? "ExecuteStateMachine - initialization canceled"
                                                    : "ExecuteStateMachine - initialization failed");
    throw *failure;
}

Task<void> AppStateMachineWrapper::ExecuteStateMachine(std::shared_ptr<Run> run,
                                                       std::shared_ptr<StateContext> context) {
    // Keeps the machine alive after End has cleared the run's pointer, until the context is
    // disposed.
    const std::shared_ptr<IState> machine = run->machine;
    try {
        co_await machine->Execute(*context, run->source.token());
        Trace(context->Logger(), "ExecuteStateMachine - execution finished, awaiting stop");
        // The stop task may be empty. If there is one, the context has to stay usable until it is
        // done.
        if (const Task<void> stop = context->StopAwaitable()) co_await stop;
        Trace(context->Logger(), "ExecuteStateMachine - execution stopped");
    } catch (...) {
        const Error error = Error::current();
        if (!error.isCancelled()) engine::logException(error, "App state machine");
    }
    Trace(context->Logger(), "ExecuteStateMachine - disposing state context");
    // First the machine is taken out of reach of StateMachine(), then its context is disposed.
    End(run);
    DisposeGuarded(*context);
}

void AppStateMachineWrapper::End(const std::shared_ptr<Run>& run) {
    run->machine = nullptr;
    // A newer start may have replaced _run already, and its run must stay.
    if (_run == run) _run = nullptr;
}

std::shared_ptr<IStateMachine> AppStateMachineWrapper::StateMachine() const {
    // Gives null while a new run still waits for the old one, as its machine doesn't exist yet.
    if (!_run || !_run->machine) return nullptr;
    auto machine = std::dynamic_pointer_cast<IStateMachine>(MainStateOf(_run->machine));
    if (!machine) throw Error(engine::ErrorKind::InvalidCast, "The root state is no state machine.");
    return machine;
}

void AppStateMachineWrapper::ForcePushState(StateConstructor state) {
    const std::shared_ptr<IStateMachine> root = StateMachine();
    const std::shared_ptr<IState> current = root ? root->CurrentState() : nullptr;
    // A nested machine is told to exit to the state, whereas the idle state completes with a step
    // to it. With no current state both casts give null and the call throws.
    if (auto* nested = dynamic_cast<IStateMachine*>(current.get())) {
        nested->PushForce(Commands::ExitTo(std::move(state)));
    } else if (auto* idle = dynamic_cast<AppStateMachineIdleState*>(current.get())) {
        idle->GoTo(Commands::GoTo(std::move(state)));
    } else {
        throw Error::invalidOperation(
            "Cannot force push state when current state is not a state machine or idle state.");
    }
}

void AppStateMachineWrapper::Dispose() {
    // Clears _run before cancelling, so code that reacts to the cancellation no longer sees this
    // run as current. It doesn't wait for the run to end.
    if (const std::shared_ptr<Run> run = std::exchange(_run, nullptr)) run->source.cancel();
}

}  // namespace Kestrova::States

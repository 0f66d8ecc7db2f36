/*
 * Runs a main state and its sub-states side by side; the first to end gives the next command and
 * the others are cancelled. `InitializeAsync` must come before `Execute`, as it builds the
 * sub-states. The main state's errors are passed on, while the helpers log those of a sub-state
 * and keep them from ending the whole.
 */
#include "host/states/state_with_sub_states.h"

#include "core/api/logging.h"
#include "engine/base/async.h"

namespace Kestrova::States {

using engine::CancelSource;
using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::LogLevel;

namespace {

void LogSubStateError(Logging::ILogger& logger, const Error& error, const IState& state, const char* phase) {
    const char* what = error.isCancelled() ? "Unrecognized cancelled exception" : "Exception";
    Logging::Error(logger,
                   std::string(what) + " during sub state " + engine::classNameOf(state) + " " + phase + ".",
                   error);
}

Task<void> CallInitialize(std::shared_ptr<IState> state, IInitializeContext& context, CancelToken token) {
    try {
        co_await dynamic_cast<IInitializableState&>(*state).InitializeAsync(token);
    } catch (...) {
        const Error error = Error::current();
        if (error.isCancelled() && token.isCancelled()) throw error;
        // The error stops here, so the other initializations go on. The sub-state stays in
        // `_subStates` and `Execute` runs it all the same.
        LogSubStateError(context.Logger(), error, *state, "initialize");
    }
}

// The task keeps state and context alive: a state that ignores its cancellation outlives the wait for it.
Task<CommandPtr> CallMain(std::shared_ptr<IState> state, std::shared_ptr<IStateContext> context,
                          CancelToken token) {
    co_return co_await state->Execute(*context, token);
}

Task<CommandPtr> CallExecute(std::shared_ptr<IState> state, std::shared_ptr<IStateContext> context,
                             CancelToken token) {
    try {
        co_return co_await state->Execute(*context, token);
    } catch (...) {
        const Error error = Error::current();
        if (error.isCancelled() && token.isCancelled()) throw error;
        LogSubStateError(context->Logger(), error, *state, "execute");
    }
    // Returning would make this task a winner in `Execute` and end the main state, so a failed
    // sub-state waits until it is cancelled. The wait stands outside the handler because C++
    // allows no `co_await` there.
    co_await engine::whenCancelled(token);
    throw token.error();
}

}  // namespace

StateWithSubStates::StateWithSubStates(IInitializeContext& context, std::shared_ptr<IState> mainState,
                                       std::vector<SubStateConstructor> subStates)
    : _context(context), _mainState(std::move(mainState)), _subStateConstructors(std::move(subStates)) {}

void StateWithSubStates::BuildSubStates() {
    for (const SubStateConstructor& constructor : _subStateConstructors) {
        try {
            std::shared_ptr<IState> state = constructor.CreateState();
            if (!state) throw Error(engine::ErrorKind::NullReference, "No state was made.");
            _subStates.push_back(std::move(state));
        } catch (...) {
            // A skipped sub-state leaves no gap, so `_subStates` may be shorter than the list of
            // constructors.
            Logging::Error(_context.Logger(),
                           "An exception occurred during constructing of " +
                               engine::fullTypeName(constructor.Type) + ". As it sub-state, it's skipped.",
                           Error::current());
        }
    }
}

Task<void> StateWithSubStates::InitializeAsync(CancelToken token) {
    // The main state comes first: makers of sub-states get a pointer to it and then find it
    // initialized. If it fails here, no sub-state is made.
    if (auto* main = dynamic_cast<IInitializableState*>(_mainState.get()))
        co_await main->InitializeAsync(token);
    BuildSubStates();
    std::vector<Task<void>> initializations;
    for (const std::shared_ptr<IState>& state : _subStates) {
        if (dynamic_cast<IInitializableState*>(state.get())) {
            initializations.push_back(CallInitialize(state, _context, token));
        }
    }
    co_await engine::whenAll(std::move(initializations));
}

Task<CommandPtr> StateWithSubStates::Execute(IStateContext& context, CancelToken token) {
    const std::shared_ptr<IStateContext> shared = context.shared_from_this();
    std::vector<CancelSource> sources;
    // One source more than there are sub-states: 0 is the main state's and i + 1 that of
    // `_subStates[i]`, as in `tasks`.
    for (std::size_t i = 0; i <= _subStates.size(); ++i) sources.push_back(CancelSource::linked({token}));

    std::vector<Task<CommandPtr>> tasks{CallMain(_mainState, shared, sources[0].token())};
    for (std::size_t i = 0; i < _subStates.size(); ++i) {
        tasks.push_back(CallExecute(_subStates[i], shared, sources[i + 1].token()));
    }
    const auto winner = static_cast<std::size_t>(co_await engine::whenAny(tasks));
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (i != winner) sources[i].cancel();
    }
    try {
        // The timeout only limits the wait. A task that ignores its cancellation runs on, and is
        // named in the warnings below.
        co_await engine::withTimeout(engine::whenAll(tasks), engine::TimeSpan::fromMilliseconds(100));
    } catch (...) {
        // Whatever the others ended with doesn't count any more.
    }
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        if (tasks[i].isDone()) continue;
        const IState& state = i == 0 ? *_mainState : *_subStates[i - 1];
        Logging::Log(context.Logger(), LogLevel::Warning, std::nullopt,
                     i == 0 ? "Unfinished main state {State}." : "Unfinished sub state {State}.",
                     engine::classNameOf(state));
    }
    // The winner is done, so this gives its command, or throws its error, without waiting.
    co_return co_await tasks[winner];
}

std::shared_ptr<IState> MainStateOf(const std::shared_ptr<IState>& state) {
    // A null state fails the cast and comes back as it is.
    const auto* wrapper = dynamic_cast<const StateWithSubStates*>(state.get());
    return wrapper ? wrapper->MainState() : state;
}

}  // namespace Kestrova::States

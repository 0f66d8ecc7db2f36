/*
 * Runs the commands of a stack, top first, until one of them ends the machine. `Execute` wraps
 * `Run`, whose loop unfolds lazy commands and sequences in place and passes a `GoTo` to
 * `ExecuteState`; that makes the state, runs it and returns the next command with the task of its
 * stop work. `PushForce` may change the stack while `Run` is waiting for a state, so `Run` looks
 * its command up again afterwards instead of keeping a position.
 */
#include "host/states/state_machine.h"

#include <algorithm>

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "host/states/state_with_sub_states.h"

namespace Kestrova::States {

using engine::CancelSource;
using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::Info;

StateMachine::StateMachine(IInitializeContext& context, std::vector<CommandPtr> initialSequence,
                           CommandPtr idleCommand)
    : _commands(std::move(initialSequence)),
      _idleState(std::move(idleCommand)),
      _context(context),
      _factory(context.Get<IStateFactory>()) {
    // The top is the back of the vector, so a sequence {A, B} is stored as [B, A] and A runs
    // first.
    std::reverse(_commands.begin(), _commands.end());
}

Task<CommandPtr> StateMachine::Execute(IStateContext& context, CancelToken token) {
    _token = token;
    std::optional<Error> failure;
    CommandPtr result;
    try {
        result = co_await Run(context, token);
    } catch (...) {
        failure = Error::current();
    }
    // Set on both ways out, before the parent sees the outcome: from here on `PushForce` stores
    // its command for the parent, as no loop reads the stack.
    _ended = true;
    if (failure) throw *failure;
    co_return result;
}

Task<CommandPtr> StateMachine::Run(IStateContext& context, CancelToken token) {
    Task<void> previousStop;
    if (!_commands.empty()) Info(_context.Logger(), "Initial sequence: " + GetSequenceString());

    for (;;) {
        token.throwIfCancelled();
        if (_commands.empty()) {
            if (!_idleState) {
                Info(context.Logger(), "Exiting state machine with GoBack on empty stack");
                co_return Commands::GoBack();
            }
            _commands.push_back(_idleState);
        }
        // A copy, because `constructor` and `sequence` point into the command, which may leave the
        // stack while they are in use.
        const CommandPtr current = _commands.back();

        if (CommandPtr produced; IsLazy(current, context.Logger(), context, produced)) {
            if (produced) {
                Replace(current, produced);
            } else {
                Remove(current);
            }
            continue;
        }
        if (const CommandSequence* sequence = IsGoToSequence(current)) {
            const std::vector<CommandPtr>& commands = sequence->Commands();
            if (commands.empty()) {
                Remove(current);
                continue;
            }
            // With [X, S] on the stack and S = {A, B, C}, this gives [X, A]; the loop then inserts
            // B one place from the end and C two places from the end, for [X, C, B, A].
            Replace(current, commands.front());
            // Below those that are on top already: a command may stand in the sequence twice.
            for (std::size_t i = 1; i < commands.size(); ++i) {
                Insert(_commands.end() - static_cast<std::ptrdiff_t>(i), commands[i - 1], commands[i]);
            }
            continue;
        }
        if (IsGoBack(current)) {
            Remove(current);
            continue;
        }
        const StateConstructor* constructor = IsGoTo(current);
        if (!constructor) {
            const CommandPtr exit = IsExit(current);
            // Null gets here too: a state that returned no command has put null on the stack, and
            // the machine fails with this error.
            if (!exit) throw Error::invalidOperation("Unknown command " + ToString(current));
            CleanupStack();
            Info(context.Logger(), "Exiting state machine with " + exit->ToString());
            co_return exit;
        }

        Info(context.Logger(), "Current command: " + current->ToString());
        // `CancelCurrentState` empties this, so the state after a forced push gets a fresh source.
        // The link passes on a cancellation of the machine itself.
        if (!_currentStateCts) _currentStateCts = CancelSource::linked({token});
        const CancelToken stateToken = _currentStateCts->token();
        if (stateToken.isCancelled()) {
            Logging::Warning(context.Logger(),
                             "Cancellation for " + current->ToString() + " is requested before execution.");
        }
        bool cancelled = false;
        try {
            const StateResult result =
                co_await ExecuteState(current == _idleState, previousStop, *constructor, stateToken);
            previousStop = result.stop;
            // The machine's own context waits for it too, so the parent's stop work isn't over
            // before that of the states in here.
            context.AddStopAwaitable(result.stop);
            if (IsGoBack(result.next)) {
                Remove(current);
            } else {
                Replace(current, result.next);
            }
        } catch (const Error& error) {
            // Only a cancellation that doesn't come from the machine's token is absorbed.
            // `current` stays on the stack: [Idle] with G forced is [Idle, G], so G runs and, once
            // it is gone, Idle again.
            if (!error.isCancelled() || token.isCancelled()) throw;
            cancelled = true;
        }
        if (cancelled) Info(context.Logger(), "Cancelled " + current->ToString() + ". Will repeat later.");
    }
}

Task<StateMachine::StateResult> StateMachine::ExecuteState(bool isIdle, Task<void> previousStop,
                                                           StateConstructor constructor, CancelToken token) {
    const std::shared_ptr<StateContext> context = StateContext::Create(constructor.Type(), _context);
    std::optional<Error> failure;
    CommandPtr next;
    try {
        _currentState = constructor.CreateState(_factory, *context);
        if (!_currentState) throw Error(engine::ErrorKind::NullReference, "No state was made.");
        auto* initializable = dynamic_cast<IInitializableState*>(_currentState.get());
        // Asked for before the wait for the last state's stop work and awaited after it, so
        // `Execute` starts once both are over.
        const Task<void> initialization =
            initializable ? initializable->InitializeAsync(token) : engine::doneTask();
        // How the last state's stop work ended is not this state's matter, unless both are told to stop.
        bool isStopped = true;
        try {
            if (previousStop) co_await previousStop;
        } catch (...) {
            isStopped = false;
        }
        if (!isStopped) token.throwIfCancelled();
        co_await initialization;
        next = co_await _currentState->Execute(*context, token);
    } catch (...) {
        failure = Error::current();
    }

    const std::shared_ptr<IState> state = std::exchange(_currentState, nullptr);
    engine::keepUntilDone(state, context->StopAwaitable()).forget();  // the stop work may still use it
    // A machine may have been told where to go after its end, while sub-states beside it were still ending.
    if (auto* machine = dynamic_cast<StateMachine*>(MainStateOf(state).get())) {
        if (const CommandPtr forced = machine->TakeForcedAfterEnd(); forced && !token.isCancelled()) {
            next = forced;
            failure.reset();
        }
    }
    // On success the context lives on until the stop work is over; on failure it is disposed right
    // away below, after the logging that needs it.
    if (!failure) co_return StateResult{next, StopTheStateAsync(context, token)};

    if (!failure->isCancelled()) Logging::Error(context->Logger(), "Unhandled exception.", failure);
    DisposeGuarded(*context);
    // A cancelled error without a cancelled token counts as a failure, though it isn't logged;
    // only a real cancellation goes on to `Run`.
    if (failure->isCancelled() && token.isCancelled()) throw *failure;
    // A failing state is dropped; a failing idle state ends the machine, which would otherwise restart it for ever.
    co_return StateResult{isIdle ? Commands::Exit() : Commands::GoBack(), engine::doneTask()};
}

std::shared_ptr<IState> StateMachine::CurrentState() const {
    return MainStateOf(_currentState);
}

void StateMachine::PushForce(CommandPtr command) {
    if (_ended || _token.isCancelled()) {
        _forcedAfterEnd = std::move(command);
        return;
    }
    // Pushed before the cancellation, so that `Run` finds it on top when it resumes.
    _commands.push_back(std::move(command));
    CancelCurrentState();
}

CommandPtr StateMachine::TakeForcedAfterEnd() {
    CommandPtr command = std::exchange(_forcedAfterEnd, nullptr);
    // An exit was meant for this machine, so the parent gets its translation: `ExitTo(X)` arrives
    // as `GoTo(X)`. Other commands pass unchanged.
    const CommandPtr exit = IsExit(command);
    return exit ? exit : command;
}

void StateMachine::CancelCurrentState() {
    const auto source = std::exchange(_currentStateCts, std::nullopt);
    if (!source) return;
    Info(_context.Logger(),
         "Cancelling current state " + (_currentState ? engine::classNameOf(*_currentState) : std::string()));
    source->cancel();
}

std::vector<CommandPtr>::iterator StateMachine::Find(const CommandPtr& command) {
    // Searches from the top and compares pointers, so two separate `GoTo` commands for one state
    // differ. A reverse iterator's `base()` lies one place further on, hence `next`: in [A, B, A]
    // the result for A is index 2.
    const auto found = std::find(_commands.rbegin(), _commands.rend(), command);
    return found == _commands.rend() ? _commands.end() : std::next(found).base();
}

void StateMachine::Remove(const CommandPtr& command) {
    const auto found = Find(command);
    if (found == _commands.end()) {
        throw Error::invalidOperation("The command `" + ToString(command) + "` not found to be deleted.");
    }
    Info(_context.Logger(), "Removed `" + ToString(command) + "`.");
    // Erased last: `CleanupStack` passes a reference to the stack's own element, which the log
    // line still needs.
    _commands.erase(found);
}

void StateMachine::Replace(const CommandPtr& command, CommandPtr replacement) {
    const auto found = Find(command);
    if (found == _commands.end()) {
        throw Error::invalidOperation("The command `" + ToString(command) +
                                      "` not found to be replaced with `" + ToString(replacement) + "`.");
    }
    Info(_context.Logger(), "Replaced `" + ToString(command) + "` with `" + ToString(replacement) + "`.");
    *found = std::move(replacement);
}

void StateMachine::PushAfter(const CommandPtr& placement, CommandPtr command) {
    const auto found = Find(placement);
    if (found == _commands.end()) {
        throw Error::invalidOperation("The command `" + ToString(placement) +
                                      "` not found to be source of placement for `" + ToString(command) +
                                      "`.");
    }
    Insert(found, placement, std::move(command));
}

void StateMachine::Insert(std::vector<CommandPtr>::iterator place, const CommandPtr& placement,
                          CommandPtr command) {
    Info(_context.Logger(),
         "Inserted `" + ToString(command) + "` to be executed after `" + ToString(placement) + "`.");
    _commands.insert(place, std::move(command));
}

void StateMachine::CleanupStack() {
    while (!_commands.empty()) Remove(_commands.back());
}

std::string StateMachine::GetSequenceString() const {
    std::string text;
    // From the back, so the text reads in running order.
    for (auto command = _commands.rbegin(); command != _commands.rend(); ++command) {
        text += (text.empty() ? "" : " -> ") + ToString(*command);
    }
    return text;
}

}  // namespace Kestrova::States

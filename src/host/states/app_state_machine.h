#pragma once

#include "host/states/state_machine.h"
#include "host/states/state_with_completion_source.h"

namespace Kestrova::Tillwick {

// Waits until the game forces the lobby or a level into the flow.
class AppStateMachineIdleState final : public States::StateWithCompletionSource {
public:
    struct Args {};
    AppStateMachineIdleState(States::IInitializeContext&, Args) {}

    // Ends the state with the command. Only the first call counts.
    void GoTo(States::CommandPtr command) { CompletionSource.trySetResult(std::move(command)); }
};

// The root of the game's flow.
class AppStateMachine final : public States::StateMachine {
public:
    struct Args {};
    AppStateMachine(States::IInitializeContext& context, Args)
        : StateMachine(context, {}, States::Commands::GoTo<AppStateMachineIdleState>()) {}
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::States {

// Runs the root machine, one run at a time, and forces states into the flow. The run lasts until its token is
// cancelled, its handle or the wrapper is disposed, or the machine ends by itself; nothing starts a new one then.
class AppStateMachineWrapper final : public engine::Object, public IDisposable {
public:
    // Ends the previous run first. The services and the wrapper outlive the run. Disposing the handle, which is never
    // missing, stops the run.
    engine::Task<std::shared_ptr<IDisposable>> StartStateMachine(IServiceProvider& services,
                                                                 engine::CancelToken token);

    // The running root machine, or none.
    std::shared_ptr<IStateMachine> StateMachine() const;

    // Ends what runs now and goes to the state. An error when neither a nested machine nor the idle state runs.
    template <class TState, class TArgs = typename TState::Args>
    void ForcePushState(TArgs args = {}) {
        ForcePushState(StateConstructor::Create<TState>(std::move(args)));
    }
    void ForcePushState(StateConstructor state);

    void Dispose() override;

private:
    // One run. A late end of an old run can't touch the fields of a newer one.
    struct Run {
        engine::CancelSource source;
        engine::Task<void> task;
        std::shared_ptr<IState> machine;
    };

    engine::Task<void> InitializeStateMachine(std::shared_ptr<Run> run,
                                              std::shared_ptr<StateContext> context);
    engine::Task<void> ExecuteStateMachine(std::shared_ptr<Run> run, std::shared_ptr<StateContext> context);
    void End(const std::shared_ptr<Run>& run);

    std::shared_ptr<Run> _run;
};

}  // namespace Kestrova::States

#pragma once

#include <optional>

#include "host/states/commands.h"
#include "host/states/state_context.h"

namespace Kestrova::States {

// Runs states one after another, as the commands on its stack say. When a state ends, the command that it returned
// takes the place of its own, or its own is dropped when it goes back; when the stack is empty, the idle command is
// pushed. `PushForce` puts a command on top at any time: the running state is cancelled and runs again, as a new
// object, once that command is done.
//
// A machine is a state itself. It ends with an exit command, whose result its parent goes on with. The subclasses of
// the game only give it an initial sequence and an idle command.
class StateMachine : public IState, public IStateMachine {
public:
    // The first command of the sequence runs first. The context outlives the machine.
    StateMachine(IInitializeContext& context, std::vector<CommandPtr> initialSequence,
                 CommandPtr idleCommand);

    engine::Task<CommandPtr> Execute(IStateContext& context, engine::CancelToken token) override;

    // Of a state with sub-states, its main state.
    std::shared_ptr<IState> CurrentState() const override;
    void PushForce(CommandPtr command) override;

    // These act on the topmost place of the command; an error when it isn't on the stack.
    void Remove(const CommandPtr& command);
    void Replace(const CommandPtr& command, CommandPtr replacement);
    // `command` runs once `placement` has left the stack.
    void PushAfter(const CommandPtr& placement, CommandPtr command);

    // What was forced into the machine after its end, while its parent still waited for sub-states: the parent goes on
    // with it. None when nothing was.
    CommandPtr TakeForcedAfterEnd();

private:
    struct StateResult {
        CommandPtr next;
        engine::Task<void> stop;
    };

    engine::Task<CommandPtr> Run(IStateContext& context, engine::CancelToken token);
    engine::Task<StateResult> ExecuteState(bool isIdle, engine::Task<void> previousStop,
                                           StateConstructor constructor, engine::CancelToken token);
    void CancelCurrentState();
    void CleanupStack();
    std::string GetSequenceString() const;
    std::vector<CommandPtr>::iterator Find(const CommandPtr& command);
    void Insert(std::vector<CommandPtr>::iterator place, const CommandPtr& placement, CommandPtr command);

    std::vector<CommandPtr> _commands;  // the top is the last
    CommandPtr _idleState;
    IInitializeContext& _context;
    IStateFactory& _factory;
    // Its token is shared by all states until a forced push cancels it.
    std::optional<engine::CancelSource> _currentStateCts;
    std::shared_ptr<IState> _currentState;
    engine::CancelToken _token;
    bool _ended = false;
    CommandPtr _forcedAfterEnd;
};

}  // namespace Kestrova::States

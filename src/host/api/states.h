#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <typeindex>
#include <utility>
#include <vector>

#include "core/api/disposable.h"
#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "host/api/service_provider.h"

// The flow of the game is a tree of state machines. A state runs as one task; its result is the command that
// says what comes next. Commands lie on the machine's stack, so that a state can be interrupted and comes
// back later.

namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::States {

class IState;

// What a state machine should do next; made by `Commands`. Commands never change and may be shared, also as
// the same object twice on one stack.
class ICommand {
public:
    virtual ~ICommand() = default;
    virtual std::string ToString() const = 0;
};
using CommandPtr = std::shared_ptr<const ICommand>;

// The surroundings that a state is made in: services, a logger under the state's name, and the resources that
// end with the state.
class IInitializeContext : public IServiceProvider {
public:
    virtual Assets::IDisposableRegistry& Resources() = 0;
    virtual Logging::ILogger& Logger() = 0;
};

// The same surroundings while the state runs. The object lives as long as any operation that was started with
// it; once the state has ended, using it is an error.
class IStateContext : public IInitializeContext, public std::enable_shared_from_this<IStateContext> {
public:
    // Work that goes on after the state's end, such as a closing animation: the next state may initialize
    // meanwhile, but doesn't execute before it is over.
    virtual void AddStopAwaitable(engine::Task<void> task) = 0;
};

// A state object runs once. It lives until its task has ended, also when the machine has given it up before.
class IState : public engine::Object {
public:
    virtual engine::Task<CommandPtr> Execute(IStateContext& context, engine::CancelToken token) = 0;
};

// A second interface for states that have something to prepare before they execute.
class IInitializableState {
public:
    virtual ~IInitializableState() = default;
    virtual engine::Task<void> InitializeAsync(engine::CancelToken token) = 0;
};

class IStateMachine {
public:
    virtual ~IStateMachine() = default;
    // The running state; none between two states.
    virtual std::shared_ptr<IState> CurrentState() const = 0;
    // Puts a command on top of the stack and cancels the running state, which comes back when the command is
    // done.
    virtual void PushForce(CommandPtr command) = 0;
};

// States are registered and made under their type and the type of their argument.
struct StateKey {
    std::type_index State, Argument;

    template <class TState, class TStateArg>
    static StateKey Of() {
        return {typeid(TState), typeid(TStateArg)};
    }
    bool operator==(const StateKey&) const = default;
    std::string ToString() const;
};

class IStateFactory {
public:
    virtual ~IStateFactory() = default;
    virtual std::shared_ptr<IState> Create(const StateKey& key, IInitializeContext& context,
                                           const std::any& argument) = 0;

    template <class TState, class TStateArg>
    std::shared_ptr<IState> Create(IInitializeContext& context, TStateArg argument) {
        return Create(StateKey::Of<TState, TStateArg>(), context, std::any(std::move(argument)));
    }
};

// Where features hang a state of their own beside one of the game's states. A sub-state is made and ended
// with its main state; when it ends first, its command counts as the main state's.
class IStateRegistry {
public:
    using SubStateMaker = std::function<std::shared_ptr<IState>(IInitializeContext& context,
                                                                const std::any& argument, IState* mainState)>;

    virtual ~IStateRegistry() = default;
    virtual void AddSubState(const StateKey& main, const StateKey& sub, SubStateMaker make) = 0;

    // `make` gets the context, the main state's argument and, when it asks for it, the main state.
    template <class TState, class TSubState, class TStateArg, class Constructor>
    void AddSubState(Constructor make) {
        AddSubState(
            StateKey::Of<TState, TStateArg>(), StateKey::Of<TSubState, TStateArg>(),
            [make = std::move(make)](IInitializeContext& context, const std::any& argument,
                                     IState* mainState) mutable -> std::shared_ptr<IState> {
                const auto& typed = std::any_cast<const TStateArg&>(argument);
                if constexpr (std::is_invocable_v<Constructor&, IInitializeContext&, TStateArg, TState*>) {
                    TState* main = dynamic_cast<TState*>(mainState);
                    if (mainState && !main) throw engine::Error(engine::ErrorKind::InvalidCast);
                    return make(context, typed, main);
                } else {
                    return make(context, typed);
                }
            });
    }
};

// The state that a command asks for: its type, its argument, and the name that logs show ("LobbyRoot").
class StateConstructor {
public:
    template <class TState, class TStateInData>
    static StateConstructor Create(TStateInData inData) {
        return StateConstructor(typeid(TState), [inData = std::move(inData)](IStateFactory& factory,
                                                                             IInitializeContext& context) {
            return factory.Create<TState, TStateInData>(context, inData);
        });
    }

    std::type_index Type() const { return _type; }
    std::shared_ptr<IState> CreateState(IStateFactory& factory, IInitializeContext& context) const {
        return _createState(factory, context);
    }
    const std::string& ToString() const { return _name; }

private:
    using Maker = std::function<std::shared_ptr<IState>(IStateFactory& factory, IInitializeContext& context)>;
    StateConstructor(std::type_index type, Maker createState);

    std::type_index _type;
    Maker _createState;
    std::string _name;
};

// The simple name of a state's type without "StateMachine" and "State": its name in logs and commands.
std::string GetStateName(std::type_index stateType);

// The commands that states return and that are forced into machines.
namespace Commands {

CommandPtr GoTo(StateConstructor constructor);
CommandPtr ExitTo(StateConstructor constructor);

// Runs the state; its result takes the command's place.
template <class TState, class TStateInData = typename TState::Args>
CommandPtr GoTo(TStateInData inData = {}) {
    return GoTo(StateConstructor::Create<TState>(std::move(inData)));
}
// Decides when the command's turn comes: the producer gives a command or none. `name` is what logs show.
CommandPtr Lazy(std::function<CommandPtr(IServiceProvider& services)> producer, std::string name);
// Ends the machine; its parent goes on with the state.
template <class TState, class TStateInData = typename TState::Args>
CommandPtr ExitTo(TStateInData inData = {}) {
    return ExitTo(StateConstructor::Create<TState>(std::move(inData)));
}
// Back to the state below.
CommandPtr GoBack();
// Ends the machine; its parent goes back too.
CommandPtr Exit();
CommandPtr Sequence(std::vector<CommandPtr> commands);

}  // namespace Commands

}  // namespace Kestrova::States

template <>
struct std::hash<Kestrova::States::StateKey> {
    std::size_t operator()(const Kestrova::States::StateKey& key) const noexcept {
        return key.State.hash_code() * 397 ^ key.Argument.hash_code();
    }
};

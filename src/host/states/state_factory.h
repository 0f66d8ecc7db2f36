#pragma once

#include <unordered_map>

#include "host/api/states.h"

namespace Kestrova::States {

// The constructors of all states, filled once while the services are registered. It makes a new state for each run and
// keeps none.
//
//     states.Add<LobbyIdleState, LobbyIdleState::Args>([](IInitializeContext& context, LobbyIdleState::Args) {
//         return std::make_shared<LobbyIdleState>(context.Get<IUpdateProvider>(), context.Get<PlacementCollection>());
//     });
class StateFactory final : public engine::Object, public IStateFactory, public IStateRegistry {
public:
    using IStateFactory::Create;
    using IStateRegistry::AddSubState;

    // The context outlives the state.
    template <class TState, class TStateArg, class Constructor>
    void Add(Constructor make) {
        Add(StateKey::Of<TState, TStateArg>(),
            [make = std::move(make)](IInitializeContext& context, const std::any& argument) mutable
            -> std::shared_ptr<IState> { return make(context, std::any_cast<const TStateArg&>(argument)); });
    }
    // For states that are made from the context and their argument.
    template <class TState, class TStateArg = typename TState::Args>
    void Add() {
        Add<TState, TStateArg>([](IInitializeContext& context, TStateArg argument) {
            return std::make_shared<TState>(context, std::move(argument));
        });
    }

    // With sub-states registered, the state comes wrapped with them.
    std::shared_ptr<IState> Create(const StateKey& key, IInitializeContext& context,
                                   const std::any& argument) override;
    void AddSubState(const StateKey& main, const StateKey& sub, SubStateMaker make) override;

private:
    using StateMaker =
        std::function<std::shared_ptr<IState>(IInitializeContext& context, const std::any& argument)>;
    void Add(const StateKey& key, StateMaker make);

    std::unordered_map<StateKey, StateMaker> _states;
    std::unordered_map<StateKey, std::vector<std::pair<StateKey, SubStateMaker>>> _subStates;
};

// An extension point of the state flow that nothing uses yet; registered so that it can be asked for.
class IStateExtensionPoints {
public:
    virtual ~IStateExtensionPoints() = default;
};
class StateExtensionsPoints final : public engine::Object, public IStateExtensionPoints {};

}  // namespace Kestrova::States

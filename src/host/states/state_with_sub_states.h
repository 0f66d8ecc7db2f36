#pragma once

#include <functional>

#include "host/api/states.h"

namespace Kestrova::States {

// How a sub-state is made once its main state has initialized.
struct SubStateConstructor {
    std::type_index Type;
    std::function<std::shared_ptr<IState>()> CreateState;
};

// A main state with independent sub-states beside it, such as the badge buttons beside the lobby. Whichever ends first
// decides what comes next; the others are cancelled and get 100 ms to finish. A sub-state that fails stays silent and
// ends nothing. The state factory wraps a state this way when sub-states are registered for it.
class StateWithSubStates final : public IState, public IInitializableState {
public:
    // The context outlives the state.
    StateWithSubStates(IInitializeContext& context, std::shared_ptr<IState> mainState,
                       std::vector<SubStateConstructor> subStates);

    const std::shared_ptr<IState>& MainState() const { return _mainState; }
    engine::Task<void> InitializeAsync(engine::CancelToken token) override;
    engine::Task<CommandPtr> Execute(IStateContext& context, engine::CancelToken token) override;

private:
    void BuildSubStates();

    IInitializeContext& _context;
    std::shared_ptr<IState> _mainState;
    std::vector<SubStateConstructor> _subStateConstructors;
    std::vector<std::shared_ptr<IState>> _subStates;
};

// The main state of a state with sub-states; any other state is its own.
std::shared_ptr<IState> MainStateOf(const std::shared_ptr<IState>& state);

}  // namespace Kestrova::States

/*
 * Stores the makers of states and sub-states under their keys and calls them for each new state.
 * `Create` makes the main state at once but only packs its sub-state makers into closures, which
 * `StateWithSubStates` calls later.
 */
#include "host/states/state_factory.h"

#include <algorithm>

#include "host/states/state_with_sub_states.h"

namespace Kestrova::States {

using engine::Error;
using engine::ErrorKind;

std::string StateKey::ToString() const {
    return "(" + engine::fullTypeName(State) + ", " + engine::fullTypeName(Argument) + ")";
}

void StateFactory::Add(const StateKey& key, StateMaker make) {
    // `emplace` leaves an entry with the same key alone, so the first registration stands when
    // this throws.
    if (!_states.emplace(key, std::move(make)).second) {
        throw Error(ErrorKind::DuplicateKey, key.ToString() + " has been registered already.");
    }
}

void StateFactory::AddSubState(const StateKey& main, const StateKey& sub, SubStateMaker make) {
    auto& subStates = _subStates[main];
    if (std::any_of(subStates.begin(), subStates.end(),
                    [&](const auto& entry) { return entry.first == sub; })) {
        throw Error(ErrorKind::DuplicateKey,
                    sub.ToString() + " has been registered for " + main.ToString() + " already.");
    }
    subStates.emplace_back(sub, std::move(make));
}

std::shared_ptr<IState> StateFactory::Create(const StateKey& key, IInitializeContext& context,
                                             const std::any& argument) {
    const auto make = _states.find(key);
    if (make == _states.end()) throw Error::invalidOperation("There is no constructor for " + key.ToString());
    const std::shared_ptr<IState> mainState = make->second(context, argument);

    const auto registered = _subStates.find(key);
    if (registered == _subStates.end()) return mainState;
    std::vector<SubStateConstructor> subStates;
    for (const auto& [sub, makeSub] : registered->second) {
        // The closure refers to the maker in its list and to the context, so both must stay in
        // place until the sub-states are built. The wrapper owns the main state, which keeps the
        // raw pointer from `lock().get()` valid.
        subStates.push_back({sub.State, [&makeSub, &context, argument, main = std::weak_ptr(mainState)] {
                                 return makeSub(context, argument, main.lock().get());
                             }});
    }
    return std::make_shared<StateWithSubStates>(context, mainState, std::move(subStates));
}

}  // namespace Kestrova::States

#pragma once

#include "host/api/states.h"

namespace Kestrova::States {

// The base of states that wait for something outside to say what comes next: whoever knows it sets the completion
// source's result. The first command counts. Subclasses that override `Execute` call this one.
class StateWithCompletionSource : public IState {
public:
    engine::Task<CommandPtr> Execute(IStateContext& context, engine::CancelToken token) override;

protected:
    const engine::CompletionSource<CommandPtr> CompletionSource;
};

}  // namespace Kestrova::States

#pragma once

#include "host/placements/placements_idle_state.h"
#include "host/states/state_machine.h"

namespace Kestrova::Tillwick {

// The player looks at his farm and nothing else is going on.
class LobbyIdleState final : public PlacementsIdleState {
public:
    struct Args {};
    LobbyIdleState(States::IInitializeContext& context, Args)
        : PlacementsIdleState(context.Get<PlayerLoop::IUpdateProvider>(),
                              context.Get<PlacementCollection>()) {}
};

// Runs as long as the farm is on show.
class LobbyRootState final : public States::StateMachine {
public:
    struct Args {};
    LobbyRootState(States::IInitializeContext& context, Args)
        : StateMachine(context, {}, States::Commands::GoTo<LobbyIdleState>()) {}
};

}  // namespace Kestrova::Tillwick

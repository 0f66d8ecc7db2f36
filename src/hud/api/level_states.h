#pragma once

#include "host/placements/placements_idle_state.h"
#include "host/states/state_machine.h"

namespace Kestrova::Tillwick {

// The player plays and nothing else is going on.
class LevelIdleState final : public PlacementsIdleState {
public:
    struct Args {};
    LevelIdleState(States::IInitializeContext& context, Args)
        : PlacementsIdleState(context.Get<PlayerLoop::IUpdateProvider>(),
                              context.Get<PlacementCollection>()) {}
};

// Runs as long as the level's view is on show.
class LevelRootState final : public States::StateMachine {
public:
    struct Args {};
    LevelRootState(States::IInitializeContext& context, Args)
        : StateMachine(context, {}, States::Commands::GoTo<LevelIdleState>()) {}
};

}  // namespace Kestrova::Tillwick

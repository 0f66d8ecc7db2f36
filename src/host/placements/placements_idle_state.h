#pragma once

#include "host/placements/wait_placements_idle_state.h"

namespace Kestrova::Tillwick {

// Lasts while no placement has anything to do. As soon as one has, the flow waits for it, and begins a new idle state
// afterwards: what features hang beside this state therefore runs only while the player isn't kept busy.
class PlacementsIdleState : public States::StateWithCompletionSource {
public:
    PlacementsIdleState(PlayerLoop::IUpdateProvider& updateProvider, PlacementCollection& placements)
        : _updateProvider(updateProvider), _placements(placements) {}

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    PlayerLoop::IUpdateProvider& _updateProvider;
    PlacementCollection& _placements;
};

}  // namespace Kestrova::Tillwick

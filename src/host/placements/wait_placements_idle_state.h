/*
 * Declares a state that waits on its base's completion source and works on an update provider and
 * a placement collection that it doesn't own.
 */
#pragma once

#include "core/api/update.h"
#include "host/api/placement_collection.h"
#include "host/states/state_with_completion_source.h"

namespace Kestrova::Tillwick {

// Holds the flow until no placement has anything to do, then goes back.
class WaitPlacementsIdleState final : public States::StateWithCompletionSource {
public:
    // Carries no data, but the constructor takes it as its last parameter.
    struct Args {};
    WaitPlacementsIdleState(PlayerLoop::IUpdateProvider& updateProvider, PlacementCollection& placements,
                            Args)
        : _updateProvider(updateProvider), _placements(placements) {}

    engine::Task<States::CommandPtr> Execute(States::IStateContext& context,
                                             engine::CancelToken token) override;

private:
    // Both are references, so the provider and the collection have to outlive the state.
    PlayerLoop::IUpdateProvider& _updateProvider;
    PlacementCollection& _placements;
};

}  // namespace Kestrova::Tillwick

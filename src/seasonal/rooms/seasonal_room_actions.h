#pragma once

#include <string>

#include "host/api/placements.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// After a task of the farm that leads on to a seasonal room, the player is brought there, once.
class OpenSeasonalViewAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    static void RegisterPlacements(PlacementCollection& placements);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// Brings him into a certain room, and ends when he is there.
class SwitchToSeasonalRoomAction final : public PlacementAction {
public:
    SwitchToSeasonalRoomAction(std::string room, const Tillwick::Placement* placement,
                               Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _room(std::move(room)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    const std::string _room;
};

}  // namespace Kestrova::Tillwick

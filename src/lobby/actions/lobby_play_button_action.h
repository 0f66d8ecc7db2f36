#pragma once

#include "host/api/placements.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// Back on the farm, the play button counts up to the next level before anything else wants the player's attention.
class LobbyPlayButtonAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    static void RegisterPlacements(PlacementCollection& placements);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

}  // namespace Kestrova::Tillwick

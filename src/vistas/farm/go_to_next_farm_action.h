#pragma once

#include "host/api/placements.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Vistas {

// Looks whether the farm is complete, so that the next one opens.
class GoToNextFarmAction final : public Tillwick::PlacementAction {
public:
    using PlacementAction::PlacementAction;
    // After the start and after each location. Near the end of a farm, the next one is also fetched ahead.
    static void RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    static void PrepareNextFarm();
};

}  // namespace Kestrova::Vistas

#pragma once

#include "host/api/placements.h"

namespace Kestrova::Vistas {

// Shows the player a place of the farm when its turn in a queue has come. The heads-up display stays away meanwhile.
class RollCameraAction final : public Tillwick::PlacementAction {
public:
    RollCameraAction(std::string target, const Tillwick::Placement& placement, Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _target(std::move(target)) {}

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    std::string _target;
};

}  // namespace Kestrova::Vistas

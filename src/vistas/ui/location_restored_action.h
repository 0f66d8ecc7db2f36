#pragma once

#include <string>

#include "ui/api/popup_action.h"
#include "vistas/ui/location_popups.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// A location is restored: the player is told so, gets its reward, and sees it.
class LocationRestoredAction final : public Marrowtap::PopupAction {
public:
    LocationRestoredAction(SkuBundle reward, std::string locationId, bool isLastFarmLocation,
                           const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements);

    // The last location of a farm also begins to set up the next farm.
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    std::string _locationId;
    bool _isLastFarmLocation;
};

}  // namespace Kestrova::Tillwick

#pragma once

#include <string>

#include "host/api/placements.h"

namespace Kestrova::Tillwick {

class AdsFeature;
class PlacementCollection;

// An interstitial at a moment of the game, when the rules allow one.
class AdsInterstitialAction final : public PlacementAction {
public:
    AdsInterstitialAction(AdsFeature& ads, std::string placementType, const Tillwick::Placement* placement,
                          Tracking::FunnelPtr funnel, bool ignoreCooldown);
    static void RegisterPlacements(PlacementCollection& placements, AdsFeature& ads);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    AdsFeature& _ads;
    const std::string _placementType;
    const bool _ignoreCooldown;
};

}  // namespace Kestrova::Tillwick

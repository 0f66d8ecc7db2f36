#pragma once

#include <string>
#include <utility>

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

// A video that comes at such a moment.
class AdsRewardedVideoAction final : public PlacementAction {
public:
    AdsRewardedVideoAction(AdsFeature& ads, std::string placementType, const Tillwick::Placement* placement,
                           Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)),
          _ads(ads),
          _placementType(std::move(placementType)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    AdsFeature& _ads;
    const std::string _placementType;
};

// The ad that greets the player. At the start it may still be on its way.
class AdsAppOpenAction final : public PlacementAction {
public:
    AdsAppOpenAction(AdsFeature& ads, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _ads(ads) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override {
        return Show(_ads, std::move(token));
    }

private:
    static engine::Task<void> Show(AdsFeature& ads, engine::CancelToken token);

    AdsFeature& _ads;
};

}  // namespace Kestrova::Tillwick

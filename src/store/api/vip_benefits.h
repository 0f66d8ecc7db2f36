#pragma once

#include <optional>

#include "core/api/funnel.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

class IVipBenefitsFeature {
public:
    virtual ~IVipBenefitsFeature() = default;
    virtual bool IsVipSubscriptionActive() const { return false; }
    // Whether the subscription frees the player from ads.
    virtual bool HasNoAds() { return false; }
    // By how much a subscriber's rewards of levels and his points grow.
    virtual float WordGameRewardMultiplier() { return 1; }
    virtual float BrilliancePointsMultiplier() { return 1; }
    // What a subscriber gets beside the reward of a level.
    virtual std::optional<SkuBundle> TryCollectWordGameExtraReward(const SkuBundle& levelReward,
                                                                   const Tracking::FunnelPtr& funnel) = 0;
};

}  // namespace Kestrova::Tillwick

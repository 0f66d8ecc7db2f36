#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"
#include "rewards/api/location_reward.h"

namespace Kestrova::Tillwick {

class LocationRewardCampaign final
    : public Features::FeatureCampaign<LocationRewardCampaignDto, Features::FeatureCampaignState> {
public:
    LocationRewardCampaign(Features::IFeatureCampaignContext& feature,
                           const LocationRewardCampaignDto& config)
        : FeatureCampaign(feature, config), LocationId(config.lid), Reward(config.b) {}

    const std::string LocationId;
    const SkuBundle Reward;

protected:
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return false; }
};

// Each location has its campaign; all of them run side by side, and nothing is saved.
class LocationRewardFeature final
    : public Features::CampaignFeature<LocationRewardConfig, Features::FeatureCampaignState,
                                       LocationRewardCampaign>,
      public ILocationRewardFeature {
public:
    explicit LocationRewardFeature(Features::FeatureContext& context);
    std::optional<SkuBundle> TryGetRewardBundle(const std::string& locationId) override;

protected:
    std::unique_ptr<LocationRewardCampaign> CreateCampaign(const LocationRewardCampaignDto& config) override;
    engine::Task<void> FetchAsync(std::optional<Features::FeatureCampaignState>,
                                  engine::CancelToken) override;
};

}  // namespace Kestrova::Tillwick

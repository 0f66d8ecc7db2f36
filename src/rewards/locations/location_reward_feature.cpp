#include "rewards/locations/location_reward_feature.h"

#include "engine/base/async.h"

namespace Kestrova::Tillwick {

LocationRewardFeature::LocationRewardFeature(Features::FeatureContext& context)
    : CampaignFeature(context, {.Tag = "LocationReward"}, -1) {}

std::unique_ptr<LocationRewardCampaign> LocationRewardFeature::CreateCampaign(
    const LocationRewardCampaignDto& config) {
    return std::make_unique<LocationRewardCampaign>(*this, config);
}

engine::Task<void> LocationRewardFeature::FetchAsync(std::optional<Features::FeatureCampaignState>,
                                                     engine::CancelToken) {
    return engine::doneTask();
}

std::optional<SkuBundle> LocationRewardFeature::TryGetRewardBundle(const std::string& locationId) {
    if (!IsInitializedAndEnabled()) return std::nullopt;
    const std::vector<LocationRewardCampaign*> campaigns = FilterCampaigns(Now());
    for (const std::string& wanted : {locationId, std::string("default")}) {
        for (const LocationRewardCampaign* campaign : campaigns) {
            if (campaign->LocationId == wanted) return campaign->Reward;
        }
    }
    return std::nullopt;
}

}  // namespace Kestrova::Tillwick

/*
 * Declares rewards tied to locations, with one campaign for each and a list of debts that outlives
 * them. The campaigns hold only configured values; what has to be saved lies in the feature's own
 * state.
 */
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
    // Nothing of a campaign is restored, as its two values come from the configuration.
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return false; }
};

// Carries the bundle as well as the location, so a debt keeps the amount it had when it arose,
// even if the configuration changes or the campaign ends before it is paid.
struct OwedLocationReward {
    ENGINE_RECORD(OwedLocationReward)
    std::string l;  // the location
    SkuBundle r;
};
struct LocationRewardState {
    ENGINE_RECORD(LocationRewardState)
    std::vector<OwedLocationReward> o;
};

// Each location has its campaign; all of them run side by side.
class LocationRewardFeature final
    : public Features::CampaignFeature<LocationRewardConfig, LocationRewardState, LocationRewardCampaign>,
      public ILocationRewardFeature {
public:
    explicit LocationRewardFeature(Features::FeatureContext& context);
    // Nothing while the feature is uninitialized or disabled, or when neither the location nor
    // "default" has a campaign.
    std::optional<SkuBundle> TryGetRewardBundle(const std::string& locationId) override;
    void Owe(const std::string& locationId) override;
    std::vector<std::string> OwedLocations() const override;
    std::optional<SkuBundle> OwedReward(const std::string& locationId) const override;
    // Answers the bundle that was booked; nothing when none is owed or the booking was refused.
    std::optional<SkuBundle> Pay(const std::string& locationId, const Tracking::FunnelPtr& funnel) override;

protected:
    std::unique_ptr<LocationRewardCampaign> CreateCampaign(const LocationRewardCampaignDto& config) override;
    std::optional<LocationRewardState> GetSerializableState() override { return _state; }
    engine::Task<void> FetchAsync(std::optional<LocationRewardState> state, engine::CancelToken) override;

private:
    LocationRewardState _state;
};

}  // namespace Kestrova::Tillwick

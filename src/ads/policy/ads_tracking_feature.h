/*
 * Holds the configuration of the tracking questions and the tally of those already put. Each
 * configuration record is turned into a campaign by CreateCampaign, and the campaign has the count
 * and the time of the last question in memory. A show enters through the feature, which passes it
 * on to the current campaign. For saving, the active campaign writes its tally into a state
 * record, and TryDeserialize reads it back from there.
 */
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "ads/api/ads_tracking.h"
#include "features/api/abstract_feature.h"
#include "features/api/feature_campaigns.h"

namespace Kestrova::Tillwick {

// Field names are keys.
struct AdsTrackingCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(AdsTrackingCampaignDto, Features::FeatureCampaignDto)
    bool sil = false;      // also in levels
    int cdm = 0, cap = 0;  // minutes between two questions, and how many in all
};
struct AdsTrackingConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(AdsTrackingConfig, Features::FeatureConfig)
    std::vector<AdsTrackingCampaignDto> c;
};
struct AdsTrackingCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(AdsTrackingCampaignState, Features::FeatureCampaignState)
    int st = 0;             // questions so far
    std::int64_t lsts = 0;  // the last one, in Unix seconds
};

class AdsTrackingCampaign final
    : public Features::FeatureCampaign<AdsTrackingCampaignDto, AdsTrackingCampaignState> {
public:
    using FeatureCampaign::FeatureCampaign;
    void CountShow();

protected:
    void Serialize(AdsTrackingCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const AdsTrackingCampaignState& state) override;

private:
    int _showCount = 0;
    engine::DateTime _lastShowTime;
};

class AdsTrackingFeature final
    : public Features::AbstractFeature<AdsTrackingConfig, AdsTrackingCampaignState, AdsTrackingCampaign>,
      public IAdsTracking {
public:
    explicit AdsTrackingFeature(Features::FeatureContext& context)
        : AbstractFeature(context, Features::FeatureOptions{.Tag = "AdsTracking"}, -1) {}

    // Uses the same lookup as CountShow, so a true result means that a show has a campaign to be
    // counted on.
    bool HasSettings() override { return TryGetCampaign() != nullptr; }
    void CountShow() override;

protected:
    std::unique_ptr<AdsTrackingCampaign> CreateCampaign(const AdsTrackingCampaignDto& config) override {
        return std::make_unique<AdsTrackingCampaign>(*this, config);
    }
    // The feature saves the record of a single campaign as its whole state, so there is nothing to
    // pick out or convert here.
    std::optional<AdsTrackingCampaignState> TryDeserializeCampaign(
        const AdsTrackingCampaignState& state) override {
        return state;
    }
    // Gives no state at all while no campaign is active, rather than a record full of zeros.
    std::optional<AdsTrackingCampaignState> GetSerializableState() override {
        return ActiveCampaign() ? std::optional(ActiveCampaign()->GetSerializableState()) : std::nullopt;
    }
};

}  // namespace Kestrova::Tillwick

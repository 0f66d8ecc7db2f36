#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/api/abstract_feature.h"
#include "features/api/feature_campaigns.h"

namespace Kestrova::Tillwick {

// Field names are keys.
struct NoAdsTooltipConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(NoAdsTooltipConfig, Features::FeatureConfig)
    std::vector<Features::FeatureCampaignDto> c;
};
struct NoAdsTooltipCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(NoAdsTooltipCampaignState, Features::FeatureCampaignState)
    std::int32_t sc = 0;  // times that it was shown
};
struct NoAdsTooltipFeatureState {
    ENGINE_RECORD(NoAdsTooltipFeatureState)
    std::vector<NoAdsTooltipCampaignState> sc;  // those that have begun
    std::vector<std::int32_t> fc;               // those that are over
};

// "LOGIN", "EVERY_X_LEVELS" or "AFTER_X_LEVEL" (`xi`), and how often in all (`yi`).
class NoAdsTooltipCampaign final
    : public Features::FeatureCampaign<NoAdsTooltipConfig, NoAdsTooltipCampaignState> {
public:
    NoAdsTooltipCampaign(Features::IFeatureCampaignContext& feature,
                         const Features::FeatureCampaignDto& config);

    const std::string& TriggerName() const { return _triggerName; }
    bool IsFinished() const { return _showCount >= _maxShowCount; }
    void CountShow() { ++_showCount; }

protected:
    void Serialize(NoAdsTooltipCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const NoAdsTooltipCampaignState& state) override;

private:
    std::string _triggerName = "LOGIN";
    std::int32_t _maxShowCount = 1, _showCount = 0;
};

// Reminds the player a few times that he can play without ads.
class NoAdsTooltipFeature final
    : public Features::AbstractFeature<NoAdsTooltipConfig, NoAdsTooltipFeatureState> {
public:
    explicit NoAdsTooltipFeature(Features::FeatureContext& context);

    // Whether a campaign has its moment now. Each call counts.
    bool TryUpdateTrigger(const std::string& trigger);
    NoAdsTooltipCampaign* TryGetCampaignByTrigger(const std::string& trigger) const;
    void ShowCampaign(NoAdsTooltipCampaign* campaign);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const NoAdsTooltipConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<NoAdsTooltipFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<NoAdsTooltipFeatureState> GetSerializableState() override;

private:
    class TriggerFactory;

    const std::shared_ptr<Features::IFeatureTriggerFactory> _triggers;
    std::vector<std::unique_ptr<NoAdsTooltipCampaign>> _campaigns;
};

}  // namespace Kestrova::Tillwick

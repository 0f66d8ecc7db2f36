#pragma once

#include <optional>
#include <vector>

#include "features/api/feature_config.h"
#include "features/api/product_feature.h"
#include "gifts/api/level_features.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

struct EndLevelRewardCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(EndLevelRewardCampaignDto, Features::FeatureCampaignDto)
    bool ch = false;  // shown as a chest
    int c = 0;        // how many there are
    int imp = 0;      // one every so many levels
    SkuBundle rw;
};

struct EndLevelRewardConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(EndLevelRewardConfig, Features::FeatureConfig)
    std::vector<EndLevelRewardCampaignDto> c;
};

struct EndLevelRewardFeatureState {
    ENGINE_RECORD(EndLevelRewardFeatureState)
    int cid = 0, sid = 0, cap = -1;
    int l = -1;    // the player's level when the campaign was asked for the first time
    int lcl = -1;  // and at the last reward
};

// An extra reward every few levels, by the first campaign that is for the player.
class EndLevelRewardFeature final : public AbstractFeature<EndLevelRewardConfig, EndLevelRewardFeatureState>,
                                    public IEndLevelRewardFeature {
public:
    explicit EndLevelRewardFeature(FeatureContext& context);
    std::optional<EndLevelReward> TryTakeReward() override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const EndLevelRewardConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<EndLevelRewardFeatureState> state,
                                  engine::CancelToken) override;
    std::optional<EndLevelRewardFeatureState> GetFeatureState() override { return _state; }

private:
    bool IsXPlayerLevelsPassed() const;

    std::optional<EndLevelRewardCampaignDto> _campaign;
    std::optional<EndLevelRewardFeatureState> _state;
};

}  // namespace Kestrova::Tillwick

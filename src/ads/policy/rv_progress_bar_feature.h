#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// Field names are keys.
struct RvProgressBarCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(RvProgressBarCampaignDto, Features::FeatureCampaignDto)
    std::int32_t rvg = 0;  // videos to watch in a day
    SkuBundle r;
    bool wbe = false;      // the bar has a button of its own
    std::int32_t cdt = 0;  // seconds between two videos from there
};
struct RvProgressBarConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RvProgressBarConfig, Features::FeatureConfig)
    std::vector<RvProgressBarCampaignDto> c;
};
struct RvProgressBarState {
    ENGINE_RECORD(RvProgressBarState)
    std::int32_t c = 0, lc = 0;  // watched, and shown of them
    bool rc = false;             // the reward was collected
    std::int64_t d = 0;          // all that on this day, by its UTC midnight
    std::int64_t rvd = 0;        // the last video from the bar's button
    SkuBundle ow;                // earned and not collected
};

class RvProgressBarCampaign final : public Features::FeatureCampaign<> {
public:
    RvProgressBarCampaign(Features::IFeatureCampaignContext& feature, const RvProgressBarCampaignDto& config)
        : FeatureCampaign(feature, config), _config(config) {}

    std::int32_t RvWatchGoal() const { return _config.rvg; }
    const SkuBundle& Reward() const { return _config.r; }
    bool WatchButtonEnabled() const { return _config.wbe; }
    engine::TimeSpan RvCooldown() const { return engine::TimeSpan::fromSeconds(_config.cdt); }

private:
    const RvProgressBarCampaignDto _config;
};

// Rewards the player once a day for the videos that he has watched, wherever that was.
class RvProgressBarFeature final : public AbstractFeature<RvProgressBarConfig, RvProgressBarState> {
public:
    explicit RvProgressBarFeature(FeatureContext& context);

    const RvProgressBarCampaign* TryGetActiveCampaign() const;
    std::int32_t RvWatchedToday() const { return _rvWatchedToday; }
    std::int32_t RvLastShownCount() const { return _rvLastShownCount; }
    bool RewardClaimedToday() const { return _rewardClaimedToday; }
    engine::DateTime LastRvWatchTime() const { return _lastRvTime; }
    // Forgets what was watched until midnight: the game may have been left open. A full bar is paid then.
    void BeginDay();
    // None before the goal is reached, and after it was collected today.
    std::optional<SkuBundle> TryGetReward(const Tracking::FunnelPtr& funnel);
    void CurrentProgressShown();
    // Called when a video has counted, with its placement.
    std::function<void(const std::string&)> Progressed;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const RvProgressBarConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<RvProgressBarState> state,
                                  engine::CancelToken token) override;
    std::optional<RvProgressBarState> GetFeatureState() override;

private:
    SkuBundle Untaken() const;
    void HandOver(const SkuBundle& earned);
    void OnVideoWatched(const std::string& placement);
    void SendProgress(const RvProgressBarCampaign& campaign, const std::string& placement);

    std::vector<std::unique_ptr<RvProgressBarCampaign>> _campaigns;
    std::int32_t _rvWatchedToday = 0, _rvLastShownCount = 0;
    bool _rewardClaimedToday = false;
    engine::PastTime _lastRvTime;
    engine::DateTime _day;
    engine::Subscription _videoCompleted;
};

}  // namespace Kestrova::Tillwick

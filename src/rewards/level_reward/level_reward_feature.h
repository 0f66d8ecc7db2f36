/*
 * Declares the level reward: a campaign that knows when it may pay, the feature that owns the
 * booking and the video offer, and the message sent after a payout. The campaign calls back into
 * the feature to book, so the two depend on each other, and the feature makes its campaigns with a
 * reference to itself.
 */
#pragma once

#include <memory>
#include <optional>

#include "core/api/message.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"
#include "rewards/api/level_reward.h"

namespace Kestrova::Tillwick {

class LevelRewardFeature;

class LevelRewardCampaign final
    : public Features::FeatureCampaign<LevelRewardCampaignDto, Features::FeatureCampaignState> {
public:
    LevelRewardCampaign(LevelRewardFeature& feature, const LevelRewardCampaignDto& config,
                        const IPlayer& player);

    // As configured, unfiltered; what is promised and paid is the Filtered() bundle.
    const SkuBundle& Reward() const { return _config.b; }
    LevelRewardType Type() const { return _config.rt; }
    // At every so-manieth level, and once at each.
    bool CanCollect() const;
    // Answers what was booked, or nothing when the feature is disabled, it isn't the level's turn
    // or the booking failed. A null funnel is replaced by a new one.
    std::optional<SkuBundle> TryCollectReward(Tracking::FunnelPtr funnel);

protected:
    // It isn't saved.
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return false; }

private:
    LevelRewardFeature& _feature;
    const LevelRewardCampaignDto _config;
    const IPlayer& _player;
    // Starting at 0 makes level 0 count as collected: 0 % 5 is 0, so a new player would otherwise
    // get a gift at once.
    int _lastCollectLevel = 0;
};

struct OnLevelRewardCollectedMessage final : Messaging::Message {
    OnLevelRewardCollectedMessage(const LevelRewardCampaign& campaign, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(campaign) {}
    std::string ToString() const override { return ClassName() + "(Campaign=" + Campaign.ToString() + ")"; }
    // A reference, not a copy: a listener that needs the campaign later has to take what it wants
    // while it is being called.
    const LevelRewardCampaign& Campaign;
};

class LevelRewardFeature final
    : public Features::AbstractFeature<LevelRewardConfig, Features::FeatureCampaignState,
                                       LevelRewardCampaign>,
      public ILevelRewardFeature {
public:
    explicit LevelRewardFeature(Features::FeatureContext& context);

    bool IsOfferAvailable(std::int32_t id) override;
    void Watch(const Tracking::FunnelPtr& funnel, std::function<void()> rewarded) override;
    // False when it couldn't be booked.
    bool OnRewardCollected(const LevelRewardCampaign& campaign, const SkuBundle& reward,
                           const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<LevelRewardCampaign> CreateCampaign(const LevelRewardCampaignDto& config) override {
        return std::make_unique<LevelRewardCampaign>(*this, config, Player());
    }

private:
    // Funnel and callback are taken by value so that they outlast the wait for the video; `self`
    // is a reference and has to live that long.
    static engine::Task<void> ShowVideo(LevelRewardFeature& self, Tracking::FunnelPtr funnel,
                                        std::function<void()> rewarded);

    engine::Subscription _levelStarted;
};

}  // namespace Kestrova::Tillwick

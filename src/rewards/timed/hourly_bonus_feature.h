#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/session.h"
#include "rewards/timed/timed_reward_feature.h"

namespace Kestrova::Tillwick {

struct HourlyBonusCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(HourlyBonusCampaignDto, Features::FeatureCampaignDto)
    SkuBundle r;
};

struct HourlyBonusConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(HourlyBonusConfig, Features::FeatureConfig)
    std::vector<HourlyBonusCampaignDto> c;
};

struct HourlyBonusState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(HourlyBonusState, Features::FeatureCampaignState)
    std::int64_t ts = 0;   // only in old saves: when the last reward was taken
    std::int64_t cts = 0;  // when the next one can be taken, in Unix seconds
};

class HourlyBonusFeature;

// Waits for one reward. Taking it ends the campaign; the next one begins to wait at once.
class HourlyBonusCampaign final : public Features::FeatureCampaign<HourlyBonusCampaignDto, HourlyBonusState> {
public:
    HourlyBonusCampaign(HourlyBonusFeature& feature, const HourlyBonusCampaignDto& config);

    engine::TimeSpan Period() const;
    engine::TimeSpan CountdownTimer() const { return _window.Countdown(engine::utcNow()); }
    engine::DateTime LastCollectTime() const { return _window.Last; }
    bool CanCollectReward() const { return _window.IsOpen(engine::utcNow()); }
    // Pays the reward; none when it isn't due. Without a funnel a new flow begins.
    std::optional<SkuBundle> TryCollectReward(Tracking::FunnelPtr funnel);

    bool CanActivate(engine::DateTime now) const override {
        return FeatureCampaign::CanActivate(now) && !IsWaiting();
    }
    // A reward that is waited for isn't given up for another campaign.
    bool CanDeactivate(engine::DateTime now) const override {
        return FeatureCampaign::CanDeactivate(now) && !IsWaiting();
    }
    void Check(engine::DateTime now);

protected:
    void OnActivate(engine::DateTime now) override;
    void OnReset() override { _window = {}; }
    void Serialize(HourlyBonusState& state) const override;
    bool TryDeserialize(engine::DateTime now, const HourlyBonusState& state) override;

private:
    bool IsWaiting() const { return _window.Next != engine::DateTime::min(); }
    engine::TimeSpan ConfiguredPeriod() const;

    HourlyBonusFeature& _feature;
    const SkuBundle _reward;
    RewardWindow _window;
};

struct HourlyBonusCountdownStartedMessage final : CampaignMessage<HourlyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct HourlyBonusReadyMessage final : CampaignMessage<HourlyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct HourlyBonusCollectedMessage final : RewardCollectedMessage<HourlyBonusCampaign> {
    using RewardCollectedMessage::RewardCollectedMessage;
};

class IHourlyBonusAnalytics {
public:
    virtual ~IHourlyBonusAnalytics() = default;
    virtual void SendIconClicked(const HourlyBonusCampaign& campaign, const Tracking::FunnelPtr& funnel) = 0;
    virtual void SendRewardCollected(const HourlyBonusCampaign& campaign, const SkuBundle& reward,
                                     const Tracking::FunnelPtr& funnel) = 0;
};

class HourlyBonusFeature final
    : public TimedRewardFeature<HourlyBonusConfig, HourlyBonusState, HourlyBonusCampaign> {
public:
    explicit HourlyBonusFeature(Features::FeatureContext& context,
                                std::shared_ptr<IHourlyBonusAnalytics> analytics = {});

    const std::shared_ptr<IHourlyBonusAnalytics> AnalyticsAdapter;

    void OnBonusCountdownStarted(HourlyBonusCampaign& campaign);
    void OnBonusReady(HourlyBonusCampaign& campaign);
    void OnBonusCollected(HourlyBonusCampaign& campaign, const SkuBundle& reward,
                          const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<HourlyBonusCampaign> CreateCampaign(const HourlyBonusCampaignDto& config) override;
    std::optional<HourlyBonusState> TryDeserializeCampaign(const HourlyBonusState& state) override;
    std::optional<HourlyBonusState> GetSerializableState() override;
};

// Doubles the coins of an hourly reward, for one of the player's items that do this.
class HourlyBonusRewardModifier final : public Features::IFeatureRewardModifier {
public:
    explicit HourlyBonusRewardModifier(IPlayerInventory& inventory) : _inventory(inventory) {}
    void Apply(SkuBundle& reward, const Tracking::FunnelPtr& funnel) override;

private:
    IPlayerInventory& _inventory;
};

}  // namespace Kestrova::Tillwick

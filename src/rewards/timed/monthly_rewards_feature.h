/*
 * Rewards a player with chests that open by the number of days on which the game has run. The
 * feature makes a campaign from a configuration record, and the campaign owns its chests together
 * with the count of active days, the last such day and the last collected chest. Each update of
 * the feature passes the time to `Check` of the active campaign. A chest has access to its
 * campaign's private `Collect`, and the feature offers callbacks for added days and collected
 * chests. The state records carry the same counters from one session to the next.
 */
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "core/api/primitives.h"
#include "engine/base/past_time.h"
#include "rewards/timed/daily_bonus_feature.h"

namespace Kestrova::Tillwick {

struct MonthlyRewardDto {
    ENGINE_RECORD(MonthlyRewardDto)
    std::int32_t d = 0;  // opens on this active day
    SkuBundle r;
    std::string burl;
};

struct MonthlyRewardsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(MonthlyRewardsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t dur = 0;  // in active days
    // `r` is found on two levels: here it lists the chests, and in each of them it is the bundle
    // that the chest holds.
    std::vector<MonthlyRewardDto> r;
};

struct MonthlyRewardsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(MonthlyRewardsConfig, Features::FeatureConfig)
    std::vector<MonthlyRewardsCampaignDto> c;
};

struct MonthlyRewardsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(MonthlyRewardsCampaignState, Features::FeatureCampaignState)
    std::int32_t adc = 0;          // active days so far
    // Belongs to the count above. With the sum alone, a second session on the same day couldn't be
    // told from the first one of a new day.
    std::int64_t lad = 0;          // the last of them, in Unix seconds
    // -1 stands for none, which is also what `_lastCollectedReward` starts with.
    std::int32_t lcr = -1;         // the last chest that was collected
    std::vector<std::int32_t> ad;  // only in old saves: the active days of a week
    SkuBundle ow;                  // in chests that are full
};

// Has room for a single campaign, so a save can't hold two of them side by side.
struct MonthlyRewardsState {
    ENGINE_RECORD(MonthlyRewardsState)
    MonthlyRewardsCampaignState c;
};

// A chest refers to its campaign, and the campaign holds its chests by value, so the names have to
// be known first.
class MonthlyRewardsCampaign;
class MonthlyRewardsFeature;

// A chest that opens when the player has been there on so many days.
class MonthlyReward {
public:
    // Target and reward are copied from the record, but the campaign is kept by reference and must
    // outlive the chest. For chests in the campaign's own `_rewards` that follows from the
    // ownership.
    MonthlyReward(MonthlyRewardsCampaign& campaign, const MonthlyRewardDto& config, int index)
        : ActiveDaysTarget(config.d), Reward(config.r), RewardIndex(index), _campaign(campaign) {}

    const int ActiveDaysTarget;
    const SkuBundle Reward;
    const int RewardIndex;

    bool IsRewardCollected() const { return _isCollected; }
    // Sets the flag and nothing else: it pays nothing and leaves the campaign's
    // `_lastCollectedReward` as it is.
    void SetCollected(bool isCollected) { _isCollected = isCollected; }
    bool CanCollectReward() const;
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);

private:
    MonthlyRewardsCampaign& _campaign;
    bool _isCollected = false;
};

// Counts the days of UTC on which the game runs.
class MonthlyRewardsCampaign final
    : public Features::FeatureCampaign<MonthlyRewardsCampaignDto, MonthlyRewardsCampaignState> {
public:
    MonthlyRewardsCampaign(MonthlyRewardsFeature& feature, const MonthlyRewardsCampaignDto& config);

    const std::deque<MonthlyReward>& Rewards() const { return _rewards; }
    int MaxProgress() const { return _durationInDays; }
    int ActiveDaysCount() const { return _activeDaysCount; }
    // After 12 active days in a campaign of 28 this is {12, 28}. The count isn't capped here.
    Primitives::IntProgress Progress() const { return {_activeDaysCount, _durationInDays}; }
    // Pays all chests that are due, and answers with the sum.
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);
    using FeatureCampaign::Data;

    // Public because `TimedRewardFeature::OnUpdate` calls it on the active campaign.
    void Check(engine::DateTime now);
    // In chests that are full.
    SkuBundle Untaken() const;

protected:
    void OnActivate(engine::DateTime now) override;
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override { Clear(); }
    void Serialize(MonthlyRewardsCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const MonthlyRewardsCampaignState& state) override;

private:
    // Lets a chest call `Collect` with itself, while other classes have to go through
    // `TryCollectReward`.
    friend class MonthlyReward;
    std::optional<SkuBundle> Collect(const MonthlyReward& chest, const Tracking::FunnelPtr& funnel);
    void UpdateActiveDays(engine::DateTime now);
    void HandOver(const SkuBundle& full);
    void Clear();

    MonthlyRewardsFeature& _feature;
    const int _durationInDays;
    // Growing at the end doesn't move the elements of a deque, so references to chests stay valid
    // while more are added. The const members of a chest also rule out assigning one to another.
    std::deque<MonthlyReward> _rewards;
    int _activeDaysCount = 0;
    engine::PastTime _lastActiveDay;
    int _lastCollectedReward = -1;
};

struct MonthlyRewardsCampaignStartedMessage final : CampaignMessage<MonthlyRewardsCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct MonthlyRewardsCampaignCompletedMessage final : CampaignMessage<MonthlyRewardsCampaign> {
    using CampaignMessage::CampaignMessage;
};
// Like the other messages it refers to the campaign and doesn't copy it, so whoever keeps the
// message mustn't use it after the campaign is gone.
struct MonthlyRewardsCampaignActiveDaysAddedMessage final : CampaignMessage<MonthlyRewardsCampaign> {
    MonthlyRewardsCampaignActiveDaysAddedMessage(MonthlyRewardsCampaign& campaign, int daysCount,
                                                 Tracking::FunnelPtr funnel)
        : CampaignMessage(campaign, std::move(funnel)), DaysCount(daysCount) {}
    std::string ToString() const override;

    int DaysCount;
};
struct MonthlyRewardsCampaignRewardCollectedMessage final : RewardCollectedMessage<MonthlyRewardsCampaign> {
    MonthlyRewardsCampaignRewardCollectedMessage(MonthlyRewardsCampaign& campaign, SkuBundle reward, int day,
                                                 Tracking::FunnelPtr funnel)
        : RewardCollectedMessage(campaign, std::move(reward), std::move(funnel)), Day(day) {}
    std::string ToString() const override;

    int Day;
};

// The reports with an empty body are optional. An adapter has to implement just the one for
// collected chests, as `DailyBonusAnalytics` does.
class IMonthlyRewardsAnalytics {
public:
    virtual ~IMonthlyRewardsAnalytics() = default;
    virtual void SendCampaignStarted(const MonthlyRewardsCampaign& campaign) {}
    virtual void SendCampaignCompleted(const MonthlyRewardsCampaign& campaign) {}
    virtual void SendActiveDayAdded(const MonthlyRewardsCampaign& campaign, int days,
                                    const Tracking::FunnelPtr& funnel) {}
    virtual void SendCampaignRewardCollected(const MonthlyRewardsCampaign& campaign,
                                             const MonthlyReward& chest, const SkuBundle& reward, int day,
                                             const Tracking::FunnelPtr& funnel) = 0;
};

// The chests beside the daily bonus. They are there only together with it.
class MonthlyRewardsFeature final
    : public TimedRewardFeature<MonthlyRewardsConfig, MonthlyRewardsState, MonthlyRewardsCampaign> {
public:
    MonthlyRewardsFeature(Features::FeatureContext& context, DailyBonusFeature& dailyBonus,
                          std::shared_ptr<IMonthlyRewardsAnalytics> analytics = {});

    // Const, so the adapter is settled in the constructor and can't be exchanged while the feature
    // lives.
    const std::shared_ptr<IMonthlyRewardsAnalytics> AnalyticsAdapter;

    void OnActiveDaysAdded(MonthlyRewardsCampaign& campaign, int days, const Tracking::FunnelPtr& funnel);
    void OnCampaignRewardCollected(MonthlyRewardsCampaign& campaign, const MonthlyReward& chest,
                                   const SkuBundle& reward, const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<MonthlyRewardsCampaign> CreateCampaign(const MonthlyRewardsCampaignDto& config) override;
    std::optional<MonthlyRewardsCampaignState> TryDeserializeCampaign(
        const MonthlyRewardsState& state) override;
    std::optional<MonthlyRewardsState> GetSerializableState() override;
    void OnCampaignStarted(MonthlyRewardsCampaign& campaign) override;
    void OnCampaignCompleted(MonthlyRewardsCampaign& campaign) override;
};

}  // namespace Kestrova::Tillwick

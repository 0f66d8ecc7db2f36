#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "rewards/timed/reward_calendar.h"

namespace Kestrova::Tillwick {

struct DormantCalendarRewardDto {
    ENGINE_RECORD(DormantCalendarRewardDto)
    SkuBundle r;
};

struct DormantCalendarCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(DormantCalendarCampaignDto, Features::FeatureCampaignDto)
    std::int32_t xid = 0;  // days that the player must have been away
    std::vector<DormantCalendarRewardDto> r;
};

struct DormantCalendarConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(DormantCalendarConfig, Features::FeatureConfig)
    std::vector<DormantCalendarCampaignDto> c;
};

struct DormantCalendarState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(DormantCalendarState, Features::FeatureCampaignState)
    std::int32_t ld = 0;           // the day to take next
    std::int64_t ts = 0;           // when the last reward was taken, in Unix seconds
    std::vector<std::int32_t> cd;  // the days taken
};

class DormantCalendarFeature;

// Five days of rewards for a player who comes back after a long time. Days that he misses then are lost.
class DormantCalendarCampaign final
    : public Features::FeatureCampaign<DormantCalendarCampaignDto, DormantCalendarState> {
public:
    static constexpr int Days = 5;

    DormantCalendarCampaign(DormantCalendarFeature& feature, const DormantCalendarCampaignDto& config,
                            const IPlayer& player);

    bool CanCollectReward() const { return _calendar.CanCollect(UtcNow()); }
    engine::TimeSpan CountdownTimer() const { return _calendar.Window.Countdown(UtcNow()); }
    int DayIndex() const { return _calendar.DayIndex; }
    const std::set<int>& CompletedDays() const { return _calendar.CompletedDays; }  // from 1
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);
    const SkuBundle& GetReward(int day) const { return _calendar.GetReward(day); }

    bool CanActivate(engine::DateTime now) const override;
    void Check(engine::DateTime now);

protected:
    void OnActivate(engine::DateTime now) override;
    void OnDeactivate(engine::DateTime now) override;
    void OnReset() override { _calendar.Clear(); }
    void Serialize(DormantCalendarState& state) const override;
    bool TryDeserialize(engine::DateTime now, const DormantCalendarState& state) override;

private:
    void TellReady();
    void TellCountdownStarted();

    DormantCalendarFeature& _feature;
    const IPlayer& _player;
    const int _openAfterInactiveDays;
    RewardCalendar _calendar;
    engine::DateTime _activationTime;
    mutable bool _isTryReported = false;
};

struct DormantCalendarCampaignStartedMessage final : CampaignMessage<DormantCalendarCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DormantCalendarCampaignCompletedMessage final : CampaignMessage<DormantCalendarCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DormantCalendarCountdownStartedMessage final : CampaignMessage<DormantCalendarCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DormantCalendarReadyMessage final : CampaignMessage<DormantCalendarCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DormantCalendarCollectedMessage final : RewardCollectedMessage<DormantCalendarCampaign> {
    using RewardCollectedMessage::RewardCollectedMessage;
};

class IDormantCalendarAnalytics {
public:
    virtual ~IDormantCalendarAnalytics() = default;
    virtual void SendCampaignRewardCollected(const DormantCalendarCampaign& campaign, const SkuBundle& reward,
                                             int daysStreak, const Tracking::FunnelPtr& funnel) = 0;
    virtual void SendCampaignTryingToActivate(int skipDays, int totalInactiveDays,
                                              engine::DateTime lastSessionStart,
                                              const Tracking::FunnelPtr& funnel) = 0;
};

class DormantCalendarFeature final
    : public TimedRewardFeature<DormantCalendarConfig, DormantCalendarState, DormantCalendarCampaign> {
public:
    explicit DormantCalendarFeature(Features::FeatureContext& context,
                                    std::shared_ptr<IDormantCalendarAnalytics> analytics = {});

    const std::shared_ptr<IDormantCalendarAnalytics> AnalyticsAdapter;

    virtual void OnCalendarCountdownStarted(DormantCalendarCampaign& campaign);
    virtual void OnCalendarReady(DormantCalendarCampaign& campaign);
    virtual void OnCalendarCollected(DormantCalendarCampaign& campaign, const SkuBundle& reward, int daysStreak,
                                     const Tracking::FunnelPtr& funnel);
    // Asked for the first time whether it may begin.
    void CalendarIsAboutToActivate(int skipDays, engine::TimeSpan away, engine::DateTime lastSessionStart);

protected:
    std::unique_ptr<DormantCalendarCampaign> CreateCampaign(const DormantCalendarCampaignDto& config) override;
    std::optional<DormantCalendarState> TryDeserializeCampaign(const DormantCalendarState& state) override {
        return state;
    }
    std::optional<DormantCalendarState> GetSerializableState() override;
    void OnCampaignStarted(DormantCalendarCampaign& campaign) override;
    void OnCampaignCompleted(DormantCalendarCampaign& campaign) override;
};

}  // namespace Kestrova::Tillwick

/*
 * Declares a calendar of five reward days that opens for a player who has been away for a
 * configured number of days. The config record holds campaigns, which carry their own minimum
 * absence and rewards, and the state record holds what a campaign must remember between sessions.
 * The feature creates the campaigns and is called back with the campaign concerned when a
 * countdown starts, a day is ready or a reward is taken. The messages and the optional analytics
 * interface describe these same events to listeners.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/past_time.h"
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

// The next day and the days taken are kept apart because a missed day is lost: ld can move past a
// day that never enters cd, so neither can be worked out from the other.
struct DormantCalendarState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(DormantCalendarState, Features::FeatureCampaignState)
    std::int32_t ld = 0;           // the day to take next
    std::int64_t ts = 0;           // when the last reward was taken, in Unix seconds
    std::vector<std::int32_t> cd;  // the days taken
};

// Named ahead because the campaign's base class takes the feature as a template argument, while
// the feature further down is itself built on the campaign type.
class DormantCalendarFeature;

// Five days of rewards for a player who comes back after a long time. Days that he misses then are lost. It also comes
// again by itself, when five days and the cool-down have passed since it began.
class DormantCalendarCampaign final
    : public CalendarCampaign<DormantCalendarCampaign, DormantCalendarFeature, DormantCalendarCampaignDto,
                              DormantCalendarState> {
public:
    static constexpr int Days = 5;

    DormantCalendarCampaign(DormantCalendarFeature& feature, const DormantCalendarCampaignDto& config,
                            const IPlayer& player);

    // This is a const question that may be asked many times before the calendar opens, so the flag
    // for an already reported try is mutable: it can be set from here without giving up const.
    bool CanActivate(engine::DateTime now) const override;
    // DateTime::min() before it has ever begun.
    engine::DateTime LastBeginning() const { return _lastBeginning; }

protected:
    void OnActivate(engine::DateTime now) override;
    void OnReset() override;
    void Serialize(DormantCalendarState& state) const override;
    bool TryDeserialize(engine::DateTime now, const DormantCalendarState& state) override;

private:
    // Held by reference, so the player object must outlive the campaign.
    const IPlayer& _player;
    // Fixed when the campaign is built; a changed config needs a new campaign object to take
    // effect.
    const int _openAfterInactiveDays;
    engine::PastTime _lastBeginning;
    mutable bool _isTryReported = false;
};

// The messages add no data of their own; they are separate types so that a listener can tell the
// events apart by type.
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
    // Counts the absence in whole days, unlike CalendarIsAboutToActivate, which is given a time
    // span.
    virtual void SendCampaignTryingToActivate(int skipDays, int totalInactiveDays,
                                              engine::DateTime lastSessionStart,
                                              const Tracking::FunnelPtr& funnel) = 0;
};

class DormantCalendarFeature final
    : public TimedRewardFeature<DormantCalendarConfig, DormantCalendarState, DormantCalendarCampaign> {
public:
    explicit DormantCalendarFeature(Features::FeatureContext& context,
                                    std::shared_ptr<IDormantCalendarAnalytics> analytics = {});

    // Set once at construction and empty by default, so it has to be tested before each use.
    const std::shared_ptr<IDormantCalendarAnalytics> AnalyticsAdapter;

    void OnCountdownStarted(DormantCalendarCampaign& campaign);
    void OnReady(DormantCalendarCampaign& campaign);
    void OnCollected(DormantCalendarCampaign& campaign, const SkuBundle& reward, int daysStreak,
                     const Tracking::FunnelPtr& funnel);
    // Asked for the first time whether it may begin.
    void CalendarIsAboutToActivate(int skipDays, engine::TimeSpan away, engine::DateTime lastSessionStart);

protected:
    std::unique_ptr<DormantCalendarCampaign> CreateCampaign(
        const DormantCalendarCampaignDto& config) override;
    // A saved state is passed on unchanged, which leaves it to the campaign's own TryDeserialize
    // to accept or refuse it.
    std::optional<DormantCalendarState> TryDeserializeCampaign(const DormantCalendarState& state) override {
        return state;
    }
    std::optional<DormantCalendarState> GetSerializableState() override;
    void OnCampaignStarted(DormantCalendarCampaign& campaign) override;
    void OnCampaignCompleted(DormantCalendarCampaign& campaign) override;
};

}  // namespace Kestrova::Tillwick

#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rewards/timed/reward_calendar.h"

namespace Kestrova::Tillwick {

struct DailyBonusRewardDto {
    ENGINE_RECORD(DailyBonusRewardDto)
    SkuBundle r;
    std::string burl;  // picture of the closed gift; one of our own when empty
};

struct DailyBonusCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(DailyBonusCampaignDto, Features::FeatureCampaignDto)
    std::vector<DailyBonusRewardDto> r;  // day by day
};

struct DailyBonusConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(DailyBonusConfig, Features::FeatureConfig)
    std::vector<DailyBonusCampaignDto> c;
};

struct DailyBonusState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(DailyBonusState, Features::FeatureCampaignState)
    std::int32_t d = 0;            // the day to take next
    std::int64_t ts = 0;           // when the last reward was taken, in Unix seconds
    std::vector<std::int32_t> cd;  // the days taken
    std::int32_t id = -1;          // only in saves from before there were campaigns
};

class DailyBonusFeature;

// One round of seven days. A player who misses one day goes on with the day after it, and may be offered to make up for
// it; after more missed days the calendar begins anew.
class DailyBonusCampaign final
    : public CalendarCampaign<DailyBonusCampaign, DailyBonusFeature, DailyBonusCampaignDto, DailyBonusState> {
public:
    static constexpr int Days = 7;

    DailyBonusCampaign(DailyBonusFeature& feature, const DailyBonusCampaignDto& config);

    bool IsDaySkipped() const { return _calendar.IsDaySkipped(); }
    std::optional<std::string> GetRewardBundleImageUrl(int day) const;
    using FeatureCampaign::Data;
    bool IsGoingOn(engine::DateTime now, const DailyBonusState& state) const;

    void SetActiveDayIndex(int day);
    void SetRewardTimer(engine::TimeSpan countdown);

protected:
    void Serialize(DailyBonusState& state) const override;
    bool TryDeserialize(engine::DateTime now, const DailyBonusState& state) override;

private:
    std::vector<std::string> _imageUrls;
};

struct DailyBonusCampaignStartedMessage final : CampaignMessage<DailyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DailyBonusCountdownStartedMessage final : CampaignMessage<DailyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DailyBonusReadyMessage final : CampaignMessage<DailyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};
struct DailyBonusCollectedMessage final : RewardCollectedMessage<DailyBonusCampaign> {
    using RewardCollectedMessage::RewardCollectedMessage;
};
struct DailyBonusCampaignCompletedMessage final : CampaignMessage<DailyBonusCampaign> {
    using CampaignMessage::CampaignMessage;
};

class IDailyBonusAnalytics {
public:
    virtual ~IDailyBonusAnalytics() = default;
    virtual void SendIconClicked(const DailyBonusCampaign& campaign, const Tracking::FunnelPtr& funnel) = 0;
    virtual void SendCampaignRewardCollected(const DailyBonusCampaign& campaign, const SkuBundle& reward,
                                             int daysStreak, const Tracking::FunnelPtr& funnel) = 0;
};

// Moves the calendar about, for tests and for new players' head start. Without a campaign nothing happens.
class DailyBonusCheats {
public:
    explicit DailyBonusCheats(DailyBonusFeature& feature) : _feature(feature) {}
    void SetActiveDay(int day);  // from 1
    void SetNextRewardTimerMinutes(int minutes);

private:
    DailyBonusFeature& _feature;
};

class DailyBonusFeature final
    : public TimedRewardFeature<DailyBonusConfig, DailyBonusState, DailyBonusCampaign> {
public:
    explicit DailyBonusFeature(Features::FeatureContext& context,
                               std::shared_ptr<IDailyBonusAnalytics> analytics = {});

    const std::shared_ptr<IDailyBonusAnalytics> AnalyticsAdapter;
    DailyBonusCheats Cheats{*this};

    // The player has missed a day, or his clock is wrong: then he goes on with his row when it is right again.
    void StartAnew();

    void OnCountdownStarted(DailyBonusCampaign& campaign);
    void OnReady(DailyBonusCampaign& campaign);
    void OnCollected(DailyBonusCampaign& campaign, const SkuBundle& reward, int daysStreak,
                     const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<DailyBonusCampaign> CreateCampaign(const DailyBonusCampaignDto& config) override;
    std::optional<DailyBonusState> TryDeserializeCampaign(const DailyBonusState& state) override {
        return state;
    }
    std::optional<DailyBonusState> GetSerializableState() override;
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    engine::Task<void> FetchAsync(std::optional<DailyBonusState> state, engine::CancelToken token) override;
    void OnCampaignStarted(DailyBonusCampaign& campaign) override;
    void OnCampaignCompleted(DailyBonusCampaign& campaign) override;
};

}  // namespace Kestrova::Tillwick

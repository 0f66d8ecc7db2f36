#include "rewards/timed/daily_bonus_feature.h"

#include <algorithm>

#include "data/api/url_resolver.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(DailyBonusRewardDto) {
    FIELD(r);
    FIELD(burl);
}
ENGINE_DESCRIBE(DailyBonusCampaignDto) {
    FIELD(r);
}
ENGINE_DESCRIBE(DailyBonusConfig) {
    FIELD(c);
    MARK("tag", "daily_bonus");
}
ENGINE_DESCRIBE(DailyBonusState) {
    FIELD(d);
    FIELD(ts);
    FIELD(cd);
    FIELD(id);
}

DailyBonusCampaign::DailyBonusCampaign(DailyBonusFeature& feature, const DailyBonusCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _calendar(config.r) {
    for (const DailyBonusRewardDto& day : config.r) _imageUrls.push_back(day.burl);
}

std::optional<std::string> DailyBonusCampaign::GetRewardBundleImageUrl(int day) const {
    if (_imageUrls.empty()) return std::nullopt;
    const auto index = static_cast<std::size_t>(std::clamp(day, 0, static_cast<int>(_imageUrls.size()) - 1));
    if (_imageUrls[index].empty()) return std::nullopt;
    return UrlResolver().Resolve(_imageUrls[index]);
}

std::optional<SkuBundle> DailyBonusCampaign::TryCollectReward(const FunnelPtr& funnel) {
    if (!CanCollectReward() || !_feature.CheckCanCollect(*this)) return std::nullopt;
    const int day = _calendar.DayIndex;
    _calendar.Take(UtcNow());
    const SkuBundle reward = _feature.ApplyRewardModifiers(GetReward(day), funnel);
    _feature.CollectReward("DailyBonus", reward, funnel,
                           [&] { _feature.OnBonusCollected(*this, reward, day, funnel); });
    _calendar.CompletedDays.insert(day);
    _calendar.DayIndex = day + 1;
    _isDaySkipped = false;
    TellCountdownStarted();
    return reward;
}

void DailyBonusCampaign::Check(DateTime now) {
    if (_calendar.Window.IsReady || !_calendar.CanCollect(now)) return;
    if (_calendar.DayIndex >= Days) _feature.StartNewCampaign();
    // Another campaign that has taken its place tells of itself.
    if (!IsActive()) return;
    _calendar.Window.IsReady = true;
    TellReady();
}

void DailyBonusCampaign::TellCountdownStarted() {
    _feature.Tell("OnBonusCountdownStarted", [this] { _feature.OnBonusCountdownStarted(*this); });
}

void DailyBonusCampaign::TellReady() {
    _feature.Tell("OnBonusReady", [this] { _feature.OnBonusReady(*this); });
}

void DailyBonusCampaign::TellReadyOrCountdown() {
    if (_calendar.Window.IsReady) {
        TellReady();
    } else {
        TellCountdownStarted();
    }
}

void DailyBonusCampaign::SetActiveDayIndex(int day) {
    _calendar.Open(UtcNow(), day);
    TellReady();
}

void DailyBonusCampaign::SetRewardTimer(TimeSpan countdown) {
    _calendar.SetCountdown(UtcNow(), countdown);
    TellReadyOrCountdown();
}

void DailyBonusCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    _calendar.Begin(now);
    TellReadyOrCountdown();
}

void DailyBonusCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    _calendar.Clear();
}

void DailyBonusCampaign::Serialize(DailyBonusState& state) const {
    FeatureCampaign::Serialize(state);
    state.d = _calendar.DayIndex;
    state.ts = _calendar.Window.Last == DateTime::min() ? 0 : _calendar.Window.Last.toUnixSeconds();
    state.cd.assign(_calendar.CompletedDays.begin(), _calendar.CompletedDays.end());
}

bool DailyBonusCampaign::TryDeserialize(DateTime now, const DailyBonusState& state) {
    if (state.ts <= 0) return false;
    const DateTime last = DateTime::fromUnixSeconds(state.ts);
    const int gap = DaysBetween(last, now);
    const bool isOver = gap >= 1 && state.d >= Days;
    if (gap > 2 || isOver) return false;
    const bool isSkipped = gap == 2;
    if (!_calendar.Restore(now, state.d + (isSkipped ? 1 : 0), gap, last, state.cd)) return false;
    _isDaySkipped = isSkipped;
    return true;
}

void DailyBonusCheats::SetActiveDay(int day) {
    if (DailyBonusCampaign* campaign = _feature.TryGetCampaign()) {
        campaign->SetActiveDayIndex(std::clamp(day, 1, DailyBonusCampaign::Days) - 1);
    }
}

void DailyBonusCheats::SetNextRewardTimerMinutes(int minutes) {
    if (DailyBonusCampaign* campaign = _feature.TryGetCampaign()) {
        campaign->SetRewardTimer(TimeSpan::fromMinutes(minutes));
    }
}

DailyBonusFeature::DailyBonusFeature(Features::FeatureContext& context,
                                     std::shared_ptr<IDailyBonusAnalytics> analytics)
    : TimedRewardFeature(context, {.Tag = "DailyBonus", .SerializationKey = "SevenDaysBonus", .ContentKey = "DailyBonus"}, 5000),
      AnalyticsAdapter(std::move(analytics)) {}

std::unique_ptr<DailyBonusCampaign> DailyBonusFeature::CreateCampaign(const DailyBonusCampaignDto& config) {
    return std::make_unique<DailyBonusCampaign>(*this, config);
}

std::optional<DailyBonusState> DailyBonusFeature::GetSerializableState() {
    if (const DailyBonusCampaign* campaign = ActiveCampaign()) return campaign->GetSerializableState();
    return std::nullopt;
}

engine::Task<void> DailyBonusFeature::FetchAsync(std::optional<DailyBonusState> state,
                                                 engine::CancelToken token) {
    // Saves from before there were campaigns name none, and count time in ticks.
    if (state && state->cid <= 0 && state->id >= 0) {
        state->ts = DateTime(state->ts).toUnixSeconds();
        const auto campaigns = FilterCampaigns(Now());
        if (!campaigns.empty()) state->cid = campaigns.front()->Id();
    }
    return TimedRewardFeature::FetchAsync(std::move(state), std::move(token));
}

void DailyBonusFeature::OnBonusCountdownStarted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCountdownStartedMessage(campaign));
}

void DailyBonusFeature::OnBonusReady(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusReadyMessage(campaign));
}

void DailyBonusFeature::OnBonusCollected(DailyBonusCampaign& campaign, const SkuBundle& reward, int daysStreak,
                                         const FunnelPtr& funnel) {
    Messenger().Send(DailyBonusCollectedMessage(campaign, reward, funnel));
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignRewardCollected(campaign, reward, daysStreak, funnel);
}

void DailyBonusFeature::OnCampaignStarted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCampaignStartedMessage(campaign));
}

void DailyBonusFeature::OnCampaignCompleted(DailyBonusCampaign& campaign) {
    Messenger().Send(DailyBonusCampaignCompletedMessage(campaign));
}

}  // namespace Kestrova::Tillwick

#include "rewards/timed/dormant_calendar_feature.h"

#include <algorithm>

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(DormantCalendarRewardDto) {
    FIELD(r);
}
ENGINE_DESCRIBE(DormantCalendarCampaignDto) {
    FIELD(xid);
    FIELD(r);
}
ENGINE_DESCRIBE(DormantCalendarConfig) {
    FIELD(c);
    MARK("tag", "dormant_calendar");
}
ENGINE_DESCRIBE(DormantCalendarState) {
    FIELD(ld);
    FIELD(ts);
    FIELD(cd);
}

DormantCalendarCampaign::DormantCalendarCampaign(DormantCalendarFeature& feature,
                                                 const DormantCalendarCampaignDto& config, const IPlayer& player)
    : FeatureCampaign(feature, config),
      _feature(feature),
      _player(player),
      _openAfterInactiveDays(config.xid),
      _calendar(config.r) {
    // It cools down also when a round has no fixed length.
    SetCooldown(TimeSpan::fromSeconds(config.cd));
}

bool DormantCalendarCampaign::CanActivate(DateTime now) const {
    const DateTime lastSession = _player.LastSessionStartTime();
    const TimeSpan away = lastSession == DateTime::min() ? TimeSpan::zero() : now - lastSession;
    if (!_isTryReported) {
        _isTryReported = true;
        _feature.CalendarIsAboutToActivate(_openAfterInactiveDays, away, lastSession);
    }
    if (FeatureCampaign::CanActivate(now) && away.totalDays() >= _openAfterInactiveDays) return true;
    if (_activationTime == DateTime::min()) return false;
    return _activationTime.date().addDays(Days) + Cooldown() < now;
}

std::optional<SkuBundle> DormantCalendarCampaign::TryCollectReward(const FunnelPtr& funnel) {
    if (!CanCollectReward() || !_feature.CheckCanCollect(*this)) return std::nullopt;
    const int day = _calendar.DayIndex;
    _calendar.Take(UtcNow());
    const SkuBundle reward = _feature.ApplyRewardModifiers(GetReward(day), funnel);
    _feature.CollectReward("DormantCalendar", reward, funnel,
                           [&] { _feature.OnCalendarCollected(*this, reward, day, funnel); });
    _calendar.DayIndex = day + 1;
    _calendar.CompletedDays.insert(day + 1);
    TellCountdownStarted();
    return reward;
}

void DormantCalendarCampaign::TellReady() {
    _feature.Tell("OnCalendarReady", [this] { _feature.OnCalendarReady(*this); });
}

void DormantCalendarCampaign::TellCountdownStarted() {
    _feature.Tell("OnCalendarCountdownStarted", [this] { _feature.OnCalendarCountdownStarted(*this); });
}

void DormantCalendarCampaign::Check(DateTime now) {
    if (_calendar.Window.IsReady || !_calendar.CanCollect(now)) return;
    if (_calendar.DayIndex >= Days) _feature.StartNewCampaign();
    // As a rule there is nothing more until the player has been away again.
    if (!IsActive()) return;
    _calendar.Window.IsReady = true;
    TellReady();
}

void DormantCalendarCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    if (_calendar.Begin(now)) {
        _activationTime = now;
        _calendar.CompletedDays.clear();
    }
    if (_calendar.Window.IsReady) {
        TellReady();
    } else {
        TellCountdownStarted();
    }
}

void DormantCalendarCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    _calendar.Clear();
}

void DormantCalendarCampaign::Serialize(DormantCalendarState& state) const {
    FeatureCampaign::Serialize(state);
    state.ld = _calendar.DayIndex;
    state.ts = _calendar.Window.Last == DateTime::min() ? 0 : _calendar.Window.Last.toUnixSeconds();
    state.cd.assign(_calendar.CompletedDays.begin(), _calendar.CompletedDays.end());
}

bool DormantCalendarCampaign::TryDeserialize(DateTime now, const DormantCalendarState& state) {
    if (state.ts <= 0) return false;
    const DateTime last = DateTime::fromUnixSeconds(state.ts);
    const int gap = DaysBetween(last, now), missed = std::max(0, gap - 1);
    const int day = state.ld < Days ? state.ld + missed : state.ld;
    if (gap >= 1 && day >= Days) return false;
    if (!_calendar.Restore(now, day, gap, last, state.cd)) return false;
    _activationTime = state.tsa > 0 ? DateTime::fromUnixSeconds(state.tsa) : now;
    return true;
}

DormantCalendarFeature::DormantCalendarFeature(Features::FeatureContext& context,
                                               std::shared_ptr<IDormantCalendarAnalytics> analytics)
    : TimedRewardFeature(context, {.Tag = "DormantCalendar", .ContentKey = "DormantCalendar"}, 5000),
      AnalyticsAdapter(std::move(analytics)) {}

std::unique_ptr<DormantCalendarCampaign> DormantCalendarFeature::CreateCampaign(
    const DormantCalendarCampaignDto& config) {
    return std::make_unique<DormantCalendarCampaign>(*this, config, Player());
}

std::optional<DormantCalendarState> DormantCalendarFeature::GetSerializableState() {
    if (const DormantCalendarCampaign* campaign = ActiveCampaign()) return campaign->GetSerializableState();
    return std::nullopt;
}

void DormantCalendarFeature::CalendarIsAboutToActivate(int skipDays, TimeSpan away, DateTime lastSessionStart) {
    if (!AnalyticsAdapter) return;
    Guarded("CalendarIsAboutToActivate", [&] {
        AnalyticsAdapter->SendCampaignTryingToActivate(skipDays, away.days(), lastSessionStart,
                                                       CreateFunnel(Tag(), "CalendarTryingToActivate"));
    });
}

void DormantCalendarFeature::OnCalendarCountdownStarted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCountdownStartedMessage(campaign));
}

void DormantCalendarFeature::OnCalendarReady(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarReadyMessage(campaign));
}

void DormantCalendarFeature::OnCalendarCollected(DormantCalendarCampaign& campaign, const SkuBundle& reward,
                                                 int daysStreak, const FunnelPtr& funnel) {
    Messenger().Send(DormantCalendarCollectedMessage(campaign, reward, funnel));
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignRewardCollected(campaign, reward, daysStreak, funnel);
}

void DormantCalendarFeature::OnCampaignStarted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCampaignStartedMessage(campaign));
}

void DormantCalendarFeature::OnCampaignCompleted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCampaignCompletedMessage(campaign));
}

}  // namespace Kestrova::Tillwick

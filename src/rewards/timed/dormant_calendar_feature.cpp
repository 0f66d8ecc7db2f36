/*
 * Runs a reward calendar that opens for players who have been away for a configured number of
 * days. CanActivate compares the last session with that number, OnActivate notes when the round
 * began, and the calendar then keeps track of the days. The time of the beginning outlasts the
 * round: it is saved with the state, decides when a round may open again, and tells the feature
 * which campaign's state to save when none is active. The feature also passes the campaign's
 * events on as messages and to the optional analytics.
 */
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
                                                 const DormantCalendarCampaignDto& config,
                                                 const IPlayer& player)
    : CalendarCampaign(feature, config, {.Days = Days, .MayMiss = Days, .FirstNumber = 1}),
      _player(player),
      _openAfterInactiveDays(config.xid) {
    // It cools down also when a round has no fixed length.
    SetCooldown(TimeSpan::fromSeconds(config.cd));
}

bool DormantCalendarCampaign::CanActivate(DateTime now) const {
    const DateTime lastSession = _player.LastSessionStartTime();
    // Without a known last session the absence counts as zero rather than as the huge span since
    // the earliest date, which would open the calendar for a new player at once.
    const TimeSpan away = lastSession == DateTime::min() ? TimeSpan::zero() : now - lastSession;
    // CanActivate may be asked again and again, so the flag limits the report to one for each
    // campaign object. It is sent whatever the answer turns out to be.
    if (!_isTryReported) {
        _isTryReported = true;
        _feature.CalendarIsAboutToActivate(_openAfterInactiveDays, away, lastSession);
    }
    // With seven days configured, a last session eight days ago is enough and one six days ago
    // isn't.
    if (FeatureCampaign::CanActivate(now) && away.totalDays() >= _openAfterInactiveDays) return true;
    if (_lastBeginning == DateTime::min()) return false;
    // The wait runs from the date of the beginning, not from its hour: rounds begun at 09:00 and
    // at 21:00 on one day may open again at the same moment, after the calendar's days plus the
    // cooldown.
    return LastBeginning().date().addDays(Days) + Cooldown() < now;
}

void DormantCalendarCampaign::OnActivate(DateTime now) {
    // A calendar that already has a last time is being continued, so its beginning must stay.
    // Overwriting it would push back the moment computed in CanActivate.
    if (_calendar.Window.Last == DateTime::min()) _lastBeginning = now;
    CalendarCampaign::OnActivate(now);
}

void DormantCalendarCampaign::OnReset() {
    CalendarCampaign::OnReset();
    // With the beginning cleared, CanActivate has just the absence to go by, and
    // GetSerializableState no longer counts this campaign as one that has begun.
    _lastBeginning = DateTime::min();
}

void DormantCalendarCampaign::Serialize(DormantCalendarState& state) const {
    FeatureCampaign::Serialize(state);
    // Set after the base class has written its part, so this value is the one that stays. 0 stands
    // for a round that never began, and TryDeserialize leaves the beginning alone when it reads 0.
    state.tsa = _lastBeginning == DateTime::min() ? 0 : _lastBeginning.toUnixSeconds();
    _calendar.Save(state.ld, state.ts, state.cd);
}

// Also a calendar that is over knows when it began.
bool DormantCalendarCampaign::TryDeserialize(DateTime now, const DormantCalendarState& state) {
    // Done before Restore and regardless of its answer, so that a finished or rejected calendar
    // still keeps its cooldown.
    if (state.tsa > 0) _lastBeginning = DateTime::fromUnixSeconds(state.tsa);
    return _calendar.Restore(now, state.ld, state.ts, state.cd);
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
    const DormantCalendarCampaign* latest = ActiveCampaign();
    if (!latest) {
        // With no round active, the campaign that began last is saved, so that its beginning
        // survives a restart. Of two that began on the 3rd and the 10th, the second is taken.
        for (const DormantCalendarCampaign* campaign : Campaigns()) {
            if (!latest || campaign->LastBeginning() > latest->LastBeginning()) latest = campaign;
        }
    }
    // If no campaign has ever begun, the one found still has the earliest date as its beginning,
    // and there is nothing to save.
    if (!latest || latest->LastBeginning() == DateTime::min()) return std::nullopt;
    return latest->GetSerializableState();
}

// Called out of the campaign's CanActivate, before it has decided, so a report doesn't mean that
// the calendar opened.
void DormantCalendarFeature::CalendarIsAboutToActivate(int skipDays, TimeSpan away,
                                                       DateTime lastSessionStart) {
    if (!AnalyticsAdapter) return;
    Guarded("CalendarIsAboutToActivate", [&] {
        AnalyticsAdapter->SendCampaignTryingToActivate(skipDays, away.days(), lastSessionStart,
                                                       CreateFunnel(Tag(), "CalendarTryingToActivate"));
    });
}

void DormantCalendarFeature::OnCountdownStarted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCountdownStartedMessage(campaign));
}

void DormantCalendarFeature::OnReady(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarReadyMessage(campaign));
}

void DormantCalendarFeature::OnCollected(DormantCalendarCampaign& campaign, const SkuBundle& reward,
                                         int daysStreak, const FunnelPtr& funnel) {
    Messenger().Send(DormantCalendarCollectedMessage(campaign, reward, funnel));
    // The same funnel goes into the message and the analytics, so both belong to one course of
    // events.
    if (AnalyticsAdapter) AnalyticsAdapter->SendCampaignRewardCollected(campaign, reward, daysStreak, funnel);
}

void DormantCalendarFeature::OnCampaignStarted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCampaignStartedMessage(campaign));
}

void DormantCalendarFeature::OnCampaignCompleted(DormantCalendarCampaign& campaign) {
    Messenger().Send(DormantCalendarCampaignCompletedMessage(campaign));
}

}  // namespace Kestrova::Tillwick

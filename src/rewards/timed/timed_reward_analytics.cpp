/*
 * Turns what happens to the timed rewards into analytics events. The features call these adapters
 * through their interfaces, and each method builds one event from the campaign and the funnel and
 * sends it at once. Nothing is stored between calls. Daily bonus and monthly chests share one
 * event and differ in a parameter, and where a day comes as an index from 0 it is reported counted
 * from 1.
 */
#include "rewards/timed/timed_reward_analytics.h"

#include "features/api/analytics_extensions.h"

namespace Kestrova::Tillwick {

using Analytics::GetEventBuilder;
using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

namespace {

// An event without a funnel still carries the `event_ID` parameter, only with an empty string.
std::string IdOf(const FunnelPtr& funnel) {
    return funnel ? funnel->Id() : std::string();
}

}  // namespace

void DailyBonusAnalytics::SendIconClicked(const DailyBonusCampaign&, const FunnelPtr& funnel) {
    GetEventBuilder(_analytics, "icon_clicked").AddParameter("type", "daily_reward").AddFunnel(funnel).Send();
}

void DailyBonusAnalytics::SendCampaignRewardCollected(const DailyBonusCampaign& campaign, const SkuBundle&,
                                                      int daysStreak, const FunnelPtr& funnel) {
    // The index of the day becomes its place in the row: 0 is reported as streak 1.
    SendAwarded("main", campaign.Id(), daysStreak + 1, funnel);
}

void DailyBonusAnalytics::SendCampaignRewardCollected(const MonthlyRewardsCampaign& campaign,
                                                      const MonthlyReward& chest, const SkuBundle&, int,
                                                      const FunnelPtr& funnel) {
    // Here `streak` is the number of active days that the chest asks for, not the day the player
    // has reached. It needs no + 1, as it is a count already. A chest for 14 days reports 14.
    SendAwarded("extra_gift", campaign.Id(), chest.ActiveDaysTarget, funnel);
}

void DailyBonusAnalytics::SendAwarded(const char* bar, std::int32_t campaign, int streak,
                                      const FunnelPtr& funnel) {
    GetEventBuilder(_analytics, "daily_reward_awarded")
        .AddParameter("bar_type", bar)
        .AddParameter("campaign_id", campaign)
        .AddParameter("streak", streak)
        .AddParameter("event_ID", IdOf(funnel))
        .AddFunnel(funnel)
        .Send();
}

void DormantCalendarAnalytics::SendCampaignRewardCollected(const DormantCalendarCampaign& campaign,
                                                           const SkuBundle&, int daysStreak,
                                                           const FunnelPtr& funnel) {
    GetEventBuilder(_analytics, "dormant_calendar_reward_awarded")
        .AddParameter("campaign_id", campaign.Id())
        .AddParameter("step", daysStreak + 1)
        .AddParameter("is_last_step", daysStreak + 1 >= DormantCalendarCampaign::Days)
        .AddParameter("event_ID", IdOf(funnel))
        .AddFunnel(funnel)
        .Send();
}

void DormantCalendarAnalytics::SendCampaignTryingToActivate(int skipDays, int totalInactiveDays,
                                                            DateTime lastSessionStart,
                                                            const FunnelPtr& funnel) {
    // `DateTime::min()` means that there was no session, and is sent as 0. Other times go out in
    // milliseconds, unlike the seconds in the saves.
    const std::int64_t lastSession =
        lastSessionStart == DateTime::min() ? 0 : lastSessionStart.toUnixMilliseconds();
    GetEventBuilder(_analytics, "dormant_calendar_trying_to_activate")
        .AddParameter("skip_days_to_activate", skipDays)
        .AddParameter("total_inactive_days", totalInactiveDays)
        .AddParameter("last_session_time", std::to_string(lastSession))
        .AddParameter("event_ID", IdOf(funnel))
        .AddFunnel(funnel)
        .Send();
}

void HourlyBonusAnalytics::SendIconClicked(const HourlyBonusCampaign& campaign, const FunnelPtr& funnel) {
    auto event = GetEventBuilder(_analytics, "icon_clicked");
    AddGameFunnel(event, &_appInfo).AddFunnel(funnel);
    AddTimer(event, campaign.CountdownTimer()).Send();
}

void HourlyBonusAnalytics::SendRewardCollected(const HourlyBonusCampaign& campaign, const SkuBundle&,
                                               const FunnelPtr& funnel) {
    // Collected at 10:00 and again at 11:59 is in a row, at 12:01 it isn't. The answer hangs on
    // the campaign still having the time of the collection before: had it been moved to now
    // already, this would be true each time.
    const bool isInRow = campaign.LastCollectTime() + TimeSpan::fromHours(2) >= engine::utcNow();
    GetEventBuilder(_analytics, "hourly_bonus_collected")
        .AddFunnel(funnel)
        .AddParameter("in_row", isInRow)
        .Send();
}

}  // namespace Kestrova::Tillwick

/*
 * Declares the adapters through which the timed rewards reach the analytics logger. Each
 * implements the interface of its feature, so the features know nothing of event names or
 * parameters. The adapters keep no state of their own besides pointers and references to services,
 * and one class serves both the daily bonus and the monthly chests.
 */
#pragma once

#include "core/api/analytics_event.h"
#include "features/api/app_info.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "rewards/timed/dormant_calendar_feature.h"
#include "rewards/timed/hourly_bonus_feature.h"
#include "rewards/timed/monthly_rewards_feature.h"

// What the timed rewards report of the player. The rewards themselves aren't reported here: the inventory does that.

namespace Kestrova::Tillwick {

// Both interfaces have a `SendCampaignRewardCollected`. The type of the campaign tells the two
// overloads apart, and both end in `SendAwarded`, so that a change to the event reaches both.
class DailyBonusAnalytics final : public IDailyBonusAnalytics, public IMonthlyRewardsAnalytics {
public:
    explicit DailyBonusAnalytics(Analytics::IAnalyticsEventLogger* analytics) : _analytics(analytics) {}
    void SendIconClicked(const DailyBonusCampaign& campaign, const Tracking::FunnelPtr& funnel) override;
    void SendCampaignRewardCollected(const DailyBonusCampaign& campaign, const SkuBundle& reward,
                                     int daysStreak, const Tracking::FunnelPtr& funnel) override;
    void SendCampaignRewardCollected(const MonthlyRewardsCampaign& campaign, const MonthlyReward& chest,
                                     const SkuBundle& reward, int day,
                                     const Tracking::FunnelPtr& funnel) override;

private:
    void SendAwarded(const char* bar, std::int32_t campaign, int streak, const Tracking::FunnelPtr& funnel);

    // Not owned: the logger has to outlive the adapter, which the features hold by a shared
    // pointer.
    Analytics::IAnalyticsEventLogger* _analytics;
};

class DormantCalendarAnalytics final : public IDormantCalendarAnalytics {
public:
    explicit DormantCalendarAnalytics(Analytics::IAnalyticsEventLogger* analytics) : _analytics(analytics) {}
    void SendCampaignRewardCollected(const DormantCalendarCampaign& campaign, const SkuBundle& reward,
                                     int daysStreak, const Tracking::FunnelPtr& funnel) override;
    void SendCampaignTryingToActivate(int skipDays, int totalInactiveDays, engine::DateTime lastSessionStart,
                                      const Tracking::FunnelPtr& funnel) override;

private:
    Analytics::IAnalyticsEventLogger* _analytics;
};

class HourlyBonusAnalytics final : public IHourlyBonusAnalytics {
public:
    HourlyBonusAnalytics(Analytics::IAnalyticsEventLogger* analytics, const IAppInfo& appInfo)
        : _analytics(analytics), _appInfo(appInfo) {}
    void SendIconClicked(const HourlyBonusCampaign& campaign, const Tracking::FunnelPtr& funnel) override;
    void SendRewardCollected(const HourlyBonusCampaign& campaign, const SkuBundle& reward,
                             const Tracking::FunnelPtr& funnel) override;

private:
    Analytics::IAnalyticsEventLogger* _analytics;
    // Kept by reference for the game parameters of the icon event, so it must live as long as the
    // adapter. `AddTimedRewards` passes the one of the feature context.
    const IAppInfo& _appInfo;
};

}  // namespace Kestrova::Tillwick

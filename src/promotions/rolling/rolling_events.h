/*
 * Starts an analytics event for a rolling campaign, with the funnels and the campaign's own facts
 * already on it, and returns the builder, so callers add what is theirs and call Send themselves.
 */
#pragma once

#include "core/api/analytics_event.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_campaigns.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "promotions/rolling/rolling_offers.h"
#include "store/api/payment_pages.h"

namespace Kestrova::Tillwick {

inline AnalyticsEventBuilder RollingEvent(const char* name, const Features::AnyCampaign& campaign,
                                          const Tracking::FunnelPtr& funnel) {
    auto event = Event(name);
    // The segments go out as one string with semicolons between them, such as "3;7".
    return AddGameFunnel(event.AddFunnel(funnel), AM::Find<IAppInfo>())
        .AddParameter("campaign_id", campaign.Id())
        .AddParameter("campaign_name", campaign.Name())
        .AddParameter("start_ts", campaign.StartTime())
        .AddParameter("end_ts", campaign.EndTime())
        .AddParameter("segment", AppTools::ToCsvString(campaign.Segments(), ';'));
}

}  // namespace Kestrova::Tillwick

#pragma once

#include <string>

#include "features/api/segments.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "rewards/timed/monthly_rewards_feature.h"

// How the daily bonus is shown and what it offers, from the extra settings of its campaign. What is missing is off, what
// can't be read is 0.

namespace Kestrova::Tillwick::DailyBonusExtensions {

using Segments::SegmentQuery;

bool GetIfLobbyButtonVisible(DailyBonusCampaign& campaign, const SegmentQuery& segments);
bool IsLocalNotificationsEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments);
// The level from which the popup opens by itself.
int GetAutoCollectLogicEnableLevel(DailyBonusCampaign& campaign);
bool IsAutoCollectEnabled(DailyBonusCampaign& campaign, int playerLevel, int daysSinceInstall);
bool IsDailyBonusDayGolden(DailyBonusCampaign& campaign, int day);

// The reward can be doubled by a video that pays at least so much.
bool IsDoubleRewardRVEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments);
double GetDoubleRewardRVEcpmValue(DailyBonusCampaign& campaign);
int GetDoubleRewardAutocollectSeconds(DailyBonusCampaign& campaign);
// A missed day can be made up for by a video.
bool IsDontMissDayRVFlowEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments);
double GetDontMissDayRVEcpmValue(DailyBonusCampaign& campaign);
int GetDontMissDayAutocloseSeconds(DailyBonusCampaign& campaign);

// Which of our own pictures a closed gift or chest has.
int GetRewardBundleImageIndex(DailyBonusCampaign& campaign, int reward);
int GetRewardBundleImageIndex(MonthlyRewardsCampaign& campaign, int reward);
// The message that asks for notifications after the first reward; 0 for none.
int GetNotificationPermissionReminderInappId(DailyBonusFeature& feature);

}  // namespace Kestrova::Tillwick::DailyBonusExtensions

/*
 * Reads the extra settings of the reward campaigns and turns them into answers about what to show,
 * offer or open. The switches for groups of players go through IsInSegments, the thresholds for
 * opening by itself through IntOr, and the lists through Numbers. Nothing is stored between calls:
 * each function reads its setting afresh from the campaign or feature it is given.
 */
#include "rewards/timed/daily_bonus_settings.h"

#include <algorithm>
#include <limits>

#include "core/api/utilities.h"

namespace Kestrova::Tillwick::DailyBonusExtensions {

namespace {

// An empty list means off for everybody, and the segments aren't asked at all.
bool IsInSegments(DailyBonusCampaign& campaign, const char* key, const SegmentQuery& segments) {
    const std::string list = campaign.Data().GetString(key);
    return !list.empty() && segments.ContainsCsvAny(list);
}

// Of a number that is there, but can't be read, nobody may expect that it switches something off.
int IntOr(DailyBonusCampaign& campaign, const char* key, int missing) {
    return campaign.Data().HasValue(key) ? campaign.Data().GetInt(key) : missing;
}

template <class TCampaign>
std::vector<std::int32_t> Numbers(TCampaign& campaign, const char* key) {
    return StringUtility::SplitCsvInt(campaign.Data().GetString(key));
}

constexpr const char* GiftImages = "reward_bundle_images";
// As a threshold this is out of reach for real levels and days, so a missing setting switches its
// condition off without a separate flag.
constexpr int Never = std::numeric_limits<int>::max();

}  // namespace

bool GetIfLobbyButtonVisible(DailyBonusCampaign& campaign, const SegmentQuery& segments) {
    // Two lists apply, depending on whether a reward waits. A player who is only in the first sees
    // the button while there is something to collect and loses it afterwards.
    return IsInSegments(
        campaign,
        campaign.CanCollectReward() ? "show_lobby_button_segments" : "show_lobby_when_no_reward_segments",
        segments);
}

bool IsLocalNotificationsEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments) {
    return IsInSegments(campaign, "notifications_segments", segments);
}

int GetAutoCollectLogicEnableLevel(DailyBonusCampaign& campaign) {
    return IntOr(campaign, "auto_collect_from_level", Never);
}

bool IsAutoCollectEnabled(DailyBonusCampaign& campaign, int playerLevel, int daysSinceInstall) {
    // Either threshold is enough. With level 10 and day 5 configured, a player at level 12 on day
    // 1 qualifies, and so does one at level 3 on day 5. With neither configured, nobody does.
    return playerLevel >= GetAutoCollectLogicEnableLevel(campaign) ||
           daysSinceInstall >= IntOr(campaign, "auto_collect_from_day", Never);
}

bool IsDailyBonusDayGolden(DailyBonusCampaign& campaign, int day) {
    // The day is compared as it comes, with no shift between counting from 0 and from 1, so the
    // caller must count as the setting does.
    return std::ranges::count(Numbers(campaign, "golden_days"), day) > 0;
}

bool IsDoubleRewardRVEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments) {
    return IsInSegments(campaign, "double_reward_rv_segments", segments);
}

double GetDoubleRewardRVEcpmValue(DailyBonusCampaign& campaign) {
    return campaign.Data().GetDouble("double_reward_minimum_rv_ecpm_cost");
}

int GetDoubleRewardAutocollectSeconds(DailyBonusCampaign& campaign) {
    return campaign.Data().GetInt("double_reward_autocollect_seconds");
}

bool IsDontMissDayRVFlowEnabled(DailyBonusCampaign& campaign, const SegmentQuery& segments) {
    return IsInSegments(campaign, "dont_miss_a_day_segments", segments);
}

double GetDontMissDayRVEcpmValue(DailyBonusCampaign& campaign) {
    return campaign.Data().GetDouble("dont_miss_a_day_rv_ecpm_cost");
}

int GetDontMissDayAutocloseSeconds(DailyBonusCampaign& campaign) {
    return campaign.Data().GetInt("dont_miss_a_day_offer_seconds");
}

int GetRewardBundleImageIndex(DailyBonusCampaign& campaign, int reward) {
    const auto images = Numbers(campaign, GiftImages);
    // Here the position in the list is the reward's index: with "2,0,1", reward 0 has picture 2
    // and reward 1 picture 0. Outside the list it is picture 0.
    return reward >= 0 && reward < static_cast<int>(images.size()) ? images[reward] : 0;
}

int GetRewardBundleImageIndex(MonthlyRewardsCampaign& campaign, int reward) {
    // In turn the number of a reward and that of its picture.
    const auto pairs = Numbers(campaign, GiftImages);
    // With "3,1,7,2", reward 7 gets picture 2, and reward 5, which isn't listed, picture 0. The
    // first match wins. Testing i + 1 skips a last number without a partner and also holds for an
    // empty list, where size() - 1 would wrap around.
    for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
        if (pairs[i] == reward) return pairs[i + 1];
    }
    return 0;
}

int GetNotificationPermissionReminderInappId(DailyBonusFeature& feature) {
    // Taken from the feature's own settings, not from those of a campaign.
    return feature.Data().GetInt("enable_notif_inapp");
}

}  // namespace Kestrova::Tillwick::DailyBonusExtensions

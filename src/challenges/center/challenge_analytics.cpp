/*
 * Turns what happens to a challenge into analytics events. The Send methods for challenges start
 * from Event, which adds the session and, when given a challenge, its analytics id; they then add
 * their own parameters and the funnel, and send. They only read the challenge, its config and its
 * campaign, so they must be called while that state still describes the moment reported. Started
 * and ended events also need a challenge that already has its campaign.
 */
#include <algorithm>

#include "challenges/center/challenge_center_feature.h"
#include "engine/base/format.h"
#include "features/api/app_tools.h"

namespace Kestrova::ChallengeCenter {

using Analytics::AnalyticsEventBuilder;
using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

namespace {

// Milliseconds since 1970 as text; no time, or one before 1970, gives "0".
std::string Milliseconds(DateTime time) {
    return std::to_string(time == DateTime::min() ? 0 : std::max<std::int64_t>(0, time.toUnixMilliseconds()));
}

// A challenge without a time limit gives an empty text rather than "0". A start at second 1000
// with a limit of 60 seconds gives "1060000".
std::string EndOfTimer(const ChallengeCenterChallenge& challenge) {
    return challenge.Timeout() > TimeSpan::zero() ? Milliseconds(challenge.StartTime() + challenge.Timeout())
                                                  : std::string();
}

std::string Flag(const char* name, bool on) {
    return std::string(name) + ":" + (on ? "True" : "False") + ";";
}

// What a kind counts: "WinXLevels" counts levels.
std::string TargetWord(const std::string& id) {
    // The general rule would give TimesToTeamMember here, which isn't what is counted.
    if (id == "HelpXTimesToTeamMember") return "Helps";
    // Just one capital X marks the hole. An id with none, or with two or more, gives an empty
    // word, since it would be unclear where the counted thing begins.
    const std::size_t hole = id.find('X');
    return hole == std::string::npos || id.find('X', hole + 1) != std::string::npos ? ""
                                                                                    : id.substr(hole + 1);
}

// Tells how the goal came about by comparing numbers, so the order of the tests matters. With x =
// 10, minx = 5 and maxx = 20, a goal of 10 is bi_default, 20 is bi_max, 14 is bi_calculated and 5
// is bi_min. When x equals minx, a goal of that size counts as bi_min, which is why that test
// precedes the one for the default.
const char* CalculationType(const ChallengeCenterChallenge& challenge) {
    const ChallengeCenterChallengeDto& config = challenge.Config();
    const int goal = challenge.MaxProgress();
    if (config.bup.empty()) return "no_bi_default";
    if (config.x == config.minx && config.x == goal) return "bi_min";
    if (config.x == goal) return "bi_default";
    if (goal >= config.maxx) return "bi_max";
    return config.minx < goal ? "bi_calculated" : "bi_min";
}

}  // namespace

// The event comes back unsent, so the caller has to finish it with Send. A null challenge just
// leaves out the analytics id.
AnalyticsEventBuilder ChallengeCenterAnalytics::Event(const char* name,
                                                      const ChallengeCenterChallenge* challenge) {
    AnalyticsEventBuilder event = Analytics::GetEventBuilder(_analytics, name);
    event.AddParameter("session_id", _appInfo.SessionId());
    if (challenge) event.AddParameter("challenge_analytics_id", challenge->Config().bid);
    return event;
}

void ChallengeCenterAnalytics::SendIconClicked(const FunnelPtr& funnel) {
    // Built without Event, so this one carries no session id.
    Analytics::GetEventBuilder(_analytics, "icon_clicked").AddFunnel(funnel).Send();
}

void ChallengeCenterAnalytics::SendChallengeStarted(const ChallengeCenterChallenge& challenge,
                                                    const FunnelPtr& funnel) {
    // The two parameter texts are lists of name:value; pairs. For WinXLevels the first begins with
    // x_param_type:Levels; and x_param in the second is the goal in force, not x from the config.
    // The is_repeatable flag goes by the cool-down alone.
    const ChallengeCenterChallengeDto& config = challenge.Config();
    const std::string segments = AppTools::ToCsvString(challenge.Campaign()->Segments());
    Event("challenge_started", &challenge)
        .AddParameter("campaign_id", challenge.Campaign()->Id())
        .AddParameter("challenge_group_type", engine::enumName(config.gId))
        .AddParameter("challenge_type", config.id)
        .AddParameter("is_bi_properties", !config.bup.empty())
        .AddParameter("is_timed", challenge.Timeout() != TimeSpan::zero())
        .AddParameter("end_of_timer_ts", EndOfTimer(challenge))
        .AddParameter("habit_percent_modifier", config.buhpm)
        .AddParameter("is_after_refresh", challenge.IsAppearAfterSkip)
        .AddParameter("extra_params", "x_param_type:" + TargetWord(config.id) + ";y_param:" + config.y + ";" +
                                          Flag("is_repeatable", challenge.Cooldown() > TimeSpan::zero()) +
                                          "segment:" + segments + ";")
        .AddParameter("challenge_params", "bi_user_param:" + config.bup +
                                              ";x_param:" + std::to_string(challenge.MaxProgress()) +
                                              ";habit:" + engine::toText(challenge.HabitValue) +
                                              ";x_param_calculation_type:" + CalculationType(challenge) + ";")
        .AddFunnel(funnel)
        .Send();
}

void ChallengeCenterAnalytics::SendChallengeProgressed(const ChallengeCenterChallenge& challenge,
                                                       const FunnelPtr& funnel) {
    // Completion is judged by the numbers sent along, so step 5 of 5 reports true.
    Event("challenge_progressed", &challenge)
        .AddParameter("total_steps", challenge.MaxProgress())
        .AddParameter("step_completed", challenge.Progress())
        .AddParameter("is_challenge_completed", challenge.Progress() >= challenge.MaxProgress())
        .AddParameter("challenge_started_ts", Milliseconds(challenge.StartTime()))
        .AddParameter("end_of_timer_ts", EndOfTimer(challenge))
        .AddFunnel(funnel)
        .Send();
}

void ChallengeCenterAnalytics::SendChallengeCompleted(const ChallengeCenterChallenge& challenge,
                                                      const FunnelPtr& funnel) {
    // A skip also ends the challenge as not completed, so IsSkipped is asked first; otherwise a
    // skipped one would be reported as out_of_time.
    const bool isCompleted = !challenge.IsSkipped && challenge.IsCompleted();
    auto event = Event("challenge_ended", &challenge);
    event.AddParameter("challenge_group_type", engine::enumName(challenge.Config().gId))
        .AddParameter("end_reason", challenge.IsSkipped ? "refreshed"
                                    : isCompleted       ? "completed"
                                                        : "out_of_time")
        .AddParameter("should_complete_by_ts", EndOfTimer(challenge))
        .AddParameter("challenge_started_ts", Milliseconds(challenge.StartTime()))
        .AddParameter("x_param_goa", challenge.MaxProgress())
        .AddParameter("x_param_completed", challenge.Progress());
    // The bar is reported only for a completed daily challenge and when a size is set. Completing
    // 6 with a bar of 5 is reported as 5, so the bar never overflows.
    const int barSize = challenge.Campaign()->AmountOfDailyChallengesForReward();
    if (isCompleted && challenge.IsDaily() && barSize > 0) {
        event
            .AddParameter("bar_progression",
                          std::clamp(challenge.Campaign()->CompletedDailyChallengesCount(), 0, barSize))
            .AddParameter("bar_size", barSize);
    }
    event.AddFunnel(funnel).Send();
}

void ChallengeCenterAnalytics::SendChallengeRewardCollected(const ChallengeCenterChallenge& challenge,
                                                            const FunnelPtr& funnel) {
    // One sku_id and sku_amount pair for each item, run together; an empty reward gives an empty
    // text.
    std::string items;
    for (const SkuItem item : challenge.Reward()) {
        items += "sku_id:" + engine::enumName(item.Sku) + ";sku_amount:" + std::to_string(item.Amount) + ";";
    }
    Event("challenge_prize_collected", &challenge)
        .AddParameter("challenge_group_type", engine::enumName(challenge.Config().gId))
        .AddParameter("challenge_started_ts", Milliseconds(challenge.StartTime()))
        .AddParameter("extra_params", items)
        .AddFunnel(funnel)
        .Send();
}

void ChallengeCenterAnalytics::SendChallengeSkipped(const ChallengeCenterChallenge& challenge,
                                                    const FunnelPtr& funnel) {
    // The start time must still be that of the skipped round, so this has to be sent before the
    // challenge starts again.
    Event("challenge_refreshed", &challenge)
        .AddParameter("challenge_group_type", engine::enumName(challenge.Config().gId))
        .AddParameter("challenge_started_ts", Milliseconds(challenge.StartTime()))
        .AddFunnel(funnel)
        .Send();
}

void ChallengeCenterAnalytics::SendChallengeActionClicked(const ChallengeCenterChallenge& challenge,
                                                          const std::string& linkType,
                                                          const std::string& linkValue,
                                                          const FunnelPtr& funnel) {
    // The challenge isn't passed to Event because its analytics id is added below; doing both
    // would add it twice.
    Event("challenge_action_button_clicked")
        .AddParameter("challenge_started_ts", Milliseconds(challenge.StartTime()))
        .AddParameter("challenge_analytics_id", challenge.Config().bid)
        .AddParameter("button_leads_to", linkType + "/" + linkValue)
        .AddFunnel(funnel)
        .Send();
}

}  // namespace Kestrova::ChallengeCenter

/*
 * Sends analytics events for game progress, many of them named after the number that was reached.
 * Tables of numbers decide which counts get an event of their own, and NumberedEvent joins number
 * and text into the name. Where a class also lists its names, it reads the same table as the
 * sending method, so one edit changes both. Nothing is remembered between calls: a caller that
 * passes the same count twice sends the event twice.
 */
#include "analytics/api/milestone_events.h"

#include <algorithm>
#include <ranges>

#include "engine/base/text.h"

namespace Kestrova::Analytics::Events {
namespace {

// The length is taken from the array's type, so a table can grow without an edit here. The search
// goes through the whole table and needs no sorting.
template <std::size_t count>
bool Contains(const int (&numbers)[count], std::int64_t number) {
    return std::ranges::find(numbers, number) != std::end(numbers);
}

// An event whose name is a number between two texts.
struct NumberedEvent {
    const char* before;
    const char* after = "";

    // With "$" and "_purchase" around it, the number 5 gives "$5_purchase".
    std::string Name(std::int64_t number) const { return before + std::to_string(number) + after; }
    template <class Numbers>
    Names NamesOf(const Numbers& numbers) const {
        Names names;
        for (const int number : numbers) names.push_back(Name(number));
        return names;
    }
    template <std::size_t count>
    void SendIfIn(const int (&numbers)[count], IAnalyticsEventLogger& analytics, std::int64_t number) const {
        // Only an exact match sends. For videos, 20 sends "rv_watched_20" and 21 sends nothing, so
        // a count that jumps from 19 to 21 passes the milestone by.
        if (Contains(numbers, number)) LogEvent(&analytics, Name(number));
    }
};

// An empty first text puts the number in front, as in "4_levels_completed".
constexpr NumberedEvent boosterUsed{"booster_used_"}, coinsSpent{"coins_spent_"},
    interstitialWatched{"inter_watched_"}, videoWatched{"rv_watched_"},
    levelsCompleted{"", "_levels_completed"}, levelEnded{"level_ended_"}, purchased{"$", "_purchase"},
    taskEnded{"task_ended_"};

constexpr int specificUsages[] = {2, 5, 6};
// Must stay in ascending order, because SendSpecificCoinsSpent() reads it from the end to find the
// highest amount reached.
constexpr int coinsSpentAmounts[] = {300, 800, 1400, 2000};
constexpr int interstitialImpressions[] = {10, 20, 30, 40, 50, 60};
constexpr int videoImpressions[] = {10, 20, 30, 40, 50, 60, 70, 80, 90, 100};
constexpr int levelsInSession[] = {2, 4, 6, 8, 10, 12, 14, 16};
constexpr int purchasePrices[] = {3, 5, 10};
constexpr int tasksEnded[] = {11, 16, 20, 25, 27, 34, 40, 41, 48, 54};
// Consulted only for levels below 250. A larger number added here would have no effect, since
// IsBuiltInLevel() goes by multiples from there on.
constexpr int earlyLevels[] = {1,  2,  3,   4,   5,   6,   7,   8,   9,   10,  15,  16,  20, 21, 25,
                               30, 35, 36,  40,  45,  50,  52,  55,  60,  65,  68,  70,  75, 80, 85,
                               90, 95, 100, 110, 115, 120, 125, 130, 140, 150, 161, 185, 200};

// Below 250 the table decides, from 250 to 2000 each multiple of 50 counts, then up to 5000 each
// multiple of 100, and nothing beyond. So 1950 and 2100 count, while 2050 and 5100 do not. Zero
// and negative levels are not in the table and give false.
bool IsBuiltInLevel(int level) {
    if (level < 250) return Contains(earlyLevels, level);
    return level <= 2000 ? level % 50 == 0 : level <= 5000 && level % 100 == 0;
}

}  // namespace

void AdsRewardedEvent::SendAdsRewarded(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "ads_rewarded");
}

void BoosterUsedEvent::SendBoosterUsed(IAnalyticsEventLogger& analytics,
                                       const std::optional<std::string>& boosterType, int boostersUsed) {
    GetEventBuilder(&analytics, "booster_used")
        .AddParameter("sku", boosterType)
        .AddParameter("amount", boostersUsed)
        .Send();
}
// Sends for the listed amounts only. The amount goes out as text here, whereas SendBoosterUsed()
// passes it as a number.
void BoosterUsedEvent::SendSpecificBoosterAmountUsed(IAnalyticsEventLogger& analytics, int boostersUsed) {
    if (!Contains(specificUsages, boostersUsed)) return;
    GetEventBuilder(&analytics, boosterUsed.Name(boostersUsed))
        .AddParameter("amount", std::to_string(boostersUsed))
        .Send();
}
Names BoosterUsedEvent::GetAdditionalEventNames() {
    return boosterUsed.NamesOf(specificUsages);
}

void CoinsSpentEvent::SendCoinsSpent(IAnalyticsEventLogger& analytics, std::int64_t coinsSpent) {
    GetEventBuilder(&analytics, "coins_spent").AddParameter("amount", coinsSpent).Send();
}
// Sends one event for the highest threshold reached, with the true amount as its parameter. An
// amount of 1500 fails 2000, meets 1400 and sends "coins_spent_1400" with "1500". Below 300
// nothing is sent.
void CoinsSpentEvent::SendSpecificCoinsSpent(IAnalyticsEventLogger& analytics, std::int64_t amount) {
    for (const int threshold : std::views::reverse(coinsSpentAmounts)) {
        if (amount < threshold) continue;
        GetEventBuilder(&analytics, coinsSpent.Name(threshold))
            .AddParameter("amount", std::to_string(amount))
            .Send();
        // Without this return, 1500 would go on to send the events for 800 and 300 as well.
        return;
    }
}
Names CoinsSpentEvent::GetAdditionalEventNames() {
    return coinsSpent.NamesOf(coinsSpentAmounts);
}

void FirstLevelPassedEvent::SendFirstLevelPassed(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "first_level_passed");
}

// Without a price the event still goes out, only without the price parameter.
void FirstPurchaseEvent::SendFirstPurchase(IAnalyticsEventLogger& analytics,
                                           const std::optional<engine::Decimal>& usdPrice) {
    AnalyticsEventBuilder event = GetEventBuilder(&analytics, "first_purchase");
    // Spelled so in all reports.
    if (usdPrice) event.AddParameter("first_purchace_price", usdPrice->text());
    event.Send();
}

void InterstitialsWatchedEvent::SendInterstitialWatchedEvents(IAnalyticsEventLogger& analytics,
                                                              int impressions) {
    interstitialWatched.SendIfIn(interstitialImpressions, analytics, impressions);
}
Names InterstitialsWatchedEvent::GetEventNames() {
    return interstitialWatched.NamesOf(interstitialImpressions);
}

void RewardedVideoWatchedEvent::SendRewardedVideoWatchedEvents(IAnalyticsEventLogger& analytics,
                                                               int impressions) {
    videoWatched.SendIfIn(videoImpressions, analytics, impressions);
}
Names RewardedVideoWatchedEvent::GetEventNames() {
    return videoWatched.NamesOf(videoImpressions);
}

// Expects the running count of the session, not a step. KSEventManager keeps that count and calls
// this for each level that ends.
void LevelCompletedEvent::SendLevelInSessionCompleted(IAnalyticsEventLogger& analytics, int completed) {
    levelsCompleted.SendIfIn(levelsInSession, analytics, completed);
}
Names LevelCompletedEvent::GetEventNames() {
    return levelsCompleted.NamesOf(levelsInSession);
}

// Disabled allows no level, Override only the configured list, and Extend both the list and the
// built-in levels. In another mode the built-in levels alone count. With the list "12,300", level
// 12 passes in Extend and Override, while the built-in level 10 passes in Extend but not in
// Override.
bool LevelEndedEvent::IsLevelEnabled(int level, const IConfiguration& configuration) {
    using enum LevelEndedLevelsMode;
    const auto mode = engine::parseEnum<LevelEndedLevelsMode>(
        configuration.GetString("analytics_level_ended_levels_mode"), engine::anyCase);
    if (mode == Disabled) return false;
    if (mode != Extend && mode != Override) return IsBuiltInLevel(level);
    if (mode == Extend && IsBuiltInLevel(level)) return true;
    const std::string levels = configuration.GetString("analytics_level_ended_levels");
    // Zero and negative levels are refused here whatever the list holds. The list is read and
    // split on each call, so a changed configuration counts from the next level on.
    return level > 0 && std::ranges::any_of(engine::split(levels, ','), [level](std::string_view piece) {
               return engine::parseInt(piece) == level;
           });
}
void LevelEndedEvent::SendSpecificLevelEndedEvent(IAnalyticsEventLogger& analytics, int level,
                                                  const IConfiguration& configuration) {
    if (IsLevelEnabled(level, configuration)) LogEvent(&analytics, levelEnded.Name(level));
}

void LevelUpEvent::SendLevelUp(IAnalyticsEventLogger& analytics, int level) {
    GetEventBuilder(&analytics, "level_up").AddParameter("level", level).Send();
}

void SessionStartedEvent::SendSessionStarted(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "session_started");
}

void SpecificAmountPurchasedEvent::SendSpecificAmountPurchasedEvent(IAnalyticsEventLogger& analytics,
                                                                    const engine::Decimal& usdPrice) {
    // Rounded before the comparison, so that a price such as 4.99 can meet the whole number 5. The
    // table holds small whole numbers, which a double represents exactly, so comparing with == is
    // sound.
    const double dollars = usdPrice.rounded().toDouble();
    for (const int price : purchasePrices) {
        if (price == dollars) LogEvent(&analytics, purchased.Name(price));
    }
}
Names SpecificAmountPurchasedEvent::GetEventNames() {
    return purchased.NamesOf(purchasePrices);
}

void TaskEvents::SendTaskEnded(IAnalyticsEventLogger& analytics, const EndedTask& task) {
    GetEventBuilder(&analytics, "task_ended")
        .AddParameter("task_info", task.Name)
        .AddParameter("task_ordinal", task.Ordinal)
        .AddParameter("location", task.Location)
        .AddParameter("shovels_cost", task.ShovelsCost)
        .AddParameter("is_rv", task.IsRewardedVideo)
        .AddParameter("task_type", task.CompletionType)
        .AddParameter("seasonal_name", task.SeasonalRoomId)
        .Send();
}
// "task_up" goes out for each task, then at most one more event. A count of 1 or less adds
// "first_task_passed", 16 adds "task_ended_16", and 12 is not in the table and adds nothing.
void TaskEvents::SendTaskNumberCompleted(IAnalyticsEventLogger& analytics, int tasksCompleted) {
    GetEventBuilder(&analytics, "task_up").AddParameter("task", std::to_string(tasksCompleted)).Send();
    if (tasksCompleted <= 1) {
        LogEvent(&analytics, "first_task_passed");
    } else {
        taskEnded.SendIfIn(tasksEnded, analytics, tasksCompleted);
    }
}
Names TaskEvents::GetAdditionalEventNames() {
    Names names = taskEnded.NamesOf(tasksEnded);
    // These two have no number in their names, so NamesOf() cannot supply them.
    names.insert(names.begin(), {"task_up", "first_task_passed"});
    return names;
}

void TimePlayedEvent::SendThreeDaysInARowPlayed(IAnalyticsEventLogger& analytics) {
    // Receivers know the event by this exact text. A changed letter would start a separate event.
    LogEvent(&analytics, "three_days_in_raw_played");
}
void TimePlayedEvent::SendThreeDaysInAWeekPlayed(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "three_days_in_week_played");
}
void TimePlayedEvent::SendContinuousPlay3D(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "continuous_play_3d");
}
void TimePlayedEvent::SendContinuousPlay5D(IAnalyticsEventLogger& analytics) {
    LogEvent(&analytics, "continuous_play_5d");
}

// Returns the builder unsent, so that the caller can add parameters of its own. Nothing is logged
// until the caller calls Send(), as TellOfNewSession() does.
AnalyticsEventBuilder SessionEvent::GetSessionEvent(IAnalyticsEventLogger& analytics, int consecutiveDays,
                                                    const std::string& sessionId) {
    return GetEventBuilder(&analytics, "session")
        .AddParameter("consecutive_days", consecutiveDays)
        .AddParameter("session_id", sessionId);
}

// Also returned unsent, and without parameters. The caller has to fill and send it.
AnalyticsEventBuilder RevuChallengeEndedEvent::GetRevuEvent(IAnalyticsEventLogger& analytics) {
    return GetEventBuilder(&analytics, "revu_challange_ended");
}

}  // namespace Kestrova::Analytics::Events

/*
 * Keeps the scheduled local notifications in step with the state of the game. Messages and change
 * events lead either to one reminder being cancelled or set again, or to PlanAnew, which drops
 * them all and builds them from the current state. Each kind of reminder has its own fixed id,
 * through which a later event finds and replaces the earlier one. The delays count from the moment
 * of scheduling, so a change in what they rest on calls for a new plan.
 */
#include "app/game_reminders.h"

#include <utility>

#include "app/game_session.h"
#include "core/api/application_messages.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "features/api/config_accessors.h"
#include "host/api/messages.h"
#include "rewards/timed/daily_bonus_settings.h"
#include "rewards/timed/hourly_bonus_feature.h"
#include "ui/api/localization.h"
#include "wordguess/puzzle/wordle_feature.h"

namespace Kestrova::Tillwick {

using engine::TimeSpan;

namespace {

// Scheduling and cancelling must use the same id, or an outdated reminder would stay.
constexpr const char *hourly = "hourly", *daily = "daily", *wordle = "wordle", *wordTip = "wordpuzzle";
// Nobody shall come a moment too early.
const TimeSpan reserve = TimeSpan::fromSeconds(3);

}  // namespace

// The handlers capture this, so their subscriptions are kept as a member instead of being dropped
// after registration.
GameReminders::GameReminders(IServiceProvider& services, GameSession& session)
    : _services(services),
      _session(session),
      _notifications(services.Get<Notifications::NotificationsFeature>()) {
    auto& messenger = services.Get<Messaging::IMessenger>();
    const auto listen = [this](engine::Subscription subscription) {
        _subscriptions.push_back(std::move(subscription));
    };
    listen(messenger.Register<HourlyBonusReadyMessage>(
        [this](const auto&) { _notifications.CancelNotification(hourly); }));
    listen(messenger.Register<HourlyBonusCountdownStartedMessage>(
        [this](const auto& message) { RemindOfHourlyBonus(message.Campaign); }));
    // Ready and countdown lead to the same method, since it asks the campaign itself whether the
    // bonus can be taken now.
    listen(messenger.Register<DailyBonusReadyMessage>(
        [this](const auto& message) { RemindOfDailyBonus(message.Campaign); }));
    listen(messenger.Register<DailyBonusCountdownStartedMessage>(
        [this](const auto& message) { RemindOfDailyBonus(message.Campaign); }));
    listen(messenger.Register<DailyBonusCollectedMessage>(
        [this](const auto&) { _notifications.CancelNotification(daily); }));
    listen(messenger.Register<LanguageChangedMessage>([this](const auto&) { PlanAnew(); }));
    // Nobody who has just been here is missed.
    listen(messenger.Register<Messaging::OnApplicationPauseMessage>([this](const auto& message) {
        if (!message.Pause) PlanAnew();
    }));
    listen(session.WordGameWordChanged.subscribe([this](const std::string& word) { GiveWordTip(word); }));
    // The word feature is optional. RemindOfWordle fetches it without a check, so it is called
    // only where Find has succeeded.
    if (auto* words = services.Find<WordleFeature>())
        listen(words->Changed.subscribe([this] { RemindOfWordle(); }));
    // PlanAnew cancels and schedules through the same object, so this relies on Changed not being
    // raised by those calls; otherwise it would call itself again.
    listen(_notifications.Changed.subscribe([this] { PlanAnew(); }));
    // What the features have told before somebody listened.
    PlanAnew();
}

void GameReminders::RemindOfHourlyBonus(HourlyBonusCampaign& campaign) {
    const TimeSpan countdown = campaign.CountdownTimer();
    // Cancelled before the countdown is looked at, so that one which has run out leaves no old
    // reminder behind. A countdown of 3600 s gives a timer of 3603 s.
    _notifications.CancelNotification(hourly);
    if (countdown <= TimeSpan::zero()) return;
    _notifications.ScheduleNotification(
        {.Id = hourly,
         .Group = "qvx_hourly_bonus",
         .Timer = countdown + reserve,
         .Title = Localized("notification.hourly_bonus.title", "Cha-Ching! 🤑🤑🤑"),
         .Text = Localized("notification.hourly_bonus.text", "Another hour, another bonus!")});
}

void GameReminders::RemindOfDailyBonus(DailyBonusCampaign& campaign) {
    const auto segments = _services.Get<Segments::ISegmentQueryable>().Query();
    if (!DailyBonusExtensions::IsLocalNotificationsEnabled(campaign, *segments))
        return _notifications.CancelNotification(daily);
    // Not collectable yet: the reminder is set for the end of the countdown.
    if (!campaign.CanCollectReward()) return ScheduleDaily(campaign, campaign.CountdownTimer());
    // It can be taken now: the reminder comes before it is too late.
    const TimeSpan left = campaign.NextCollectTime() + TimeSpan::fromDays(1) - engine::utcNow();
    // The longer lead must stand first, as the first that fits wins. With 5 hours left the
    // reminder comes in 2 hours, with 2 hours left in 90 minutes, each plus the reserve. With
    // exactly 3 hours left the second lead applies, giving 2.5 hours; at 30 minutes or less it is
    // too late for either.
    for (const TimeSpan lead : {TimeSpan::fromHours(3), TimeSpan::fromMinutes(30)}) {
        if (left > lead) return ScheduleDaily(campaign, left - lead);
    }
    _notifications.CancelNotification(daily);
}

void GameReminders::ScheduleDaily(DailyBonusCampaign& campaign, TimeSpan delay) {
    _notifications.CancelNotification(daily);
    if (delay <= TimeSpan::zero()) return;
    // The day shown counts from one and starts over after a full round: index 0 gives day 1, and
    // so does an index equal to Days.
    _notifications.ScheduleNotification(
        {.Id = daily,
         .Group = "qvx_daily",
         .Timer = delay + reserve,
         .Title = engine::formatShown(Localized("notification.reward_calendar.title", "🗓️ Day {0}"),
                                      {campaign.DayIndex() % DailyBonusCampaign::Days + 1}),
         .Text = Localized("notification.reward_calendar.text", "Get your Daily Bonus streak going!")});
}

void GameReminders::RemindOfWordle() {
    const auto item = _services.Get<WordleFeature>().TryGetCurrentItem();
    _notifications.CancelNotification(wordle);
    // A start time at the minimum means that the player hasn't begun this word. Once he has, or
    // when there is no current item, the cancelling above is all that happens.
    const bool isPlayed = item && item->PlayStartTime() > engine::DateTime::min();
    if (!item || isPlayed) return;
    _notifications.ScheduleNotification(
        {.Id = wordle,
         .Group = "qvx_wordle",
         .Timer = item->TimeBeforeStart(),
         .Title = Localized("notification.wordle.title", "Wordle"),
         .Text = Localized("notification.wordle.text", "Your Wordle is ready!")});
}

void GameReminders::GiveWordTip(const std::string& word) {
    // An empty word means there is nothing to hint at, so the tip planned for an earlier word
    // goes.
    if (word.empty()) return _notifications.CancelNotification(wordTip);
    _notifications.ScheduleNotification(
        {.Id = wordTip,
         .Group = "qvx_general",
         .Timer = GetWordNotificationDelay(_services.Get<IConfiguration>()),
         .Title = Localized("notification.wordpuzzle.title", "Word Tip!"),
         .Text = engine::formatShown(
             Localized("notification.wordpuzzle.text", "The Compass says \"{0}\" is an answer!"), {word})});
}

void GameReminders::PlanAnew() {
    // Must come first, since it would also wipe out whatever the steps below have scheduled. A
    // feature or campaign that is absent is skipped and so ends up without a reminder.
    _notifications.CancelAllNotifications();
    _notifications.ScheduleDailyNotifications();
    if (auto* feature = _services.Find<HourlyBonusFeature>(); feature && feature->ActiveCampaign())
        RemindOfHourlyBonus(*feature->ActiveCampaign());
    if (auto* feature = _services.Find<DailyBonusFeature>(); feature && feature->ActiveCampaign())
        RemindOfDailyBonus(*feature->ActiveCampaign());
    if (_services.Find<WordleFeature>()) RemindOfWordle();
    GiveWordTip(_session.WordGameWord());
}

}  // namespace Kestrova::Tillwick

/*
 * Passes events and user properties on to a back end, an optional cloud provider and an
 * attribution provider, and turns game messages into milestone events. The constructor subscribes
 * to the messages and to player changes, and disposal ends those subscriptions. Player data is
 * compared with what was last reported, so only changes go out. The number of completed tasks and
 * the last milestone sent are kept in the player's variables, not in this object. After disposal,
 * events and properties are dropped.
 */
#include "analytics/api/event_manager.h"

#include <algorithm>

#include "analytics/api/analytics_info.h"
#include "analytics/api/milestone_events.h"
#include "analytics/clogger/clogger_analytics.h"
#include "core/api/messenger.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "player/api/player_messages.h"

namespace Kestrova::Tillwick {

using namespace Analytics;

namespace {

// The first text is compared with the farm named in the message, the second is the event sent.
// FarmEventNames() lists the second column for the attribution whitelist.
constexpr std::pair<std::string_view, const char*> farmEvents[] = {
    {"TheFarm", "complete_location_farm"},
    {"AmusementPark", "complete_location_fair"},
    {"Villa", "complete_location_villa"},
    {"Mall", "complete_location_mall"},
};
// Must stay in ascending order. SendLevelAndTaskEnded() stores the last number sent and skips all
// up to it, so with 4 ahead of 2, sending 4 would suppress 2.
constexpr int levelAndTaskMilestones[] = {2, 4, 6, 8, 10};

std::string MilestoneName(int number) {
    return "level_and_task_ended_" + std::to_string(number);
}

}  // namespace

KSEventManager::KSEventManager(Player2& player, const IAnalyticsInfo& analyticsInfo,
                               const IConfiguration& configuration, Messaging::IMessenger& messenger,
                               Providers providers)
    : _player(player),
      _analyticsInfo(analyticsInfo),
      _configuration(configuration),
      _providers(std::move(providers)) {
    // Checked before anything is subscribed, because LogEvent(), SetUserProperty() and OnDispose()
    // use the back end without a test. The cloud provider may be null.
    if (!_providers.BackEnd) throw engine::Error::argumentNull("BackEnd");
    Listen(messenger);
    _subscriptions.push_back(_player.Changed.subscribe([this] { UpdatePlayerData(); }));
}

KSEventManager::~KSEventManager() {
    // Called here and not left to a base class, whose destructor would run when this class's
    // members are already gone.
    Dispose();
}

void KSEventManager::OnDispose() {
    // The handlers hold a bare pointer to this object. They go first, so that no message can reach
    // the back end once it is disposed. The other two providers are not disposed here.
    _subscriptions.clear();
    _providers.BackEnd->Dispose();
}

void KSEventManager::Listen(Messaging::IMessenger& messenger) {
    _subscriptions.push_back(
        messenger.Register<PlayerLevelUpMessage>([this](const PlayerLevelUpMessage& message) {
            // The event for a single level goes to the attribution provider alone. The combined
            // milestone below goes through LogEvent() and so to all providers.
            Events::LevelEndedEvent::SendSpecificLevelEndedEvent(_providers.Attribution, message.Level,
                                                                 _configuration);
            SendLevelAndTaskEnded(message.Level, _player.Vars().GetInt("tasks_completed"));
        }));
    _subscriptions.push_back(
        messenger.Register<VistasTaskCompletedMessage>([this](const VistasTaskCompletedMessage&) {
            // The message carries no total, so the count is kept here. It is stored before the
            // milestones are checked: with 3 stored, this task saves 4 and may set off milestone
            // 4.
            const int tasks = _player.Vars().GetInt("tasks_completed") + 1;
            _player.Vars().SetInt("tasks_completed", tasks);
            SendLevelAndTaskEnded(_player.Level(), tasks);
        }));
    _subscriptions.push_back(
        messenger.Register<VistasFarmCompletedMessage>([this](const VistasFarmCompletedMessage& message) {
            for (const auto& [farm, event] : farmEvents) {
                // A farm without a row in the table sends nothing.
                if (farm == message.Farm) Analytics::LogEvent(this, event);
            }
        }));
    _subscriptions.push_back(messenger.Register<RewardedVideoCompletedMessage>(
        [this](const RewardedVideoCompletedMessage& message) {
            Events::RewardedVideoWatchedEvent::SendRewardedVideoWatchedEvents(*this, message.Impressions);
        }));
    _subscriptions.push_back(
        messenger.Register<InterstitialCompletedMessage>([this](const InterstitialCompletedMessage& message) {
            Events::InterstitialsWatchedEvent::SendInterstitialWatchedEvents(*this, message.Impressions);
        }));
}

void KSEventManager::LogEvent(const AnalyticsEvent& event) {
    if (IsDisposed()) return;
    engine::guarded("Analytics", [&] {
        _providers.BackEnd->LogEvent(event);
        if (_providers.Cloud) _providers.Cloud->LogEvent(event);
        _providers.Attribution.LogEvent(event);
        // The count rises before it is passed on, so the second such event sends
        // "2_levels_completed". That goes straight to the attribution provider and does not come
        // back through this method. The count lives in this object and starts again with it.
        if (event.Name == "level_ended_a") {
            Events::LevelCompletedEvent::SendLevelInSessionCompleted(_providers.Attribution,
                                                                     ++_levelCompletedInSessionCount);
        }
    });
}

void KSEventManager::SetUserProperty(const std::string& name, const UserPropertyValue& value) {
    if (IsDisposed()) return;
    if (_providers.Cloud) _providers.Cloud->SetUserProperty(name, value);
    _providers.BackEnd->SetUserProperty(name, value);
    _providers.Attribution.SetUserProperty(name, value);
    // A property without a value is still passed to the providers, but the crash key is not
    // touched and keeps what it had.
    if (value) {
        platform::Services::current().cloud->setCrashKey(name,
                                                         AnalyticsEventParameter(name, *value).ToString());
    }
}

void KSEventManager::SetUserId(const std::string& userId) {
    if (HasChanged("uid", userId)) SetUserProperty("uid", userId);
}

// Tells whether a value has to be sent, and records it in the same step, so a caller that gets
// true must send it. For "level", the values 5, 5 and 6 give true, false and true. A text that was
// reported before and is now empty counts as a change.
bool KSEventManager::HasChanged(const std::string& name, const Value& value) {
    const auto known = _reported.find(name);
    // What has never had a text stays unsaid.
    if (known == _reported.end() && value == Value(std::string())) return false;
    if (known != _reported.end() && known->second == value) return false;
    _reported.insert_or_assign(name, value);
    return true;
}

void KSEventManager::Report(const std::string& name, const Value& value) {
    if (HasChanged(name, value)) SetUserProperty(name, value);
}

// Runs on each player change, after a sign-in and at the start of a session. Calling it too often
// does no harm, as unchanged values are filtered out by HasChanged().
void KSEventManager::UpdatePlayerData() {
    if (IsDisposed()) return;
    // The others have no use for these.
    const auto reportToBackEnd = [this](const std::string& name, const Value& value) {
        // Shares the record of reported values with Report(). A name must therefore use one of the
        // two ways only, or the value sent by one would be held back by the other.
        if (HasChanged(name, value)) _providers.BackEnd->SetUserProperty(name, value);
    };
    SetUserId(_player.UserId());
    Report("ouid", _player.OriginalUserId());
    Report("dgroup", _player.DiffGroup());
    Report("farm_name", _analyticsInfo.CurrentFarm());
    reportToBackEnd("location", _analyticsInfo.CurrentTaskCategory());
    Report("task", _analyticsInfo.LastTask());
    reportToBackEnd("isPass", _analyticsInfo.IsPass());
    reportToBackEnd("storySkip", _analyticsInfo.StorySkip());
    Report("level", static_cast<std::int64_t>(_player.Level()));
}

void KSEventManager::OnSignInCompleted(const SignIn& result) {
    // An empty user id is what marks a failed sign-in. No player data is touched then.
    if (result.UserId.empty()) {
        GetEventBuilder(this, "signin_failed")
            .AddParameter("trigger", result.Error)
            .AddParameter("provider", result.ProviderName)
            .Send();
        return;
    }
    // The order matters: the update reports the id the player record holds, and the id from the
    // sign-in follows. The last "uid" the providers see before "signin_success" is thus the new
    // one.
    UpdatePlayerData();
    SetUserId(result.UserId);
    GetEventBuilder(this, "signin_success")
        .AddParameter("fire_id", result.UserId)
        .AddParameter("provider", result.ProviderName)
        .Send();
}

// A milestone needs as many levels as tasks, hence the smaller of the two counts. With 7 levels, 5
// tasks and nothing sent, 2 and 4 go out and 6 waits for a sixth task. Several may go out in one
// call when one count has run ahead of the other.
void KSEventManager::SendLevelAndTaskEnded(int levels, int tasks) {
    int sent = _player.Vars().GetInt("level_and_task_ended_sent");
    for (const int number : levelAndTaskMilestones) {
        if (number <= sent || number > std::min(levels, tasks)) continue;
        Analytics::LogEvent(this, MilestoneName(number));
        // Stored after each milestone and not once at the end, so the mark matches what has been
        // logged so far.
        _player.Vars().SetInt("level_and_task_ended_sent", sent = number);
    }
}

std::vector<std::string> KSEventManager::FarmEventNames() {
    std::vector<std::string> names;
    for (const auto& [farm, event] : farmEvents) names.emplace_back(event);
    return names;
}

// Builds the names with the function that sending uses, so the whitelist and the events cannot
// drift apart.
std::vector<std::string> KSEventManager::LevelAndTaskEndedEventNames() {
    std::vector<std::string> names;
    for (const int number : levelAndTaskMilestones) names.push_back(MilestoneName(number));
    return names;
}

}  // namespace Kestrova::Tillwick

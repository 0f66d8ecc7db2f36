/*
 * Plans the game's reminders on the device and asks for the permission to show them.
 * InitializeAsync takes the daily list from the configuration, FetchAsync restores the player's
 * switch, and SetUpDevice readies the device once; until then the scheduling and cancelling calls
 * do nothing. Daily reminders go from ScheduleDailyNotifications through ScheduleComeBack to
 * ScheduleNotification, which weighs each one against _queue, the sorted times already planned.
 * Triggers reach OnImpression and lead to RequestPermissionAuthorizationAsync, directly or by way
 * of a popup. Once that request has ended, the daily reminders are planned.
 */
#include "contact/reminders/notifications_feature.h"

#include <algorithm>

#include "contact/reminders/notification_popups.h"
#include "core/api/analytics_event.h"
#include "core/api/application_messages.h"
#include "engine/base/format.h"
#include "engine/base/guid.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"
#include "features/api/message_trigger.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "host/api/player_deeds.h"
#include "host/api/service_alias.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "ui/api/localization.h"

namespace Kestrova::Notifications {

using engine::DateTime;
using engine::TimeSpan;
using Tillwick::DailyNotificationDto;

ENGINE_DESCRIBE(NotificationsState) {
    FIELD(e);
    FIELD(t);
    FIELD(c);
}

namespace {

// Kept in the preferences, so the request is made once per installation and not once per run.
constexpr const char* requestedKey = "notification_auth_requested";

platform::INotifications& Device() {
    return *platform::Services::current().notifications;
}

// Turns a textual id into the number that the device knows. ScheduleNotification and
// CancelNotification both go through here, so the same text leads to the same reminder.
std::int32_t DeviceId(const std::string& id) {
    return static_cast<std::int32_t>(engine::stableHash(id));
}

}  // namespace

std::unique_ptr<Features::FeatureTrigger> NotificationsTriggerFactory::CreateTrigger(
    const Features::FeatureTriggerDto& config) {
    // The trigger answers to the login message, which doesn't tell which session it is.
    // OnImpression counts the sessions.
    if (engine::equalsIgnoreCase(config.id, "second_session"))
        return std::make_unique<Features::MessageTrigger<Tillwick::LoginMessage>>(config);
    return _inner.CreateTrigger(config);
}

NotificationsFeature::NotificationsFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "Notifications"}, -1),
      _triggers(context.TriggerFactory),
      _authorizationRequestWasSent(engine::Preferences::current().getInt(requestedKey) != 0) {
    // The base gets a pointer to a member, so the factory lives exactly as long as the feature.
    SetTriggerFactory(&_triggers);
    // He may have been in the device's settings.
    _resumed = Messenger().Register<Messaging::OnApplicationPauseMessage>([this](const auto& message) {
        if (!message.Pause) TellWhetherAllowed();
    });
}

// The player's part

void NotificationsFeature::SetNotificationsEnabled(bool enabled) {
    // Setting the same value again neither cancels reminders nor marks the state as changed.
    if (_notificationsEnabled == enabled) return;
    _notificationsEnabled = enabled;
    // Those that are planned already are unwelcome, too. The others plan theirs anew when they hear of the change.
    if (!enabled) CancelAllNotifications();
    // Comes after the flag is set, so that whoever hears of the change reads the new value.
    SetChangedAndDirty();
}

void NotificationsFeature::SetLastNotificationsSettingsOpenTime(DateTime time) {
    _lastSettingsOpenTime = time;
    SetDirty();
}

bool NotificationsFeature::SettingsToggleEnabled() const {
    // With no segments configured nobody is offered the switch, and the player's segments aren't
    // queried.
    return !_settingsToggleSegments.empty() &&
           SegmentQueryable().Query()->ContainsAny(_settingsToggleSegments);
}

bool NotificationsFeature::SystemNotificationsEnabled() const {
    return Device().isAllowed();
}

// True while the device refuses reminders and the request hasn't been made yet. After a refusal it
// stays false, and the way left is the device's settings.
bool NotificationsFeature::ShouldRequestPermissionAuthorization() const {
    return !SystemNotificationsEnabled() && !_authorizationRequestWasSent;
}

void NotificationsFeature::OpenSystemNotificationSettings() {
    Device().openSettings();
}

engine::Task<void> NotificationsFeature::RequestPermissionAuthorizationAsync() {
    if (!IsInitializedAndEnabled() || _authorizationRequestWasSent) co_return;
    // Set and stored before the wait, so that a second trigger during the request returns at once,
    // and a run that ends in the middle doesn't ask again.
    _authorizationRequestWasSent = true;
    engine::Preferences::current().setInt(requestedKey, 1);
    co_await SetUpDevice();
    // When OnEnable tried this the device may not have been ready, and then everything was
    // dropped. This call makes up for it.
    ScheduleDailyNotifications();
    TellWhetherAllowed();
}

// Speaks up only when reminders are allowed; a refusal is passed over in silence. It runs at each
// return to the game, so the same deed may be told many times.
void NotificationsFeature::TellWhetherAllowed() {
    if (IsInitializedAndEnabled() && SystemNotificationsEnabled())
        Messenger().Send(Tillwick::PlayerDeedMessage(Tillwick::PlayerDeed::NotificationsAllowed));
}

// The life of the feature

engine::Task<void> NotificationsFeature::InitializeAsync(
    std::shared_ptr<const Tillwick::NotificationsConfig> config, engine::CancelToken token) {
    // Both lists are copied out here, because config is moved into the base call below and is null
    // afterwards.
    _settingsToggleSegments = config->te;
    _dailyNotifications = config->dn;
    // A player who hasn't been asked yet isn't asked by the way.
    if (!ShouldRequestPermissionAuthorization()) SetUpDevice().forget();
    return AbstractFeature::InitializeAsync(std::move(config), std::move(token));
}

// Does its work at the first call; later calls get a finished task. It withdraws what earlier runs
// planned, which is why daily reminders have to be planned after it and not before.
engine::Task<void> NotificationsFeature::SetUpDevice() {
    if (std::exchange(_isDeviceReady, true)) return engine::doneTask();
    auto& device = Device();
    // The notification that started the game is reported as the source of the session. Those that
    // arrive later, through the subscription, are not.
    if (const auto opening = device.openedBy()) OnNotificationReceived(*opening, true);
    device.cancelAll();
    _received = device.received.subscribe(
        [this](const platform::Notification& notification) { OnNotificationReceived(notification, false); });
    return device.requestPermission();
}

engine::Task<void> NotificationsFeature::FetchAsync(std::optional<NotificationsState> state,
                                                    engine::CancelToken token) {
    // Without a saved state the switch keeps the value it has, either the default or the one that
    // AddNotifications took over from the player.
    if (state) _notificationsEnabled = state->e;
    // Zero stands for a popup never opened and becomes the default DateTime. GetSerializableState
    // turns that back into zero.
    _lastSettingsOpenTime = state && state->t > 0 ? DateTime::fromUnixSeconds(state->t) : DateTime();
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<NotificationsState> NotificationsFeature::GetSerializableState() {
    NotificationsState state;
    state.e = _notificationsEnabled;
    state.t = _lastSettingsOpenTime == DateTime() ? 0 : _lastSettingsOpenTime.toUnixSeconds();
    // Without an active campaign, c goes out with its default value.
    if (const auto* campaign = ActiveCampaign()) state.c = campaign->GetSerializableState();
    return state;
}

std::optional<Features::FeatureCampaignState> NotificationsFeature::TryDeserializeCampaign(
    const NotificationsState& state) {
    return state.c;
}

std::unique_ptr<NotificationsCampaign> NotificationsFeature::CreateCampaign(
    const Tillwick::NotificationsCampaignDto& config) {
    return std::make_unique<NotificationsCampaign>(*this, config);
}

// Plans nothing yet when the permission is still to be asked for, since the device isn't ready
// then.
void NotificationsFeature::OnEnable() {
    AbstractFeature::OnEnable();
    ScheduleDailyNotifications();
}

void NotificationsFeature::OnDisable() {
    CancelAllNotifications();
    AbstractFeature::OnDisable();
}

void NotificationsFeature::OnNotificationReceived(const platform::Notification& notification,
                                                  bool isSessionSource) {
    Logging::Debug(Logger(), engine::format("[{0}] Notification received: id={1}, channel={2}, title='{3}', "
                                            "text='{4}'",
                                            {Tag(), notification.id, notification.channel, notification.title,
                                             notification.text}));
    // Listeners hear of each notification, whether it started the session or came during it. The
    // analytics event below is for the first kind alone.
    Messenger().Send(NotificationReceivedMessage(notification.data, notification.group, isSessionSource));
    if (!isSessionSource) return;
    GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "session_source")
        .AddParameter("source", notification.group)
        .AddParameter("type", "local_notification")
        .AddParameter("session_id", Context().AppInfo.SessionId())
        .Send();
}

// The player is asked for the device's permission at the moments that the configuration names.
void NotificationsFeature::OnImpression(Features::FeatureTrigger& trigger) {
    AbstractFeature::OnImpression(trigger);
    // Comes before the preference is touched below, so the single try at level_completed isn't
    // used up while there is nothing to ask.
    if (!ShouldRequestPermissionAuthorization()) return;
    const auto is = [&](const char* id) { return engine::equalsIgnoreCase(trigger.Id(), id); };
    if (is("login") || is("second_session")) {
        // These two moments go straight to the device's request, without the game's own popup. The
        // login trigger asks in any session, the other one only in the second; in the third, for
        // example, it does nothing.
        if (is("login") || Player().SessionCount() == 2) RequestPermissionAuthorizationAsync().forget();
        return;
    }
    // Levels are completed again and again, so a stored mark lets this trigger ask once per
    // installation.
    if (is("level_completed")) {
        auto& preferences = engine::Preferences::current();
        if (preferences.has("level_x_triggered")) return;
        preferences.setInt("level_x_triggered", 1);
    }
    // The other triggers show the game's popup first. Its action calls
    // RequestPermissionAuthorizationAsync if the player agrees.
    Context().ServiceProvider.Get<Tillwick::PlacementCollection>().Invoke(
        std::make_shared<Tillwick::NotificationsAuthorizationAction>(nullptr, nullptr));
}

// Planning

void NotificationsFeature::ScheduleNotification(NotificationData notification, bool required) {
    // Drops the reminder silently; the caller isn't told. Whoever calls too early has to schedule
    // again later.
    if (!_isDeviceReady || !IsInitializedAndEnabled() || !_notificationsEnabled) return;
    if (notification.Timer <= TimeSpan::fromSeconds(1)) return;
    const DateTime due = Now() + notification.Timer;
    // A required reminder skips the cooldown and the cap, but its time still enters the queue and
    // counts against later ones.
    if (!required && !MayBeShownAt(due, notification.Timer)) return;
    // Inserting at the lower bound keeps the queue sorted, which the binary searches here and in
    // MayBeShownAt depend on.
    _queue.insert(std::ranges::lower_bound(_queue, due), due);

    const auto orUsual = [](std::string& value, const char* usual) {
        return value.empty() ? usual : std::move(value);
    };
    platform::Notification record;
    // A reminder without an id gets a random one, so CancelNotification can't reach it afterwards;
    // CancelAllNotifications can.
    record.id = DeviceId(notification.Id.empty() ? engine::Guid::random().text(engine::Guid::Form::Hyphens)
                                                 : notification.Id);
    record.channel = orUsual(notification.Channel, "general");
    record.group = std::move(notification.Group);
    record.title = std::move(notification.Title);
    record.text = std::move(notification.Text);
    record.data = std::move(notification.Data);
    record.smallIcon = orUsual(notification.AndroidSmallIconId, "default_small");
    record.bigIcon = orUsual(notification.AndroidBigIconId, "default_big");
    record.time = due;
    Device().post(record);
}

// Tells whether an optional reminder keeps the campaign's distance and daily number. Without a
// campaign, or with nothing planned, there is no limit.
bool NotificationsFeature::MayBeShownAt(DateTime due, TimeSpan delay) {
    const auto* campaign = ActiveCampaign();
    if (!campaign || _queue.empty()) return true;
    if (campaign->NotificationCooldown > TimeSpan::zero()) {
        // Only the one before it counts, or the next one when there is none.
        const auto place = std::ranges::lower_bound(_queue, due);
        // An equal time is refused at once. With a cooldown of 60 minutes and 10:00 in the queue,
        // 10:30 is refused for being 30 minutes after it, and 9:30, with nothing earlier planned,
        // for being 30 minutes before it.
        if (place != _queue.end() && *place == due) return false;
        const DateTime neighbour = place == _queue.begin() ? *place : *std::prev(place);
        const TimeSpan distance = due > neighbour ? due - neighbour : neighbour - due;
        if (distance < campaign->NotificationCooldown) return false;
    }
    if (campaign->NotificationCap <= 0) return true;
    // Days are counted from now and not from midnight. A delay of 50 hours has 2 whole days, so
    // the times from 48 up to, but not including, 72 hours ahead are counted. With a cap of 2, a
    // third one there is refused.
    const DateTime start = Now() + TimeSpan::fromDays(delay.days());
    const auto thatDay = std::ranges::count_if(
        _queue, [&](DateTime other) { return other >= start && other < start + TimeSpan::fromDays(1); });
    return thatDay < campaign->NotificationCap;
}

void NotificationsFeature::CancelNotification(const std::string& id) {
    if (_isDeviceReady && !id.empty()) Device().cancel(DeviceId(id));
}

// The queue is emptied with the device, or times of withdrawn reminders would still block new
// ones.
void NotificationsFeature::CancelAllNotifications() {
    if (!_isDeviceReady) return;
    _queue.clear();
    Device().cancelAll();
}

// Walks through the configured days from today on, plans one reminder for each and fills gaps
// longer than spacing. Gaps are measured from the entry before, so the list is expected in
// ascending order of id.
void NotificationsFeature::ScheduleDailyNotifications() {
    if (_dailyNotifications.empty()) return;
    const auto* campaign = ActiveCampaign();
    const TimeSpan first = campaign && campaign->FirstNotificationDelay > TimeSpan::zero()
                               ? campaign->FirstNotificationDelay
                               : TimeSpan::fromHours(2);
    const TimeSpan spacing = campaign && campaign->DefaultNotificationDelay > TimeSpan::zero()
                                 ? campaign->DefaultNotificationDelay
                                 : TimeSpan::fromDays(3);
    // Whole days since the installation; 50 hours after it this is 2, and entries with ids 0 and 1
    // are skipped as past.
    const int today = (Now() - Player().InstallTime()).days();
    constexpr int enough = 15;
    TimeSpan previous;
    int count = 0;
    for (const DailyNotificationDto& day : _dailyNotifications) {
        if (count >= enough) break;
        if (day.id < today) continue;
        // Today's entry comes after the first delay, whatever its hour says. For a later one, id 5
        // with d 10 on day 2 gives 3 days and 10 hours from now.
        const TimeSpan offset =
            day.id == today ? first : TimeSpan::fromDays(day.id - today) + TimeSpan::fromHours(day.d);
        // Long gaps are filled.
        int filler = 1;
        // With a spacing of 72 hours, a previous reminder at 34 hours and the next at 178, the
        // distance is 144. One filler goes to 106 hours; the second step, 144, is no longer below
        // the distance, so the entry itself is next.
        for (TimeSpan gap = spacing; offset - previous > spacing && gap < offset - previous;
             gap = gap + spacing) {
            ScheduleComeBack(previous + gap, {}, {}, day.id, filler++);
            ++count;
        }
        ScheduleComeBack(offset, Localized(day.ttk, day.tt), Localized(day.tk, day.t), day.id, 0);
        // Counts attempts, fillers included, even if ScheduleNotification turns one down.
        ++count;
        previous = offset;
    }
    constexpr int afterAll = 1000;
    // When all the configured days have passed, a single reminder still calls the player back
    // after one spacing.
    if (count == 0) ScheduleComeBack(spacing, {}, {}, afterAll, 0);
}

void NotificationsFeature::ScheduleComeBack(TimeSpan delay, std::string title, std::string text, int id,
                                            int index) {
    // Fillers come with empty texts and get the general ones here, as does an entry whose own text
    // is empty.
    if (text.empty()) text = Localized("notification.reminder.text", "Lets do some word puzzles!");
    if (title.empty()) title = Localized("notification.reminder.title", "Tillwick Quest!");
    // The name follows from the day and the filler's index, as in Come_Back_7 and its first filler
    // Come_Back_7_1, so planning the same day again leads to the same device id.
    std::string name = "Come_Back_" + std::to_string(id);
    if (index > 0) name += "_" + std::to_string(index);
    ScheduleNotification({.Id = std::move(name),
                          .Group = "qvx_general",
                          .Timer = delay,
                          .Title = std::move(title),
                          .Text = std::move(text)});
}

}  // namespace Kestrova::Notifications

namespace Kestrova::Tillwick {

using Notifications::NotificationsFeature;

void AddNotifications(IServiceCollection& services) {
    Features::AddFeature<NotificationsFeature>(services, [](IServiceProvider& provider) {
        auto feature = std::make_unique<NotificationsFeature>(provider.Get<Features::FeatureContext>());
        auto& preferences = engine::Preferences::current();
        // Takes the switch over from the player's older record once per installation. The device
        // isn't ready at this point, so switching off here cancels nothing.
        if (!preferences.has("notifications_core_migrated")) {
            preferences.setInt("notifications_core_migrated", 1);
            feature->SetNotificationsEnabled(provider.Get<Player2>().NotificationsEnabled());
        }
        return feature;
    });
    // Lets others find the feature by its interface, as the popups do.
    AddAlias<Notifications::INotificationsFeature, NotificationsFeature>(services);
}

}  // namespace Kestrova::Tillwick

/*
 * Declares the feature that plans reminders, the state it saves, the campaign that limits it and
 * the trigger factory it hands to its base. The configuration supplies the daily entries and the
 * segments that see the switch, while the campaign supplies cooldown, cap and delays. The player's
 * switch, the readiness of the device and the earlier permission request are separate flags, and
 * each can hold a reminder or a request back. The settings popup and the permission action work
 * with the feature through INotificationsFeature.
 */
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "contact/api/notifications.h"
#include "engine/base/event.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_records.h"
#include "host/api/service_collection.h"

namespace platform {
struct Notification;
}

namespace Kestrova::Notifications {

struct NotificationsState {
    ENGINE_RECORD(NotificationsState)
    bool e = true;       // the player's switch
    std::int64_t t = 0;  // when he last saw it, in Unix seconds
    Features::FeatureCampaignState c;
};

// How many reminders there may be.
class NotificationsCampaign final
    : public Features::FeatureCampaign<Tillwick::NotificationsCampaignDto, Features::FeatureCampaignState> {
public:
    // The cooldown is configured in minutes and both delays in seconds: cdm 90 gives an hour and a
    // half, dd0 7200 gives two hours.
    NotificationsCampaign(Features::IFeatureCampaignContext& feature,
                          const Tillwick::NotificationsCampaignDto& config)
        : FeatureCampaign(feature, config),
          NotificationCooldown(engine::TimeSpan::fromMinutes(config.cdm)),
          NotificationCap(config.cap),
          FirstNotificationDelay(engine::TimeSpan::fromSeconds(config.dd0)),
          DefaultNotificationDelay(engine::TimeSpan::fromSeconds(config.ddd)) {}

    // Zero or less turns the cooldown off, and likewise the cap below.
    const engine::TimeSpan NotificationCooldown;
    const int NotificationCap;  // in 24 hours
    // Where one of these isn't above zero, ScheduleDailyNotifications uses its own value, 2 hours
    // for the first and 3 days for the other.
    const engine::TimeSpan FirstNotificationDelay, DefaultNotificationDelay;

protected:
    // The campaign has nothing of its own to restore, so each saved state is accepted.
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return true; }
};

// Knows the player's second run, beside what its inner factory knows.
class NotificationsTriggerFactory final : public Features::IFeatureTriggerFactory {
public:
    explicit NotificationsTriggerFactory(Features::IFeatureTriggerFactory& inner) : _inner(inner) {}
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;

private:
    // Not owned; the inner factory must outlive this one.
    Features::IFeatureTriggerFactory& _inner;
};

// The game's way to the reminders of the device. Each run withdraws those of the run before and plans anew.
class NotificationsFeature final
    : public Features::AbstractFeature<Tillwick::NotificationsConfig, NotificationsState,
                                       NotificationsCampaign>,
      public INotificationsFeature {
public:
    explicit NotificationsFeature(Features::FeatureContext& context);

    bool IsInitializedAndEnabled() const override { return AbstractFeature::IsInitializedAndEnabled(); }
    // An optional reminder may be dropped for the cooldown or the cap. A required one may not, yet
    // it too needs a ready device, an enabled feature and the player's switch.
    void ScheduleNotification(NotificationData notification, bool required = false) override;
    void CancelNotification(const std::string& id) override;
    void CancelAllNotifications() override;
    void ScheduleDailyNotifications() override;
    // A player who isn't offered the switch counts as having it on, since he couldn't turn it back
    // on himself.
    bool NotificationsEnabled() const override { return _notificationsEnabled || !SettingsToggleEnabled(); }
    void SetNotificationsEnabled(bool enabled) override;
    bool SettingsToggleEnabled() const override;
    engine::DateTime LastNotificationsSettingsOpenTime() const override { return _lastSettingsOpenTime; }
    void SetLastNotificationsSettingsOpenTime(engine::DateTime time) override;
    bool SystemNotificationsEnabled() const override;
    bool ShouldRequestPermissionAuthorization() const override;
    engine::Task<void> RequestPermissionAuthorizationAsync() override;
    void OpenSystemNotificationSettings() override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const Tillwick::NotificationsConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<NotificationsState> state,
                                  engine::CancelToken token) override;
    std::optional<NotificationsState> GetSerializableState() override;
    std::optional<Features::FeatureCampaignState> TryDeserializeCampaign(
        const NotificationsState& state) override;
    std::unique_ptr<NotificationsCampaign> CreateCampaign(
        const Tillwick::NotificationsCampaignDto& config) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnImpression(Features::FeatureTrigger& trigger) override;

private:
    // Has to run before anything can be posted or cancelled. Repeated calls are harmless, because
    // the first one sets _isDeviceReady.
    engine::Task<void> SetUpDevice();
    void TellWhetherAllowed();
    void OnNotificationReceived(const platform::Notification& notification, bool isSessionSource);
    // An index of 0 marks the day's own reminder, higher ones the fillers before it. Empty texts
    // are replaced by the general ones.
    void ScheduleComeBack(engine::TimeSpan delay, std::string title, std::string text, int id, int index);
    // Reads _queue and changes nothing; the caller inserts the time afterwards.
    bool MayBeShownAt(engine::DateTime due, engine::TimeSpan delay);

    NotificationsTriggerFactory _triggers;
    std::vector<engine::DateTime> _queue;  // when reminders are due, in order
    std::vector<Tillwick::DailyNotificationDto> _dailyNotifications;
    std::vector<std::int32_t> _settingsToggleSegments;
    // The last flag has no default here, because the constructor reads it from the preferences.
    bool _notificationsEnabled = true, _isDeviceReady = false, _authorizationRequestWasSent;
    engine::DateTime _lastSettingsOpenTime;
    // Their callbacks hold a bare this. Being declared last, they are destroyed before the other
    // members that the callbacks use.
    engine::Subscription _received, _resumed;
};

}  // namespace Kestrova::Notifications

namespace Kestrova::Tillwick {

void AddNotifications(IServiceCollection& services);

}  // namespace Kestrova::Tillwick

#pragma once

#include <string>
#include <utility>

#include "core/api/message.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"

namespace Kestrova::Notifications {

// A reminder that the device shows when its time has come, also while the game isn't running.
struct NotificationData {
    std::string Id = {};  // a later one with the same id takes its place; a new id when empty
    std::string Group = {};
    engine::TimeSpan Timer = {};  // from now on
    std::string Title = {}, Text = {};
    std::string Data = {};  // comes back with the notification
    std::string Channel = {}, AndroidSmallIconId = {}, AndroidBigIconId = {};  // the usual ones when empty
};

struct NotificationReceivedMessage final : Messaging::Message {
    NotificationReceivedMessage(std::string data, std::string group, bool isSessionSource)
        : Data(std::move(data)), Group(std::move(group)), IsSessionSource(isSessionSource) {}

    const std::string Data, Group;
    const bool IsSessionSource;  // it has opened the game
};

class INotificationsFeature {
public:
    virtual ~INotificationsFeature() = default;
    virtual bool IsInitializedAndEnabled() const = 0;

    // Ordinary reminders keep a distance from each other, and there are only so many a day: those that don't fit are
    // dropped. `required` ones always come.
    virtual void ScheduleNotification(NotificationData notification, bool required = false) = 0;
    virtual void CancelNotification(const std::string& id) = 0;
    virtual void CancelAllNotifications() = 0;
    // For a player who stays away for days.
    virtual void ScheduleDailyNotifications() = 0;

    // The player's own switch, and who sees it in the settings.
    virtual bool NotificationsEnabled() const = 0;
    virtual void SetNotificationsEnabled(bool enabled) = 0;
    virtual bool SettingsToggleEnabled() const = 0;
    virtual engine::DateTime LastNotificationsSettingsOpenTime() const = 0;
    virtual void SetLastNotificationsSettingsOpenTime(engine::DateTime time) = 0;

    // The device's permission. The player can be asked for it once; afterwards only its settings change it.
    virtual bool SystemNotificationsEnabled() const = 0;
    virtual bool ShouldRequestPermissionAuthorization() const = 0;
    virtual engine::Task<void> RequestPermissionAuthorizationAsync() = 0;
    virtual void OpenSystemNotificationSettings() = 0;
};

}  // namespace Kestrova::Notifications

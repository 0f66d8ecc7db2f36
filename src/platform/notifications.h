#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/event.h"
#include "engine/base/task.h"

namespace platform {

struct Notification {
    std::int32_t id = 0;
    std::string channel, group, title, text;
    std::string data;  // comes back with the notification
    std::string smallIcon, bigIcon;
    engine::DateTime time;  // when it is to be shown, UTC
};

// What the device shows at a planned time, also while the game isn't running.
class INotifications {
public:
    virtual ~INotifications() = default;
    virtual bool isAllowed() const = 0;
    // Asks the player, once; afterwards only the system's settings change his answer.
    virtual engine::Task<void> requestPermission() = 0;
    virtual void openSettings() = 0;
    // Takes the place of an earlier one with the same id. None are shown while the game is being played.
    virtual void post(const Notification& notification) = 0;
    virtual void cancel(std::int32_t id) = 0;
    virtual void cancelAll() = 0;
    // The one by which the player has come to this run of the game.
    virtual std::optional<Notification> openedBy() const = 0;
    engine::Event<const Notification&> received;
};

// Notifications of a desktop. They are remembered while the game is played; with `deliver`, which the program sets, they
// are handed over to the desktop's timers when its window is put away or the session ends, and taken back when the player
// returns. What a game that nobody sees plans meanwhile counts from then on.
class DesktopNotifications final : public INotifications {
public:
    explicit DesktopNotifications(std::string file) : file_(std::move(file)) {}
    ~DesktopNotifications() override;
    void deliver();
    // Of the running session; none where other notifications stand in their place.
    static DesktopNotifications* current();

    bool isAllowed() const override { return isAllowed_; }
    engine::Task<void> requestPermission() override;
    void openSettings() override {}
    void post(const Notification& notification) override { planned_[notification.id] = notification; }
    void cancel(std::int32_t id) override { planned_.erase(id); }
    void cancelAll() override { planned_.clear(); }
    std::optional<Notification> openedBy() const override { return {}; }

    // For tests of what the game plans.
    const std::map<std::int32_t, Notification>& planned() const { return planned_; }
    void setAllowed(bool allowed) { isAllowed_ = allowed; }

private:
    void handOver() const;
    void takeBack() const;

    std::string file_;  // the timers that are out
    std::map<std::int32_t, Notification> planned_;
    bool isAllowed_ = true, delivers_ = false;
    engine::Subscription pause_;
};

}  // namespace platform

#include "rewards/timed/reward_calendar.h"

#include <algorithm>

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

int DaysBetween(DateTime from, DateTime to) {
    return (to.date() - from.date()).days();
}

bool RewardCalendar::CanCollect(DateTime now) const {
    return Window.IsOpen(now) && now < Window.Next.addDays(1);
}

const SkuBundle& RewardCalendar::GetReward(int day) const {
    if (_rewards.empty()) return SkuBundle::Empty();
    return _rewards[static_cast<std::size_t>(std::clamp(day, 0, static_cast<int>(_rewards.size()) - 1))];
}

bool RewardCalendar::Begin(DateTime now) {
    if (Window.Last != DateTime::min()) return false;
    Window.Last = now.date().addDays(-1);
    Window.Next = now.date();
    return true;
}

void RewardCalendar::Take(DateTime now) {
    Window = {now, now.date().addDays(1), false};
}

bool RewardCalendar::Restore(DateTime now, int day, int gap, DateTime last,
                             std::span<const std::int32_t> completed) {
    if (last >= now) return false;
    CompletedDays.insert(completed.begin(), completed.end());
    DayIndex = std::max(0, day);
    const DateTime next = last.date().addDays(std::max(1, gap));
    Window = {last, next, next < now};
    return true;
}

void RewardCalendar::Clear() {
    DayIndex = 0;
    CompletedDays.clear();
    Window = {};
}

void RewardCalendar::Open(DateTime now, int day) {
    DayIndex = day;
    Window = {now.date().addDays(-1), now.date(), true};
}

void RewardCalendar::SetCountdown(DateTime now, TimeSpan countdown) {
    const DateTime next = now + countdown;
    Window = {next.addDays(-1), next, countdown < TimeSpan::zero()};
}

}  // namespace Kestrova::Tillwick

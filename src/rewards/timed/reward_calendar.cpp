/*
 * Moves a reward calendar from day to day by the clock. `Begin` opens the first day, `GoOn` passes
 * over missed days or ends the calendar, and a payment calls `Close` and then `Advance`. The
 * position in use, `_dayIndex` and `Window`, is kept apart from the saved one, which changes only
 * in `Keep` and `Restore`. So days that `GoOn` has passed over aren't saved as such, but worked
 * out again from the clock at the next load.
 */
#include "rewards/timed/reward_calendar.h"

#include <algorithm>

#include "engine/base/past_time.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

// Counts midnights, not spans of 24 hours: from 23:59 to 00:01 it is 1. Negative when `to` is on
// an earlier day.
int DaysBetween(DateTime from, DateTime to) {
    return (to.date() - from.date()).days();
}

bool RewardCalendar::IsDaySkipped() const {
    return _dayIndex > 0 && !_completedDays.empty() &&
           !_completedDays.contains(_dayIndex - 1 + _rules.FirstNumber);
}

bool RewardCalendar::CanCollect(DateTime now) const {
    return _dayIndex < _rules.Days && Window.IsOpen(now) && now < Window.Next.addDays(1);
}

const SkuBundle& RewardCalendar::GetReward(int day) const {
    // Has to come first: without rewards the upper bound of the clamp would be -1, below the lower
    // one, which `std::clamp` doesn't allow.
    if (_rewards.empty()) return SkuBundle::Empty();
    return _rewards[static_cast<std::size_t>(std::clamp(day, 0, static_cast<int>(_rewards.size()) - 1))];
}

bool RewardCalendar::Begin(DateTime now) {
    if (Window.Last != DateTime::min()) return false;
    Window.Last = now.date().addDays(-1);
    Window.Next = now.date();
    Keep();
    return true;
}

void RewardCalendar::Keep() {
    _savedDay = _dayIndex;
    _savedTime = Window.Last;
}

bool RewardCalendar::GoOn(DateTime now) {
    // The clock was ahead: whatever he has taken then, the next day is tomorrow's.
    if (Window.Next > now.date().addDays(1)) Close(now);
    if (!Window.IsOpen(now)) return true;
    const int missed = (now - Window.Next).days();
    if (missed == 0) return _dayIndex < _rules.Days;
    // Who has only looked in since then hasn't taken a day either.
    int inRow = missed;
    // With `_dayIndex` 3, one day missed now, and the day at index 2 not taken but the one at
    // index 1 taken, `inRow` is 2. A calendar that lets one day be missed is then over.
    for (int day = _dayIndex - 1; day >= 0 && !_completedDays.contains(day + _rules.FirstNumber); --day)
        ++inRow;
    // Nor has anybody a row to go on with who hasn't taken its first day.
    if (inRow > _rules.MayMiss || _dayIndex + missed >= _rules.Days ||
        (IsLimited() && _completedDays.empty()))
        return false;
    _dayIndex += missed;
    // As if the day before had been taken.
    Window = {now.date().addDays(-1), now.date(), false};
    return true;
}

void RewardCalendar::Close(DateTime now) {
    Window = {now, now.date().addDays(1), false};
}

void RewardCalendar::Advance() {
    // Stores the number of the day before moving on: index 0 with `FirstNumber` 1 stores 1. `Keep`
    // then saves the time that `Close` has set, so `Close` comes first.
    _completedDays.insert(_dayIndex++ + _rules.FirstNumber);
    Keep();
}

void RewardCalendar::Clear() {
    _dayIndex = 0;
    _completedDays.clear();
    Window = {};
    Keep();
}

void RewardCalendar::Save(std::int32_t& day, std::int64_t& lastTaken,
                          std::vector<std::int32_t>& completed) const {
    day = _savedDay;
    lastTaken = _savedTime == DateTime::min() ? 0 : _savedTime.toUnixSeconds();
    completed.assign(_completedDays.begin(), _completedDays.end());
}

bool RewardCalendar::Restore(DateTime now, int day, std::int64_t lastTaken,
                             std::span<const std::int32_t> completed) {
    Clear();
    if (lastTaken <= 0) return false;
    const DateTime last = engine::PastTime(DateTime::fromUnixSeconds(lastTaken));
    _dayIndex = std::clamp(day, 0, _rules.Days);
    _completedDays.insert(completed.begin(), completed.end());
    // Saves from before there were campaigns don't name the days.
    for (int taken = 0; IsLimited() && completed.empty() && taken < _dayIndex; ++taken)
        _completedDays.insert(taken + _rules.FirstNumber);
    Window = {last, last.date().addDays(1), false};
    // Kept before `GoOn`, which may move the index: another save then writes what was loaded.
    _savedDay = _dayIndex;
    _savedTime = DateTime::fromUnixSeconds(lastTaken);
    if (!GoOn(now)) {
        Clear();
        return false;
    }
    Window.IsReady = Window.IsOpen(now);
    return true;
}

void RewardCalendar::Open(DateTime now, int day) {
    Clear();
    while (_dayIndex < day) Advance();
    Window = {now.date().addDays(-1), now.date(), true};
    Keep();
}

void RewardCalendar::SetCountdown(DateTime now, TimeSpan countdown) {
    const DateTime next = now + countdown;
    Window = {next.addDays(-1), next, countdown < TimeSpan::zero()};
    Keep();
}

}  // namespace Kestrova::Tillwick

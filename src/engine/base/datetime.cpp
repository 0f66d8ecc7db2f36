/*
 * Does the arithmetic of spans and moments on 64-bit counts of ticks. Results that don't fit stop
 * at the ends of the range, and the DateTime constructor then narrows them to the years 1 to 9999.
 * For the calendar, ticks are turned into days since 1970 and handed to std::chrono, and the
 * constructor from a year, month and day goes the opposite way.
 */
#include "engine/base/datetime.h"

#include <chrono>
#include <cmath>

#include "engine/base/error.h"

namespace engine {
namespace {

// A sum can overflow only when both numbers have the same sign, so the sign of `a` tells which end
// was passed.
std::int64_t saturatingAdd(std::int64_t a, std::int64_t b) {
    std::int64_t sum;
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return a > 0 ? INT64_MAX : INT64_MIN;
}

TimeSpan fromUnits(double count, std::int64_t ticksPerUnit) {
    const double ticks = count * static_cast<double>(ticksPerUnit);
    // NaN has to go first: it fails both comparisons below and would reach the cast, which is
    // undefined for values that don't fit.
    if (std::isnan(ticks)) return TimeSpan::zero();
    // 2^63 is one more than the largest count, so it is already too much, while -2^63 still fits.
    // The cast then cuts towards zero: 1.5 ticks become 1.
    if (ticks >= 0x1p63) return TimeSpan::max();
    if (ticks < -0x1p63) return TimeSpan::min();
    return TimeSpan(static_cast<std::int64_t>(ticks));
}

std::chrono::year_month_day dateOf(std::int64_t ticks) {
    // Division cuts towards zero, so a moment before 1970 that isn't at midnight needs one day
    // less. One tick before the epoch gives day -1, which is 31 December 1969.
    const std::int64_t days = (ticks - DateTime::unixEpochTicks) / TimeSpan::ticksPerDay -
                              ((ticks - DateTime::unixEpochTicks) % TimeSpan::ticksPerDay < 0 ? 1 : 0);
    return std::chrono::sys_days(std::chrono::days(days));
}

}  // namespace

TimeSpan TimeSpan::fromMilliseconds(double count) {
    return fromUnits(count, ticksPerMillisecond);
}
TimeSpan TimeSpan::fromSeconds(double count) {
    return fromUnits(count, ticksPerSecond);
}
TimeSpan TimeSpan::fromMinutes(double count) {
    return fromUnits(count, ticksPerMinute);
}
TimeSpan TimeSpan::fromHours(double count) {
    return fromUnits(count, ticksPerHour);
}
TimeSpan TimeSpan::fromDays(double count) {
    return fromUnits(count, ticksPerDay);
}

TimeSpan TimeSpan::operator+(TimeSpan other) const {
    return TimeSpan(saturatingAdd(ticks_, other.ticks_));
}
TimeSpan TimeSpan::operator-() const {
    return TimeSpan(ticks_ == INT64_MIN ? INT64_MAX : -ticks_);
}

TimeSpan TimeSpan::operator-(TimeSpan other) const {
    std::int64_t difference;
    if (!__builtin_sub_overflow(ticks_, other.ticks_, &difference)) return TimeSpan(difference);
    // The difference overflows only with opposite signs. 0 belongs to the upper end, because 0
    // minus the smallest span is too large.
    return ticks_ >= 0 ? max() : min();
}

TimeSpan TimeSpan::operator*(double factor) const {
    // The span itself serves as the unit. The product is a double, so above 2^53 ticks, about 28
    // years, the last ticks may be rounded.
    return fromUnits(factor, ticks_);
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond) {
    const std::chrono::year_month_day date{std::chrono::year(year),
                                           std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    // Parts that make no date throw, such as 30 February, whereas a count of ticks outside the
    // range is clamped.
    if (year < 1 || year > 9999 || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 ||
        second < 0 || second > 59 || millisecond < 0 || millisecond > 999) {
        throw Error(ErrorKind::ArgumentOutOfRange,
                    "Year, Month, and Day parameters describe an un-representable DateTime.");
    }
    // Negative before 1970. For 1 January of year 1 it cancels out unixEpochTicks exactly, and the
    // ticks are 0.
    const std::int64_t days = std::chrono::sys_days(date).time_since_epoch().count();
    ticks_ = unixEpochTicks + days * TimeSpan::ticksPerDay + hour * TimeSpan::ticksPerHour +
             minute * TimeSpan::ticksPerMinute + second * TimeSpan::ticksPerSecond +
             millisecond * TimeSpan::ticksPerMillisecond;
}

DateTime DateTime::fromUnixSeconds(std::int64_t seconds) {
    constexpr std::int64_t first = -unixEpochTicks / TimeSpan::ticksPerSecond;
    // The last whole second of year 9999. Both ends are tested before the multiplication, which
    // could overflow otherwise.
    constexpr std::int64_t last = 253'402'300'799;
    if (seconds <= first) return min();
    if (seconds > last) return max();
    return DateTime(unixEpochTicks + seconds * TimeSpan::ticksPerSecond);
}

DateTime DateTime::fromUnixMilliseconds(std::int64_t milliseconds) {
    constexpr std::int64_t first = -unixEpochTicks / TimeSpan::ticksPerMillisecond;
    constexpr std::int64_t last = 253'402'300'799'999;
    if (milliseconds <= first) return min();
    if (milliseconds > last) return max();
    return DateTime(unixEpochTicks + milliseconds * TimeSpan::ticksPerMillisecond);
}

std::int64_t DateTime::toUnixSeconds() const {
    // Each count is divided before the subtraction. As ticks are not negative, this rounds down
    // before 1970 too: half a second before the epoch gives -1, not 0.
    return ticks_ / TimeSpan::ticksPerSecond - unixEpochTicks / TimeSpan::ticksPerSecond;
}

std::int64_t DateTime::toUnixMilliseconds() const {
    return ticks_ / TimeSpan::ticksPerMillisecond - unixEpochTicks / TimeSpan::ticksPerMillisecond;
}

int DateTime::year() const {
    return static_cast<int>(dateOf(ticks_).year());
}
int DateTime::month() const {
    return static_cast<int>(static_cast<unsigned>(dateOf(ticks_).month()));
}
int DateTime::day() const {
    return static_cast<int>(static_cast<unsigned>(dateOf(ticks_).day()));
}

DateTime DateTime::addMonths(int months) const {
    // Counts months from January of year 1. For 31 January 2024 plus one month it is 24'277, which
    // gives the year 2024, month 2, and a day cut from 31 to 29.
    const std::int64_t monthIndex = (year() - 1) * 12LL + month() - 1 + months;
    if (monthIndex < 0) return min();
    if (monthIndex >= 9999LL * 12) return max();
    const int newYear = static_cast<int>(monthIndex / 12) + 1;
    const int newMonth = static_cast<int>(monthIndex % 12) + 1;
    const int newDay = std::min(day(), daysInMonth(newYear, newMonth));
    return DateTime(newYear, newMonth, newDay) + timeOfDay();
}

DateTime DateTime::operator+(TimeSpan span) const {
    return DateTime(saturatingAdd(ticks_, span.ticks()));
}
DateTime DateTime::operator-(TimeSpan span) const {
    // Negation turns the smallest span into the largest instead of overflowing, so this works for
    // every span.
    return *this + -span;
}

// The month must be from 1 to 12. The year matters for February: 29 in 2024, 28 in 2023.
int DateTime::daysInMonth(int year, int month) {
    const auto last = std::chrono::year_month_day_last(
        std::chrono::year(year),
        std::chrono::month_day_last(std::chrono::month(static_cast<unsigned>(month))));
    return static_cast<int>(static_cast<unsigned>(last.day()));
}

}  // namespace engine

/*
 * Defines a length of time and a moment, each a value type around one signed 64-bit count of
 * ticks. A moment minus a moment gives a span, and a moment plus or minus a span gives a moment,
 * clamped by its constructor. Parts of the clock are worked out here by division and remainder,
 * while year, month and day need the calendar code in the source file. Comparisons go by the ticks
 * alone.
 */
#pragma once

#include <compare>
#include <cstdint>

namespace engine {

// A length of time in ticks of 100 ns. Sums and products stop at the ends of the range instead of wrapping.
class TimeSpan {
public:
    // 10'000 times 100 ns is one millisecond, and each larger unit builds on the one before. The
    // 64-bit type also makes a product with an int count come out in 64 bits.
    static constexpr std::int64_t ticksPerMillisecond = 10'000;
    static constexpr std::int64_t ticksPerSecond = 1000 * ticksPerMillisecond;
    static constexpr std::int64_t ticksPerMinute = 60 * ticksPerSecond;
    static constexpr std::int64_t ticksPerHour = 60 * ticksPerMinute;
    static constexpr std::int64_t ticksPerDay = 24 * ticksPerHour;

    constexpr TimeSpan() = default;
    // Explicit, so that a bare number isn't taken for ticks by accident.
    explicit constexpr TimeSpan(std::int64_t ticks) : ticks_(ticks) {}

    // Fractions count: fromMinutes(1.5) is 90 seconds. What is smaller than a tick is cut off, and
    // NaN gives zero.
    static TimeSpan fromMilliseconds(double count);
    static TimeSpan fromSeconds(double count);
    static TimeSpan fromMinutes(double count);
    static TimeSpan fromHours(double count);
    static TimeSpan fromDays(double count);
    static constexpr TimeSpan zero() { return TimeSpan(0); }
    static constexpr TimeSpan max() { return TimeSpan(INT64_MAX); }
    static constexpr TimeSpan min() { return TimeSpan(INT64_MIN); }

    constexpr std::int64_t ticks() const { return ticks_; }
    // These parts are cut towards zero and keep the sign: a span of -90 minutes has -1 hours and
    // -30 minutes. The largest span has 10'675'199 days, which fits an int.
    constexpr int days() const { return static_cast<int>(ticks_ / ticksPerDay); }
    constexpr int hours() const { return static_cast<int>(ticks_ / ticksPerHour % 24); }
    constexpr int minutes() const { return static_cast<int>(ticks_ / ticksPerMinute % 60); }
    constexpr int seconds() const { return static_cast<int>(ticks_ / ticksPerSecond % 60); }
    constexpr int milliseconds() const { return static_cast<int>(ticks_ / ticksPerMillisecond % 1000); }
    // The whole span in one unit, not a part of it: 90 minutes have totalHours 1.5 but hours 1.
    constexpr double totalMilliseconds() const { return static_cast<double>(ticks_) / ticksPerMillisecond; }
    constexpr double totalSeconds() const { return static_cast<double>(ticks_) / ticksPerSecond; }
    constexpr double totalMinutes() const { return static_cast<double>(ticks_) / ticksPerMinute; }
    constexpr double totalHours() const { return static_cast<double>(ticks_) / ticksPerHour; }
    constexpr double totalDays() const { return static_cast<double>(ticks_) / ticksPerDay; }

    TimeSpan operator+(TimeSpan other) const;
    TimeSpan operator-(TimeSpan other) const;
    TimeSpan operator-() const;
    TimeSpan operator*(double factor) const;
    TimeSpan& operator+=(TimeSpan other) { return *this = *this + other; }
    TimeSpan& operator-=(TimeSpan other) { return *this = *this - other; }
    constexpr auto operator<=>(const TimeSpan&) const = default;

private:
    std::int64_t ticks_ = 0;
};

// A moment: ticks of 100 ns since the start of year 1, in UTC unless a name says "local". Year 1 (`min`) means
// "none" and the end of year 9999 (`max`) "open end" in many records, so both take part in sums, which stop there.
class DateTime {
public:
    // 719'162 days from the start of year 1 to the start of 1970, in ticks.
    static constexpr std::int64_t unixEpochTicks = 621'355'968'000'000'000;

    constexpr DateTime() = default;
    // Every count passes the clamp, so a moment lies between 0 and maxTicks. The divisions and
    // remainders below rely on it: none of them can turn negative.
    explicit constexpr DateTime(std::int64_t ticks) : ticks_(clampTicks(ticks)) {}
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

    static constexpr DateTime min() { return DateTime(0); }
    // The last tick of year 9999. It has to equal maxTicks, or the clamp would change it or let
    // later moments through.
    static constexpr DateTime max() { return DateTime(3'155'378'975'999'999'999); }
    // Seconds outside the range stop at its ends.
    static DateTime fromUnixSeconds(std::int64_t seconds);
    static DateTime fromUnixMilliseconds(std::int64_t milliseconds);

    constexpr std::int64_t ticks() const { return ticks_; }
    std::int64_t toUnixSeconds() const;
    std::int64_t toUnixMilliseconds() const;
    int year() const;
    int month() const;
    int day() const;
    constexpr int hour() const { return static_cast<int>(ticks_ / TimeSpan::ticksPerHour % 24); }
    constexpr int minute() const { return static_cast<int>(ticks_ / TimeSpan::ticksPerMinute % 60); }
    constexpr int second() const { return static_cast<int>(ticks_ / TimeSpan::ticksPerSecond % 60); }
    constexpr int millisecond() const {
        return static_cast<int>(ticks_ / TimeSpan::ticksPerMillisecond % 1000);
    }
    // 0 is Sunday.
    constexpr int dayOfWeek() const { return static_cast<int>((ticks_ / TimeSpan::ticksPerDay + 1) % 7); }
    // Midnight of the same day. Adding timeOfDay() to it gives the moment back.
    constexpr DateTime date() const { return DateTime(ticks_ - ticks_ % TimeSpan::ticksPerDay); }
    constexpr TimeSpan timeOfDay() const { return TimeSpan(ticks_ % TimeSpan::ticksPerDay); }

    // The day is cut to the length of the new month.
    DateTime addMonths(int months) const;
    // Parts of a day count as well: 0.5 adds 12 hours.
    DateTime addDays(double days) const { return *this + TimeSpan::fromDays(days); }
    DateTime operator+(TimeSpan span) const;
    DateTime operator-(TimeSpan span) const;
    // Needs no check for overflow, because both counts lie between 0 and maxTicks.
    constexpr TimeSpan operator-(DateTime other) const { return TimeSpan(ticks_ - other.ticks_); }
    DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    DateTime& operator-=(TimeSpan span) { return *this = *this - span; }
    constexpr auto operator<=>(const DateTime&) const = default;

    static int daysInMonth(int year, int month);

private:
    static constexpr std::int64_t maxTicks = 3'155'378'975'999'999'999;
    // Also catches the ends of the 64-bit range, where a sum in operator+ stops, and turns them
    // into min() or max().
    static constexpr std::int64_t clampTicks(std::int64_t ticks) {
        return ticks < 0 ? 0 : ticks > maxTicks ? maxTicks : ticks;
    }

    // A moment made without arguments equals min().
    std::int64_t ticks_ = 0;
};

}  // namespace engine

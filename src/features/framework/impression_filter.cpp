/*
 * Decides whether an impression may happen now, from a frequency, a number to skip, a number to
 * take, a cooldown and a reset period. MoveNext asks and, when the answer is yes, records the
 * impression; Peek tests the counters as they stand and changes nothing. The skip and take
 * counters run down from their settings and are refilled when a period begins or on Reset.
 */
#include "features/api/impression_filter.h"

#include "engine/base/error.h"
#include "engine/base/past_time.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Filters {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// None has length 0, so a caller that divides by the length must rule it out first, as
// BeginPeriodIfDue does.
std::int64_t LengthOf(ImpressionFilterResetModes mode) {
    switch (mode) {
        case ImpressionFilterResetModes::OncePerSecond:
            return TimeSpan::ticksPerSecond;
        case ImpressionFilterResetModes::OncePerMinute:
            return TimeSpan::ticksPerMinute;
        case ImpressionFilterResetModes::OncePerHour:
            return TimeSpan::ticksPerHour;
        case ImpressionFilterResetModes::OncePerDay:
            return TimeSpan::ticksPerDay;
        case ImpressionFilterResetModes::None:
            break;
    }
    return 0;
}

template <class T>
T NotNegative(T value, const char* name) {
    if (value < T()) throw engine::Error::outOfRange(name);
    return value;
}

}  // namespace

ENGINE_DESCRIBE(ImpressionFilterDto) {
    FIELD(s);
    FIELD(c);
    FIELD(q);
    FIELD(cd);
    FIELD(rp);
    FIELD(rm);
}

ImpressionFilter ImpressionFilterDto::ToFilter() const {
    ImpressionFilter filter;
    // The setters throw on negative values, so a config with one yields no filter at all.
    filter.SetSkipCount(s);
    filter.SetTakeCount(c);
    filter.SetFrequency(q);
    filter.SetCooldown(TimeSpan::fromSeconds(cd));
    // The two setters overwrite each other's fields, so just one is called. A mode wins over rp.
    if (rm != ImpressionFilterResetModes::None) {
        filter.SetResetMode(rm);
    } else {
        filter.SetResetPeriod(TimeSpan::fromSeconds(rp));
    }
    return filter;
}

void ImpressionFilter::SetFrequency(std::int32_t value) {
    _frequency = NotNegative(value, "Frequency");
}
void ImpressionFilter::SetSkipCount(std::int32_t value) {
    _skip = _skipCounter = NotNegative(value, "SkipCount");
}
void ImpressionFilter::SetTakeCount(std::int32_t value) {
    _take = _takeCounter = NotNegative(value, "TakeCount");
}
void ImpressionFilter::SetCooldown(TimeSpan value) {
    _cooldown = NotNegative(value, "Cooldown");
}

void ImpressionFilter::SetResetMode(ImpressionFilterResetModes mode) {
    _resetMode = mode;
    _resetPeriod = TimeSpan(LengthOf(mode));
}

void ImpressionFilter::SetResetPeriod(TimeSpan value) {
    _resetPeriod = NotNegative(value, "ResetPeriod");
    _resetMode = ImpressionFilterResetModes::None;
}

void ImpressionFilter::SetImpressions(std::int32_t value) {
    _impressions = NotNegative(value, "Impressions");
    if (_take < 1) return;
    const std::int32_t taken = value % _take;
    // With a take of 3, a value of 0 leaves 3, 2 leaves 1, 3 leaves 0 and 4 leaves 2. A full
    // multiple counts as used up, not as a fresh start.
    _takeCounter = value == 0 ? _take : taken == 0 ? 0 : _take - taken;
}

bool ImpressionFilter::IsCoolingDown(DateTime now) const {
    // The minimum time stands for no impression yet, so the first one isn't held back.
    return _lastImpressionTime != DateTime::min() && engine::PastTime(_lastImpressionTime) + _cooldown > now;
}

void ImpressionFilter::BeginPeriodIfDue(DateTime now) {
    if (_resetMode != ImpressionFilterResetModes::None) {
        const std::int64_t length = LengthOf(_resetMode);
        // Rounds down to the start of a fixed slot. For a length of 100, ticks 199 and 201 become
        // 100 and 200, so a new period begins although only 2 ticks have passed.
        const auto startOf = [length](DateTime time) {
            return DateTime(time.ticks() - time.ticks() % length);
        };
        if (startOf(now) <= startOf(engine::PastTime(_lastResetTime))) return;
        _lastResetTime = startOf(now);
    } else {
        // Without a mode the period runs from the last reset instead of from fixed slots. A period
        // of zero never resets.
        if (_resetPeriod <= TimeSpan::zero() || engine::PastTime(_lastResetTime) + _resetPeriod >= now)
            return;
        _lastResetTime = now;
    }
    // Just these two start over. The frequency turn, the impression total and the cooldown carry
    // on across periods.
    _skipCounter = _skip;
    _takeCounter = _take;
}

bool ImpressionFilter::MoveNext() {
    if (_frequency == 0) return false;
    const DateTime now = engine::utcNow();
    BeginPeriodIfDue(now);
    // Comes before the counters, so calls made during the cooldown use up neither a skip nor a
    // frequency turn.
    if (IsCoolingDown(now)) return false;
    if (_skipCounter >= 1) {
        --_skipCounter;
        return false;
    }
    // With a frequency of 3, calls 1, 4 and 7 are turns: the counter goes 0, 1, 2, 3 and then back
    // to 1. Wrapping it here keeps it from growing without end.
    const bool isTurn = _frequencyCounter % _frequency == 0;
    _frequencyCounter = _frequencyCounter % _frequency + 1;
    if (!isTurn) return false;
    if (_take != 0) {
        // A take of 0 means no limit. A spent one refuses after the frequency counter has already
        // moved on.
        if (_takeCounter < 1) return false;
        --_takeCounter;
    }
    // Stops at the largest value, since signed overflow is undefined.
    if (_impressions < INT32_MAX) ++_impressions;
    _lastImpressionTime = now;
    return true;
}

bool ImpressionFilter::Peek() const {
    return _frequency != 0 && !IsCoolingDown(engine::utcNow()) && _skipCounter < 1 &&
           _frequencyCounter % _frequency == 0 && (_take == 0 || _takeCounter >= 1);
}

void ImpressionFilter::Reset() {
    // A period without a mode is measured from this moment. Clearing the impression time below
    // also ends a running cooldown.
    _lastResetTime = engine::utcNow();
    _lastImpressionTime = DateTime::min();
    _skipCounter = _skip;
    _takeCounter = _take;
    _frequencyCounter = _impressions = 0;
}

std::string ImpressionFilter::ToString() const {
    if (_frequency == 0) return "ImpressionFilter(Disabled)";
    std::string progress = std::to_string(_impressions);
    if (_take >= 1) progress = "Take = " + std::to_string(TakeProgress()) + "/" + std::to_string(_take);
    if (_skip >= 1) progress += ", Skip = " + std::to_string(SkipProgress()) + "/" + std::to_string(_skip);
    return "ImpressionFilter Progress=" + progress + ", Frequency=" + std::to_string(_frequency);
}

}  // namespace Kestrova::Filters

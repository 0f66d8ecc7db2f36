#pragma once

#include <cstdint>
#include <string>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/type_info.h"

namespace Kestrova::Filters {

// A calendar period in UTC after which a filter starts over.
ENGINE_ENUM(ImpressionFilterResetModes, std::int32_t, None = 0, OncePerSecond, OncePerMinute, OncePerHour,
            OncePerDay)

class ImpressionFilter;

// The settings of a filter as the configuration carries them.
struct ImpressionFilterDto {
    ENGINE_RECORD(ImpressionFilterDto)
    std::int32_t s = 0;   // occurrences to skip at the start of each period
    std::int32_t c = 0;   // impressions per period; 0 for any number
    std::int32_t q = 0;   // every how many-th occurrence is an impression; 0 for none
    std::int32_t cd = 0;  // seconds after an impression without another
    std::int32_t rp = 0;  // seconds of a rolling period; counts only without a mode
    ImpressionFilterResetModes rm = ImpressionFilterResetModes::None;

    ImpressionFilter ToFilter() const;
};

// Lets only some occurrences of an event through: skips the first ones, then every n-th passes, at most so many in a
// period, with a pause after each. Negative settings are errors.
class ImpressionFilter {
public:
    // Counts an occurrence; true when it's an impression.
    bool MoveNext();
    // Whether the next occurrence would be one. Doesn't know yet of a period that has just begun.
    bool Peek() const;
    void Reset();

    std::int32_t Frequency() const { return _frequency; }
    void SetFrequency(std::int32_t value);
    std::int32_t SkipCount() const { return _skip; }
    void SetSkipCount(std::int32_t value);
    std::int32_t TakeCount() const { return _take; }
    void SetTakeCount(std::int32_t value);
    engine::TimeSpan Cooldown() const { return _cooldown; }
    void SetCooldown(engine::TimeSpan value);
    // A calendar period and a rolling one replace each other.
    void SetResetMode(ImpressionFilterResetModes mode);
    void SetResetPeriod(engine::TimeSpan value);

    // Since the last reset; setting it restores a stored count.
    std::int32_t Impressions() const { return _impressions; }
    void SetImpressions(std::int32_t value);
    // DateTime::min() for none.
    engine::DateTime LastImpressionTime() const { return _lastImpressionTime; }
    void SetLastImpressionTime(engine::DateTime time) { _lastImpressionTime = time; }
    std::int32_t SkipProgress() const { return _skip - _skipCounter; }
    std::int32_t TakeProgress() const { return _take - _takeCounter; }
    std::string ToString() const;

private:
    bool IsCoolingDown(engine::DateTime now) const;
    void BeginPeriodIfDue(engine::DateTime now);

    std::int32_t _frequency = 0, _skip = 0, _take = 0;
    engine::TimeSpan _cooldown, _resetPeriod;
    ImpressionFilterResetModes _resetMode = ImpressionFilterResetModes::None;
    std::int32_t _skipCounter = 0, _takeCounter = 0, _frequencyCounter = 0, _impressions = 0;
    engine::DateTime _lastResetTime, _lastImpressionTime;
};

}  // namespace Kestrova::Filters

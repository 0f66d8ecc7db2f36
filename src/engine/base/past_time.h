#pragma once

#include <algorithm>

#include "engine/base/datetime.h"
#include "engine/base/session.h"

namespace engine {

// When something happened, for what waits or lasts from then on. The device's clock may have been ahead at that time and
// have been put right since: what lies in the future counts as now from the first look on, so no wait is ever longer than
// the whole wait.
class PastTime {
public:
    PastTime(DateTime time = DateTime::min()) : time_(time) {}

    operator DateTime() const { return time_ = std::min(time_, utcNow()); }
    DateTime operator+(TimeSpan wait) const { return DateTime(*this) + wait; }
    std::int64_t toUnixSeconds() const { return DateTime(*this).toUnixSeconds(); }
    TimeSpan ago() const { return utcNow() - *this; }

private:
    mutable DateTime time_;
};

}  // namespace engine

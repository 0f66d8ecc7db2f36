#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/session.h"

namespace engine {

// Moments that should have passed, but lie in the future, and when that was first noticed. The session has one; who keeps past
// moments in a save keeps this beside them.
class FutureMoments {
public:
    // Now, when nobody has noticed it before.
    DateTime noticed(DateTime moment);

    // Both in Unix seconds, in turn.
    std::vector<std::int64_t> save() const { return pairs_; }
    void restore(std::vector<std::int64_t> pairs) { pairs_ = std::move(pairs); }

private:
    std::vector<std::int64_t> pairs_;
};

// When something happened, for what waits or lasts from then on. The device's clock may have been ahead at that time, or may
// be behind now. As long as the moment lies in the future, the time at which that was first noticed counts in its place, so no
// wait is ever longer than the whole wait. The moment itself stays as it was, also in a save: once the clock has passed it, it
// counts again.
class PastTime {
public:
    PastTime(DateTime time = DateTime::min()) : time_(time) {}

    operator DateTime() const {
        return time_ <= utcNow() ? time_ : Session::current().get<FutureMoments>().noticed(time_);
    }
    DateTime operator+(TimeSpan wait) const { return DateTime(*this) + wait; }
    TimeSpan ago() const { return utcNow() - *this; }

    // As it was. Save this one.
    DateTime original() const { return time_; }
    std::int64_t toUnixSeconds() const { return time_.toUnixSeconds(); }

private:
    DateTime time_;
};

}  // namespace engine

#pragma once

#include <functional>
#include <utility>

#include "engine/base/session.h"

namespace Kestrova::Ads {

// Calls once after a time, unless it is started anew, stopped or destroyed before.
class AdTimer {
public:
    AdTimer() = default;
    AdTimer(const AdTimer&) = delete;
    ~AdTimer() { Stop(); }

    void Start(engine::TimeSpan after, std::function<void()> call) {
        Stop();
        _id = _timers.add(after, engine::ClockKind::Real, [this, call = std::move(call)] {
            _id = 0;
            call();
        });
    }
    void Stop() {
        if (_id != 0) _timers.remove(std::exchange(_id, 0));
    }

private:
    engine::Timers& _timers = engine::Session::current().timers();
    std::uint64_t _id = 0;
};

}  // namespace Kestrova::Ads

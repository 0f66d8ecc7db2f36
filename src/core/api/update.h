#pragma once

#include <functional>

#include "engine/base/datetime.h"
#include "engine/base/event.h"

namespace Kestrova::PlayerLoop {

class IUpdatable {
public:
    virtual ~IUpdatable() = default;
    virtual void Update() = 0;
};

// Calls its subscribers once a frame, or at most once in an interval; new ones from the next frame on.
class IUpdateProvider {
public:
    virtual ~IUpdateProvider() = default;
    virtual engine::Subscription Subscribe(std::function<void()> update,
                                           engine::TimeSpan interval = engine::TimeSpan::zero()) = 0;
};

}  // namespace Kestrova::PlayerLoop

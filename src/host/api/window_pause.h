#pragma once

#include <functional>

#include "engine/base/session.h"

namespace Kestrova::Tillwick {

// While `IsOn` says so, windows that come by themselves wait for their turn: nothing may cover a story that is told.
// Windows that somebody opens at once come all the same.
struct WindowPause {
    std::function<bool()> IsOn = [] { return false; };

    static WindowPause& Current() { return engine::Session::current().get<WindowPause>(); }
};

}  // namespace Kestrova::Tillwick

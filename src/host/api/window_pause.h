#pragma once

#include <cstdint>
#include <functional>

#include "engine/base/session.h"

namespace Kestrova::Tillwick {

// While it is on, windows that come by themselves wait for their turn: nothing may cover a story that is told, nobody sees
// them beneath an ad, and a level that begins would close them unread. Windows that somebody opens at once come all the
// same.
class WindowPause {
    std::int64_t _lastFrame = -1;

public:
    // `IsFirstLevelNext`: the farm has nothing to do yet and leads on by itself.
    std::function<bool()> IsStoryTold, IsFirstLevelNext, IsLevelBeginning, IsAdOpen;

    // Goes on for a frame: what a story leads to comes first.
    bool IsOn() {
        const std::int64_t frame = engine::Session::current().clock().frame();
        for (const auto* reason : {&IsStoryTold, &IsFirstLevelNext, &IsLevelBeginning, &IsAdOpen})
            if (*reason && (*reason)()) _lastFrame = frame;
        return _lastFrame >= 0 && frame <= _lastFrame + 1;
    }

    static WindowPause& Current() { return engine::Session::current().get<WindowPause>(); }
};

}  // namespace Kestrova::Tillwick

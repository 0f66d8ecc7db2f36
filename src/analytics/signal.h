#pragma once

#include "engine/base/async.h"

namespace Kestrova::Analytics {

// Counts calls that somebody waits for.
class Signal {
public:
    void Release();
    // Ends at once when there are calls already, and without one when the time is over.
    engine::Task<void> WaitAsync(engine::TimeSpan timeout, engine::CancelToken token);
    bool Take() { return _count > 0 && _count--; }
    bool TakeAll() { return std::exchange(_count, 0) > 0; }

private:
    int _count = 0;
    engine::CompletionSource<void> _wake;
};

}  // namespace Kestrova::Analytics

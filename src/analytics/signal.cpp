#include "analytics/signal.h"

namespace Kestrova::Analytics {

void Signal::Release() {
    ++_count;
    _wake.trySetResult();
}

engine::Task<void> Signal::WaitAsync(engine::TimeSpan timeout, engine::CancelToken token) {
    if (_count > 0) co_return;
    _wake = {};
    try {
        co_await engine::withTimeout(engine::withCancellation(_wake.task(), token), timeout);
    } catch (const engine::Error& error) {
        if (error.kind() != engine::ErrorKind::Timeout) throw;
    }
}

}  // namespace Kestrova::Analytics

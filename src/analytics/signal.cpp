#include "analytics/signal.h"

namespace Kestrova::Analytics {

void Signal::Release() {
    ++_count;
    _wake.trySetResult();
}

engine::Task<void> Signal::WaitAsync(engine::TimeSpan timeout, engine::CancelToken token) {
    if (_count > 0) co_return;
    const engine::CompletionSource<void> wake;
    _wake = wake;
    try {
        co_await engine::withTimeout(engine::withCancellation(wake.task(), token), timeout);
    } catch (const engine::Error& error) {
        if (error.kind() != engine::ErrorKind::Timeout) throw;
        // Nobody else would end the inner wait, and it would stay as long as the game is open.
        wake.trySetResult();
    }
}

}  // namespace Kestrova::Analytics

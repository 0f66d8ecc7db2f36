/*
 * Measures time and cancels after a timeout, both by the session's focused clock. The stopwatch
 * adds the finished stretches in _before to the one running since _startedAt.
 */
#include "host/api/engine_timeout.h"

#include "engine/base/session.h"

namespace Kestrova::App {

void EngineStopwatch::Start() {
    if (_disposed) throw engine::Error::disposed("EngineStopwatch");
    // Starting twice keeps the first start time.
    if (std::exchange(_running, true)) return;
    _startedAt = engine::Session::current().clock().focusedTime();
}

void EngineStopwatch::Stop() {
    // Elapsed must be read before _running is cleared, or the current stretch would be lost.
    _before = Elapsed().totalSeconds();
    _running = false;
}

engine::TimeSpan EngineStopwatch::Elapsed() const {
    const double running = _running ? engine::Session::current().clock().focusedTime() - _startedAt : 0;
    return engine::TimeSpan::fromSeconds(_before + running);
}

void EngineStopwatch::Dispose() {
    if (!std::exchange(_disposed, true)) Stop();
}

EngineCancellationTokenSource::EngineCancellationTokenSource(engine::TimeSpan timeout)
    : _timer(engine::Session::current().timers().add(timeout, engine::ClockKind::Focused,
                                                     [source = _cts] { source.cancel(); })) {}

void EngineCancellationTokenSource::Dispose() {
    // The exchange makes a second Dispose do nothing; without a session there is no timer list to
    // reach.
    if (const std::uint64_t timer = std::exchange(_timer, 0); timer && engine::Session::exists()) {
        engine::Session::current().timers().remove(timer);
    }
}

}  // namespace Kestrova::App

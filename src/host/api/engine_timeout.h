#pragma once

#include "core/api/disposable.h"
#include "engine/base/cancel.h"
#include "engine/base/datetime.h"

namespace Kestrova::App {

// A stopwatch that stands still while the application is out of focus.
class EngineStopwatch final : public IDisposable {
public:
    // Begins to count now, or when the focus comes back. An error after `Dispose`.
    void Start();
    void Stop();
    engine::TimeSpan Elapsed() const;
    void Dispose() override;

private:
    double _before = 0, _startedAt = 0;
    bool _running = false, _disposed = false;
};

// For operations that wait for something outside the application, such as a download or a sign-in: the token is
// cancelled once the application has had the focus for that long. Dispose the source when the operation has ended; the
// token then stays as it is.
class EngineCancellationTokenSource final : public IDisposable {
public:
    explicit EngineCancellationTokenSource(engine::TimeSpan timeout);
    explicit EngineCancellationTokenSource(float seconds)
        : EngineCancellationTokenSource(engine::TimeSpan::fromSeconds(seconds)) {}
    EngineCancellationTokenSource(const EngineCancellationTokenSource&) = delete;
    ~EngineCancellationTokenSource() override { Dispose(); }

    engine::CancelToken Token() const { return _cts.token(); }
    void Dispose() override;

private:
    engine::CancelSource _cts;
    std::uint64_t _timer = 0;
};

}  // namespace Kestrova::App

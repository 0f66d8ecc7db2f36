#pragma once

#include "core/api/activity.h"
#include "engine/base/clock.h"
#include "engine/base/object.h"
#include "host/api/application.h"

namespace Kestrova::App {

// Counts this run on the device, and measures the time in front from the root's start to its end.
class EngineApplicationSession final : public engine::Object, public SessionInfo::IApplicationSessionInfo {
public:
    EngineApplicationSession();

    const std::string& SessionId() const override { return _sessionId; }
    int SessionIndex() const override { return _sessionIndex; }
    engine::TimeSpan SessionTimer() const override { return _sessionTimer.elapsed(); }

    void OnStart();
    void OnFocus();
    void OnFocusLost();
    void OnDestroy();

private:
    engine::Stopwatch _sessionTimer;
    int _sessionIndex = 0;
    std::string _sessionId;
    bool _sessionTimerActive = false;
};

// The phases of start-up as activities of the source "Kestrova.App". Each is none while nobody listens.
namespace Tracing {

std::shared_ptr<Diagnostics::ActivitySource> ActivitySource();
// Began with the application, `secondsToAwake` before now; the time until the root existed is an activity of its own.
std::shared_ptr<Diagnostics::Activity> Initialize(double secondsToAwake);
std::shared_ptr<Diagnostics::Activity> RootCreated(double secondsToAwake);

}  // namespace Tracing

// One phase: traced from its start to its end, with how it ended.
class TracedPhase {
public:
    explicit TracedPhase(std::string name);
    explicit TracedPhase(std::shared_ptr<Diagnostics::Activity> activity) : _activity(std::move(activity)) {}
    TracedPhase(TracedPhase&&) = default;
    ~TracedPhase();

    void Succeed();
    void Fail(const engine::Error& error);

private:
    std::shared_ptr<Diagnostics::Activity> _activity;
};

}  // namespace Kestrova::App

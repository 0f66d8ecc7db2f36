/*
 * Identifies this run of the application, times how long it is in front, and opens the activities
 * that trace its start. The constructor draws the session's id and takes its index from the
 * preferences; focus changes then move the stopwatch, but only between OnStart and OnDestroy. An
 * activity may be null, so TracedPhase tests its pointer before every use.
 */
#include "app/start/session_info.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "engine/prefs/preferences.h"

namespace Kestrova::App {

using Diagnostics::Activity;
using Diagnostics::ActivityStatus;
using engine::TimeSpan;

EngineApplicationSession::EngineApplicationSession() {
    for (int digit = 0; digit < 18; ++digit) {
        _sessionId += static_cast<char>('0' + engine::Random::common().range(0, 10));
    }
    static constexpr std::string_view key = "_ks_session_index";
    engine::Preferences& preferences = engine::Preferences::current();
    // The index is the count before this run: with 4 stored, this run has index 4 and leaves 5 for
    // the next.
    _sessionIndex = preferences.getInt(key);
    engine::guarded("Session index", [&] { preferences.setInt(key, _sessionIndex + 1); });
}

void EngineApplicationSession::OnStart() {
    _sessionTimerActive = true;
    _sessionTimer.start();
}

void EngineApplicationSession::OnFocus() {
    if (_sessionTimerActive) _sessionTimer.start();
}

void EngineApplicationSession::OnFocusLost() {
    if (_sessionTimerActive) _sessionTimer.stop();
}

void EngineApplicationSession::OnDestroy() {
    _sessionTimerActive = false;
    _sessionTimer.stop();
}

std::shared_ptr<Diagnostics::ActivitySource> Tracing::ActivitySource() {
    return std::make_shared<Diagnostics::ActivitySource>("Kestrova.App");
}

namespace {

// Counts back from now: at 12:00:10 with a realtime of 10 s, the result is 12:00:00.
engine::DateTime ApplicationStart() {
    const engine::Clock& clock = engine::Session::current().clock();
    return clock.utcNow() - TimeSpan::fromSeconds(clock.realtime());
}

}  // namespace

std::shared_ptr<Activity> Tracing::Initialize(double secondsToAwake) {
    const engine::DateTime start = ApplicationStart();
    const auto activity = ActivitySource()->StartActivity("Initialize", start);
    // Covers the time before the root existed, so it is opened and closed here with computed
    // times, while the outer activity is returned still open.
    if (const auto system = ActivitySource()->StartActivity("SystemStartup", start)) {
        system->SetEndTime(start + TimeSpan::fromSeconds(secondsToAwake));
        system->SetStatus(ActivityStatus::Ok);
        system->Dispose();
    }
    return activity;
}

std::shared_ptr<Activity> Tracing::RootCreated(double secondsToAwake) {
    return ActivitySource()->StartActivity("Created",
                                           ApplicationStart() + TimeSpan::fromSeconds(secondsToAwake));
}

TracedPhase::TracedPhase(std::string name)
    : _activity(Tracing::ActivitySource()->StartActivity(std::move(name))) {}

// A moved-from phase holds a null pointer, so the activity is ended by the last owner alone.
TracedPhase::~TracedPhase() {
    if (_activity) _activity->Dispose();
}

void TracedPhase::Succeed() {
    if (_activity) _activity->SetStatus(ActivityStatus::Ok);
}

void TracedPhase::Fail(const engine::Error& error) {
    if (_activity) _activity->SetStatus(ActivityStatus::Error, error.message());
}

}  // namespace Kestrova::App

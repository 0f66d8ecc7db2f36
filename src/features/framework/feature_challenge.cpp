/*
 * Tracks one challenge through start, progress and completion, using a start time, an end time and
 * a progress count. The Try methods check the conditions, change the fields first and then call
 * the hooks through Guarded, so hooks see the new state and a hook that throws is only logged. A
 * context must be set before a challenge can act, as it supplies the logger, the funnels and the
 * enabled and paused flags. Reaching the maximum progress also completes the challenge.
 */
#include "features/api/feature_challenge.h"

#include <algorithm>

#include "core/api/logging.h"
#include "data/api/url_resolver.h"
#include "engine/base/error.h"
#include "engine/base/session.h"

namespace Kestrova::Features {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using Logging::LogLevel;

}  // namespace

template <class Call>
void FeatureChallenge::Guarded(const char* name, Call call) {
    try {
        call();
    } catch (...) {
        Logging::UnhandledException(_context->Logger(), engine::Error::current(), name);
    }
}

// Passing the same owner again is allowed, and null detaches. Moving to another owner takes a null
// call in between, otherwise this throws.
void FeatureChallenge::SetContext(IFeatureChallengeContext* owner) {
    if (owner && _context && owner != _context) {
        throw engine::Error::invalidOperation("The challenge " + _id + " belongs to another owner.");
    }
    _context = owner;
}

void FeatureChallenge::SetDescription(std::string key, std::string text) {
    _descriptionKey = std::move(key);
    _description = std::move(text);
}

std::string FeatureChallenge::GetCtaImageUrl(const std::string& path) const {
    return _context ? _context->UrlResolver().Resolve(path) : std::string();
}

void FeatureChallenge::SetMaxProgress(std::int32_t value) {
    if (value < 0) throw engine::Error::outOfRange("MaxProgress");
    _maxProgress = value;
}

bool FeatureChallenge::MayAct() const {
    return _context && _context->IsEnabled() && !_context->IsPaused();
}

bool FeatureChallenge::IsAvailable() const {
    return CheckValid() && CanStart(engine::utcNow());
}

// Ended at 12:00 with a cooldown of one hour, the challenge is on cooldown until just before
// 13:00. A zero cooldown never holds it back.
bool FeatureChallenge::IsOnCooldown() const {
    return _context && _cooldown > TimeSpan::zero() && IsEnded() && _endTime + _cooldown > engine::utcNow();
}

bool FeatureChallenge::IsExpired() const {
    return _context && _timeout > TimeSpan::zero() && IsStarted() &&
           engine::utcNow() >= _startTime + _timeout;
}

// A started challenge with no timeout reports the maximum span, not zero. An overrun timeout is
// cut to zero, so the result is not negative there.
TimeSpan FeatureChallenge::TimeLeft() const {
    if (!_context || !IsStarted()) return TimeSpan::zero();
    if (_timeout == TimeSpan::zero()) return TimeSpan::max();
    return std::max(_startTime + _timeout - engine::utcNow(), TimeSpan::zero());
}

bool FeatureChallenge::CanStart(DateTime now) const {
    // A run in progress blocks a new start, and a finished one can start again only if the
    // challenge is repeatable.
    if (IsStarted() && (!IsEnded() || !_repeatable)) return false;
    if (_cooldown > TimeSpan::zero() && IsEnded() && _endTime + _cooldown > now) return false;
    return MayAct();
}

bool FeatureChallenge::CanSetProgress(DateTime now) const {
    if (!IsActive()) return false;
    return (_timeout <= TimeSpan::zero() || _startTime + _timeout >= now) && MayAct();
}

bool FeatureChallenge::CanSetCompleted(DateTime) const {
    return IsActive() && MayAct();
}

// Default rule for the value to store: with a maximum of 10, a request for 12 gives 10.
std::int32_t FeatureChallenge::OnSetProgress(DateTime, std::int32_t progress, const Tracking::FunnelPtr&) {
    return std::min(progress, _maxProgress);
}

void FeatureChallenge::Initialize() {
    // The flag is set before the hook runs, so a hook that throws or calls back in here is not run
    // a second time until Reset clears the flag.
    if (std::exchange(_initialized, true)) return;
    Guarded("OnInitialize", [this] { OnInitialize(); });
}

bool FeatureChallenge::TryStart(Tracking::FunnelPtr funnel) {
    if (!CheckValid()) return false;
    // Starting an active challenge succeeds without touching its times or progress. Initialize
    // still matters here, because SetState can make a challenge active without running it.
    if (IsActive()) {
        Initialize();
        return true;
    }
    const DateTime now = engine::utcNow();
    if (!CanStart(now)) return false;
    // A repeat run must clear the old end time and progress before the hooks, or OnStart would see
    // the previous run.
    _startTime = now;
    _endTime = DateTime::min();
    _progress = 0;
    if (!funnel) funnel = _context->CreateFunnel("TryStartInternal");
    Initialize();
    Guarded("OnStart", [&] { OnStart(now, funnel); });
    Logging::Log(_context->Logger(), LogLevel::Trace, {}, "{ChallengeId} started", _id);
    return true;
}

bool FeatureChallenge::TrySetProgress(std::int32_t progress, Tracking::FunnelPtr funnel) {
    if (!CheckValid()) return false;
    if (progress < 0) throw engine::Error::outOfRange("progress");
    // An unchanged value succeeds before CanSetProgress is asked, so it passes even when the
    // challenge is ended or paused.
    if (progress == _progress) return true;
    const DateTime now = engine::utcNow();
    if (!CanSetProgress(now)) return false;
    if (!funnel) funnel = _context->CreateFunnel("TrySetProgressInternal");
    const std::int32_t before = _progress;
    // The assignment happens only if the hook returns, so a throw leaves the old progress in
    // place.
    Guarded("OnSetProgress", [&] { _progress = OnSetProgress(now, progress, funnel); });
    if (_progress == before) return true;
    const bool isFull = _progress >= _maxProgress;
    // The end time is set before the progress hook, so OnProgressChanged already sees the
    // challenge as ended on the last step.
    if (isFull) _endTime = now;
    TellProgress(now, funnel);
    if (isFull) TellCompleted(now, funnel);
    return true;
}

bool FeatureChallenge::TryAddProgress(std::int32_t amount, Tracking::FunnelPtr funnel) {
    // Adding in 64 bits avoids overflow: 2147483647 plus 1 is capped at 2147483647. A negative
    // amount lowers the progress, and a sum below zero makes TrySetProgress throw.
    const std::int64_t sum = std::int64_t{_progress} + amount;
    return TrySetProgress(static_cast<std::int32_t>(std::min<std::int64_t>(sum, INT32_MAX)),
                          std::move(funnel));
}

void FeatureChallenge::SetProgress(std::int32_t progress, Tracking::FunnelPtr funnel) {
    if (!TrySetProgress(progress, std::move(funnel))) {
        throw engine::Error::invalidOperation("Cannot update progress of challenge " + _id);
    }
}

void FeatureChallenge::AddProgress(std::int32_t amount, Tracking::FunnelPtr funnel) {
    if (!TryAddProgress(amount, std::move(funnel))) {
        throw engine::Error::invalidOperation("Cannot update progress of challenge " + _id);
    }
}

// Completes the challenge without reaching the maximum by steps. At 3 of 10, updateProgress raises
// it to 10 and reports progress before completion; without it the progress stays 3 and only
// completion is reported. A completed challenge returns true with no hooks called.
bool FeatureChallenge::TrySetCompleted(bool updateProgress, Tracking::FunnelPtr funnel) {
    if (!CheckValid()) return false;
    if (IsCompleted()) return true;
    const DateTime now = engine::utcNow();
    if (!CanSetCompleted(now)) return false;
    if (!funnel) funnel = _context->CreateFunnel("TrySetCompletedInternal");
    _endTime = now;
    if (updateProgress && _progress < _maxProgress) {
        _progress = _maxProgress;
        TellProgress(now, funnel);
    }
    TellCompleted(now, funnel);
    return true;
}

void FeatureChallenge::TellProgress(DateTime now, const Tracking::FunnelPtr& funnel) {
    Logging::Log(_context->Logger(), LogLevel::Trace, {},
                 "{ChallengeId} progress changed: {Progress}/{MaxProgress}", _id, _progress, _maxProgress);
    Guarded("OnProgressChanged", [&] { OnProgressChanged(now, funnel); });
}

void FeatureChallenge::TellCompleted(DateTime now, const Tracking::FunnelPtr& funnel) {
    Guarded("OnCompleted", [&] { OnCompleted(now, funnel); });
    Logging::Log(_context->Logger(), LogLevel::Trace, {}, "{ChallengeId} completed", _id);
}

// Writes the fields as given, with no hooks, range check or clamping to the maximum.
void FeatureChallenge::SetState(std::int32_t progress, DateTime startTime, DateTime endTime) {
    _progress = progress;
    _startTime = startTime;
    _endTime = endTime;
}

void FeatureChallenge::Reset() {
    SetState(0, {}, {});
    _initialized = false;
    OnReset();
}

std::string FeatureChallenge::ToString() const {
    return "{" + _id + " " + std::to_string(_progress) + "/" + std::to_string(_maxProgress) + "}";
}

}  // namespace Kestrova::Features

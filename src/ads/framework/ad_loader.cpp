/*
 * Loads ads in turn and repeats loads that fail. Load puts a loader into its line, the queue calls
 * Start when its turn comes, and the answer reaches OnEvent, which leads to Take or Fail. Both
 * pass the turn on through Done, and after a failure that allows another try a timer queues the
 * loader again. The state decides which answers still count. Loaders take themselves out of the
 * queue when they are destroyed, so the queue must outlive them.
 */
#include "ads/framework/ad_loader.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

namespace {

// A network that never answers must not keep the others waiting.
constexpr double loadTimeoutSeconds = 60;

}  // namespace

AdLoadQueue::Line& AdLoadQueue::LineOf(const AdLoader& loader) {
    return loader.AdUnit().Segment == 0 ? _default : _others;
}

void AdLoadQueue::Next(Line& line) {
    if (line.Active || line.Waiting.empty()) return;
    // The segment counts first, then the failures, then the kind: (1, 3, 0) goes before (2, 0, 0).
    // Among equals the one that was added first wins, because min_element returns the first.
    const auto next = std::ranges::min_element(line.Waiting, {}, [](const AdLoader* loader) {
        const AdUnitDefinition& unit = loader->AdUnit();
        return std::tuple(unit.Segment, loader->_attempt, unit.Type->Ordinal);
    });
    // The line must be in order before Start runs, since a loader that fails at once comes back
    // through Done into this same line.
    line.Active = *next;
    line.Waiting.erase(next);
    line.Active->Start();
}

void AdLoadQueue::Add(AdLoader& loader) {
    Line& line = LineOf(loader);
    line.Waiting.push_back(&loader);
    Next(line);
}

// Also called by a loader whose turn it isn't, such as one in cooldown that gets a late ad. Next
// then does nothing while another is active.
void AdLoadQueue::Done(AdLoader& loader) {
    Remove(loader);
    Next(LineOf(loader));
}

void AdLoadQueue::Remove(AdLoader& loader) {
    Line& line = LineOf(loader);
    std::erase(line.Waiting, &loader);
    if (line.Active == &loader) line.Active = nullptr;
}

AdLoader::AdLoader(const AdUnitDefinition& unit, const AdContext& context, AdLoadQueue& queue)
    : _unit(unit), _context(context), _queue(queue), _bid(unit, context) {}

AdLoader::~AdLoader() {
    _queue.Remove(*this);
}

void AdLoader::SetState(AdLoadStates state) {
    const AdLoadStates before = std::exchange(_state, state);
    if (AdLogEntry line{_context.Logger, LogLevel::Trace, "AdLoadStateChanged"};
        line && Request().IsWorthLogging()) {
        const std::string from = engine::enumName(before), to = engine::enumName(state);
        line.Add("StateFrom", from)
            .Add("StateTo", to)
            .AddUnit(_unit)
            .Write(NameOf(_unit) + " state changed: " + from + " -> " + to);
    }
}

void AdLoader::Load() {
    if (_state == AdLoadStates::Uninitialized) {
        if (AdLogEntry line{_context.Logger, LogLevel::Information, "AdUnitInitialize"})
            line.AddUnit(_unit).Write("Initializing " + NameOf(_unit) + " (" + _unit.AdUnitId + ")");
    } else if (_state != AdLoadStates::Idle) {
        // Stopped and RetryLimitReached end here too, so only an ad that still arrives gets a
        // loader out of them.
        return;
    } else if (_ad) {
        return SetState(AdLoadStates::Loaded);
    }
    _attempt = 0;
    _funnel = std::make_shared<Tracking::Funnel>();
    _funnel->Source = "AdLoader";
    _funnel->Trigger = "LoadAd";
    SetState(AdLoadStates::Queued);
    _queue.Add(*this);
}

void AdLoader::Start() {
    SetState(AdLoadStates::Loading);
    _context.OnAdLoadStarted(Request());
    // Runs from before the bid, so the limit covers bid and load together.
    _timer.Start(engine::TimeSpan::fromSeconds(loadTimeoutSeconds), [this] {
        Fail({-1, "The network doesn't answer.", AdErrorCategories::TimeoutError});
    });
    _bid.Before([this] {
        if (_state == AdLoadStates::Loading) _context.Network.load(_unit.Type->Format, _unit.AdUnitId);
    });
}

AdInfo AdLoader::Pop() {
    if (!_ad) throw engine::Error::invalidOperation("No ads for " + NameOf(_unit) + " loaded.");
    SetState(AdLoadStates::Idle);
    return *std::exchange(_ad, std::nullopt);
}

void AdLoader::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::Loaded) {
        Take(AdInfo::From(event.ad));
    } else if (event.kind == AdEvent::Kind::LoadFailed && _state == AdLoadStates::Loading) {
        Fail(AdError::From(event.failure));
    }
}

// Also one that comes late, or unasked, is good to have.
void AdLoader::Take(AdInfo ad) {
    const bool isWaitedFor = _state != AdLoadStates::Idle && _state != AdLoadStates::Loaded;
    // The last ID outlives Pop, so a repeated answer can't bring back an ad that was already
    // handed out.
    if (!isWaitedFor && ad.AdId == _lastAdId) return;
    _lastAdId = ad.AdId;
    _ad = std::move(ad);
    _ad->LoadFunnel = _funnel ? _funnel : Tracking::Funnel::Null();
    if (isWaitedFor) {
        // Ends a cooldown as well, which would otherwise queue a loader that already has its ad.
        _timer.Stop();
        SetState(AdLoadStates::Loaded);
    }
    _context.OnAdLoaded(Request(), *_ad);
    if (isWaitedFor) _queue.Done(*this);
}

void AdLoader::Fail(const AdError& error) {
    _timer.Stop();
    _context.OnAdLoadFailed(Request(), error);
    ++_attempt;
    if (error.ErrorCategory == AdErrorCategories::SetupError ||
        error.ErrorCategory == AdErrorCategories::InternalError) {
        _context.OnLoadingStopped(Request(), error.ErrorMessage);
        SetState(AdLoadStates::Stopped);
    } else if (_unit.MaxLoadAttempts() > 0 && _attempt >= _unit.MaxLoadAttempts()) {
        // With a limit of 3 the third failure ends here; a limit of 0 lets the tries go on.
        _context.OnLoadingStopped(Request(), "RetryLimitReached");
        SetState(AdLoadStates::RetryLimitReached);
    } else {
        const engine::TimeSpan cooldown = GetRetryDelay(_attempt, _unit.Segment);
        SetState(AdLoadStates::RetryCooldown);
        _context.OnLoadCooldown(Request(), cooldown);
        _timer.Start(cooldown, [this] {
            SetState(AdLoadStates::Queued);
            _queue.Add(*this);
        });
    }
    _queue.Done(*this);
}

engine::TimeSpan AdLoader::GetRetryDelay(std::int32_t attempt, std::int32_t segment) {
    // Doubles from 2 seconds after the first failure to 64 after the sixth, and stays there.
    if (segment == 0) return engine::TimeSpan::fromSeconds(std::pow(2, std::min(6, attempt)));
    // Grows evenly and without a cap: the third failure in segment 2 waits 3 * 2 * 12 = 72
    // seconds.
    return engine::TimeSpan::fromSeconds(attempt * segment * 12);
}

}  // namespace Kestrova::Ads

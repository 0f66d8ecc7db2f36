#include "ads/framework/ad_present_result.h"

#include <utility>

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

namespace {

double Now() {
    return engine::Session::current().clock().realtime();
}

}  // namespace

AdPresentResult::AdPresentResult(const AdUnitDefinition& unit, Request request, AdInfo ad, const AdContext& context,
                                 std::function<void()> released)
    : _unit(unit),
      _request(std::move(request)),
      _ad(std::move(ad)),
      _context(context),
      _released(std::move(released)) {}

void AdPresentResult::Present(const std::function<void()>& show) {
    Log(_context.Logger, LogLevel::Information, {0, "AdInvoked"}, {}, "{AdUnitName} {Tag} at {Placement} invoked",
        _unit.AdUnitName(), _unit.SegmentName(), _request.Placement);
    _refreshedAt = Now();
    _context.Plugins.OnAdPresentStarted(*this);
    if (_unit.Type->IsFullscreen) WaitFor(WatchdogOptions().Start, "the ad doesn't appear");
    try {
        show();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        _error = AdError{-1, error.message(), AdErrorCategories::UnhandledException};
        Complete();
    }
}

// What a network shows may differ from what it has loaded: its first answer tells. Later ones of another ad belong to a
// showing that is over, unless the network replaces the ad now and then.
bool AdPresentResult::IsOtherAd(const AdInfo& ad) {
    if (_unit.Type->IsFullscreen && std::exchange(_hasAdopted, true)) return ad.AdId != _ad.AdId;
    const Tracking::FunnelPtr funnel = _ad.LoadFunnel;
    _ad = ad;
    _ad.LoadFunnel = funnel;
    return false;
}

void AdPresentResult::OnEvent(const AdEvent& event) {
    if (IsCompleted() || IsOtherAd(AdInfo::From(event.ad))) {
        Log(_context.Logger, LogLevel::Warning, {0, "AdWarning"}, {}, "Unmatched answer {Kind} for {AdUnitName}", static_cast<int>(event.kind),
            _unit.AdUnitName());
        return;
    }
    _eventLog += (_eventLog.empty() ? "" : ",") + std::string(engine::enumName(event.kind));
    const int before = _flags;
    switch (event.kind) {
        case AdEvent::Kind::Displayed:
            if (before & Presented) return;
            if (!(before & Dismissed)) _watchdog.Stop();
            OnShown();
            break;
        case AdEvent::Kind::Clicked:
            return _context.Plugins.OnAdClicked(*this);
        case AdEvent::Kind::RevenuePaid:
            _ad.Revenue = event.ad.revenue;
            _flags |= Paid;
            if (std::exchange(_paidAd, _ad.AdId) == _ad.AdId) return;
            _context.Plugins.OnAdPaid(*this);
            break;
        case AdEvent::Kind::Rewarded:
            _flags |= Rewarded;
            break;
        case AdEvent::Kind::Hidden:
            if (before & Dismissed) return;
            OnDismissed();
            break;
        case AdEvent::Kind::DisplayFailed:
            if (_error) return;
            _error = AdError::From(event.failure);
            Log(_context.Logger, LogLevel::Warning, {0, "AdFailed"}, {}, "{AdUnitName} at {Placement} failed: {Error}", _unit.AdUnitName(),
                _request.Placement, _error->ToString());
            _context.Plugins.OnAdPresentFailed(*this, *_error);
            // An ad that never was on the screen won't leave it.
            return _flags & Presented ? WaitFor(WatchdogOptions().Dismiss, "answers missing after an error")
                                      : Complete();
        default: return;
    }
    if (_unit.Type->IsFullscreen) CheckCompleted();
}

void AdPresentResult::OnDismissed() {
    _flags |= Dismissed;
    if (_flags & Presented) _shownSeconds = Now() - _presentedAt;
    _context.Plugins.OnAdDismissed(*this);
}

void AdPresentResult::OnShown() {
    _flags |= Presented;
    _presentedAt = Now();
    _context.Plugins.OnAdPresented(*this);
}

void AdPresentResult::Refresh(AdInfo ad) {
    _ad = std::move(ad);
    _refreshedAt = Now();
}

engine::TimeSpan AdPresentResult::TimeSinceRefresh() const {
    return engine::TimeSpan::fromSeconds(Now() - _refreshedAt);
}

void AdPresentResult::Dismiss() {
    if (IsCompleted()) return;
    OnDismissed();
    Complete();
}

void AdPresentResult::CheckCompleted() {
    const int missing = (_unit.Type->IsRewarded ? 15 : 11) & ~_flags;
    if (missing == 0) return Complete();
    if (!(_flags & Dismissed)) return;
    if (missing == Rewarded) {
        WaitFor(WatchdogOptions().Reward, "reward event missing after dismiss");
    } else {
        WaitFor(WatchdogOptions().Dismiss, "some of the required events missing after dismiss");
    }
}

void AdPresentResult::WaitFor(engine::TimeSpan span, const char* reason) {
    _watchdog.Start(span, [this, span, reason] {
        // While the player is elsewhere, the network may be asleep as well.
        if (_isPaused) return WaitFor(span, reason);
        Log(_context.Logger, LogLevel::Warning, {0, "AdWatchdogTimeout"}, {}, "{AdUnitName} at {Placement} timeout: {Reason}", _unit.AdUnitName(),
            _request.Placement, reason);
        if (!(_flags & (Presented | Dismissed)) && !_error)
            _error = AdError{-1, reason, AdErrorCategories::TimeoutError};
        Complete();
    });
}

void AdPresentResult::OnPause() {
    _isPaused = true;
}

void AdPresentResult::OnResume() {
    _isPaused = false;
}

void AdPresentResult::OnQuit() {
    if (_request.CoversGame && ShouldReward()) Complete();
}

bool AdPresentResult::ShouldReward() const {
    if (_flags & Rewarded) return true;
    if (_unit.Type->IsRewarded && _shownSeconds < MinimumAdDuration) return false;
    return _flags & Paid;
}

void AdPresentResult::Complete() {
    if (IsCompleted()) return;
    _watchdog.Stop();
    const bool shouldReward = IsRewarded();
    Log(_context.Logger, LogLevel::Information, {0, "AdCompleted"}, {},
        "{AdUnitName} at {Placement} completed (ShouldReward={ShouldReward})", _unit.AdUnitName(), _request.Placement,
        shouldReward);
    if (_error) {
        _completion.trySetError(_error->Exception());
    } else {
        _completion.trySetResult({shouldReward, _unit.Type});
    }
    _context.Plugins.OnAdPresentCompleted(*this);
    if (const auto released = std::exchange(_released, nullptr)) released();
}

}  // namespace Kestrova::Ads

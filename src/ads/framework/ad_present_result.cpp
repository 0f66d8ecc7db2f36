#include "ads/framework/ad_present_result.h"

#include <utility>

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

AdPresentResult::AdPresentResult(const AdUnitDefinition& unit, Request request, AdInfo ad, IAdPlugin& plugins,
                                 Logging::ILogger& logger, std::function<void()> released)
    : _unit(unit),
      _request(std::move(request)),
      _ad(std::move(ad)),
      _plugins(plugins),
      _logger(logger),
      _released(std::move(released)) {}

void AdPresentResult::Present(const std::function<void()>& show) {
    Log(_logger, LogLevel::Information, {}, "{AdUnitName} {Tag} at {Placement} invoked", _unit.AdUnitName(),
        _unit.SegmentName(), _request.Placement);
    _plugins.OnAdPresentStarted(*this);
    WaitFor(WatchdogOptions().Start, "the ad doesn't appear");
    try {
        show();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        _error = AdError{-1, error.message(), AdErrorCategories::UnhandledException};
        Complete();
    }
}

// What a network shows may differ from what it has loaded: its first answer tells. Later ones of another ad belong to a
// showing that is over.
bool AdPresentResult::IsOtherAd(const AdInfo& ad) {
    if (std::exchange(_hasAdopted, true)) return ad.AdId != _ad.AdId;
    const Tracking::FunnelPtr funnel = _ad.LoadFunnel;
    _ad = ad;
    _ad.LoadFunnel = funnel;
    return false;
}

void AdPresentResult::OnEvent(const AdEvent& event) {
    if (IsCompleted() || IsOtherAd(AdInfo::From(event.ad))) {
        Log(_logger, LogLevel::Warning, {}, "Unmatched answer {Kind} for {AdUnitName}", static_cast<int>(event.kind),
            _unit.AdUnitName());
        return;
    }
    _eventLog += (_eventLog.empty() ? "" : ",") + std::string(engine::enumName(event.kind));
    const int before = _flags;
    switch (event.kind) {
        case AdEvent::Kind::Displayed:
            _flags |= Presented;
            if (before & Presented) return;
            _presentedAt = engine::Session::current().clock().realtime();
            if (!(_flags & Dismissed)) _watchdog.Stop();
            _plugins.OnAdPresented(*this);
            break;
        case AdEvent::Kind::Clicked:
            return _plugins.OnAdClicked(*this);
        case AdEvent::Kind::RevenuePaid:
            _ad.Revenue = event.ad.revenue;
            _flags |= Paid;
            if (before & Paid) return;
            _plugins.OnAdPaid(*this);
            break;
        case AdEvent::Kind::Rewarded:
            _flags |= Rewarded;
            break;
        case AdEvent::Kind::Hidden:
            _flags |= Dismissed;
            if (before & Dismissed) return;
            if (_flags & Presented) _shownSeconds = engine::Session::current().clock().realtime() - _presentedAt;
            _plugins.OnAdDismissed(*this);
            break;
        case AdEvent::Kind::DisplayFailed:
            if (_error) return;
            _error = AdError::From(event.failure);
            Log(_logger, LogLevel::Warning, {}, "{AdUnitName} at {Placement} failed: {Error}", _unit.AdUnitName(),
                _request.Placement, _error->ToString());
            _plugins.OnAdPresentFailed(*this, *_error);
            // An ad that never was on the screen won't leave it.
            return _flags & Presented ? WaitFor(WatchdogOptions().Dismiss, "answers missing after an error")
                                      : Complete();
        default: return;
    }
    CheckCompleted();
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
        Log(_logger, LogLevel::Warning, {}, "{AdUnitName} at {Placement} timeout: {Reason}", _unit.AdUnitName(),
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
    if (_flags & Rewarded) Complete();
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
    Log(_logger, LogLevel::Information, {}, "{AdUnitName} at {Placement} completed (ShouldReward={ShouldReward})",
        _unit.AdUnitName(), _request.Placement, shouldReward);
    if (_error) {
        _completion.trySetError(_error->Exception());
    } else {
        _completion.trySetResult({shouldReward, _unit.Type});
    }
    _plugins.OnAdPresentCompleted(*this);
    if (const auto released = std::exchange(_released, nullptr)) released();
}

}  // namespace Kestrova::Ads

/*
 * Follows one showing of an ad and settles its task once. Present starts it, OnEvent turns the
 * network's answers into flags, and for full-screen ads CheckCompleted compares these flags with
 * what the unit type needs. WaitFor limits how long missing answers may take. Every way to the end
 * leads through Complete, which settles the task, tells the plugins and then releases the showing.
 * Events that come after that, or for another ad, go to OnUnmatched instead.
 */
#include "ads/framework/ad_present_result.h"

#include <utility>

#include "engine/base/format.h"

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

namespace {

double Now() {
    return engine::Session::current().clock().realtime();
}

// Types are told apart by address, so a copy of Banner would count as "Centered". An empty result
// keeps the position out of the text of the log line.
std::string_view PositionOf(const AdUnitType& unit) {
    if (unit.IsFullscreen) return "FullScreen";
    if (&unit == &AdUnitTypes::AudioIcon) return {};  // the screen places it
    return &unit == &AdUnitTypes::Banner ? "BottomCenter" : "Centered";
}

std::string OperationOf(AdEvent::Kind kind) {
    return kind == AdEvent::Kind::RevenuePaid ? "OnAdPaid" : HandlerOf(kind);
}

}  // namespace

AdPresentResult::AdPresentResult(const AdUnitDefinition& unit, Request request, AdInfo ad,
                                 const AdContext& context, std::function<void()> released)
    : _unit(unit),
      _request(std::move(request)),
      _ad(std::move(ad)),
      _context(context),
      _released(std::move(released)) {}

// What support reads -------------------------------------------------------------------------------------------------

void AdPresentResult::Log(LogLevel level, std::string_view event, const std::string& text, bool withEvents,
                          const std::optional<AdError>& error) const {
    AdLogEntry line{_context.Logger, level, event};
    if (!line) return;
    const std::string position(PositionOf(*_unit.Type));
    line.Add("Placement", _request.Placement)
        .Add("Position", position)
        .AddFunnel("Present", _request.Funnel)
        .Add("ShouldReward", IsRewarded())
        .Add("Duration", Duration())
        .AddAd(_unit, _ad);
    if (error) line.AddError(*error);
    if (!_dismissReason.empty()) line.Add("DismissReason", _dismissReason);
    if (_request.Override.OriginalAdUnit)
        line.Add("OriginalAdUnitName", _request.Override.OriginalAdUnit->AdUnitName());
    // The "AdCompleted" line itself lacks this, because Complete writes it before the task is
    // settled. It appears on what comes later, such as a late payment.
    if (IsCompleted()) line.Add("TimeSinceCompleted", engine::TimeSpan::fromSeconds(Now() - _completedAt));
    if (withEvents) line.Add("EventLog", EventLog());
    const bool isPartOfScreen = !_unit.Type->IsFullscreen && !position.empty();
    line.Write(NameOf(_unit) + " at " + _request.Placement + (isPartOfScreen ? " (" + position + ")" : "") +
               text);
}

void AdPresentResult::Record(std::string_view event) {
    constexpr std::size_t longest = 32;
    // The oldest entry makes room, so a long showing loses "Present" and its first answers from
    // the log, while the times still count from the start.
    if (_events.size() == longest) _events.pop_front();
    _events.emplace_back(event, engine::TimeSpan::fromSeconds(Now() - _startedAt));
}

std::string AdPresentResult::EventLog() const {
    std::string text;
    for (const auto& [event, time] : _events) {
        text += (text.empty() ? "" : ",") + std::string(event) + "," +
                std::to_string(time.ticks() / engine::TimeSpan::ticksPerMillisecond);
    }
    return text;
}

// The showing --------------------------------------------------------------------------------------------------------

void AdPresentResult::Present(const std::function<void()>& show) {
    _startedAt = _refreshedAt = Now();
    _context.Switches.UpdateState(_unit, _request.Placement, _ad);
    const AdOverrideInfo& asked = _request.Override;
    Log(LogLevel::Information, "AdInvoked",
        asked.OriginalAdUnit ? engine::format(" invoked (overrides {0} {1:F8})",
                                              {asked.OriginalAdUnit->AdUnitName(), asked.OriginalAdValue})
                             : " invoked");
    _context.Plugins.OnAdPresentStarted(*this);
    // Must run before show, which may answer at once: Displayed stops this watchdog, and one
    // started afterwards would run on for an ad that is already there.
    if (_unit.Type->IsFullscreen) WaitFor(WatchdogOptions().Start, "the ad doesn't appear");
    Record("Present");
    try {
        show();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Set before Complete, which then fails the task instead of giving an outcome.
        _error = AdError{-1, error.message(), AdErrorCategories::UnhandledException};
        Complete();
    }
}

// What a network shows may differ from what it has loaded: its first answer tells. Later ones of another ad belong to a
// showing that is over, unless the network replaces the ad now and then.
bool AdPresentResult::IsOtherAd(const AdInfo& ad) {
    // A straggler from the unit's former ad must not use up the first answer, which alone may
    // change the ad of a full-screen showing.
    if (ad.AdId != _ad.AdId && ad.AdId == _formerAdId) return true;
    const bool isFirst = !std::exchange(_hasAdopted, true);
    // The same ad may come with a newer price, so only the revenue and its precision are taken
    // over.
    if (ad.AdId == _ad.AdId) {
        _ad.Revenue = ad.Revenue;
        _ad.RevenuePrecision = ad.RevenuePrecision;
        return false;
    }
    if (_unit.Type->IsFullscreen && !isFirst) return true;
    Log(LogLevel::Trace, "AdInfoChanged",
        engine::format(" changed: {0} {1:F8} -> {2} {3:F8}",
                       {_ad.AdSource, _ad.Revenue, ad.AdSource, ad.Revenue}));
    // The funnel belongs to the load that led to this showing, so it stays when the network swaps
    // the ad.
    const Tracking::FunnelPtr funnel = _ad.LoadFunnel;
    _ad = ad;
    _ad.LoadFunnel = funnel;
    return false;
}

void AdPresentResult::OnUnmatched(const AdEvent& event, const AdInfo& ad) {
    const std::string operation = OperationOf(event.kind);
    const auto report = [this](LogLevel level, const std::string& text) {
        const bool isError = level == LogLevel::Error;
        Log(level, isError ? "AdError" : "AdWarning",
            (isError ? " error: " : " warning: ") + text + "\n\t" + EventLog(), false,
            AdError{-1, text, AdErrorCategories::InternalError});
    };
    // Both reports can apply to one event, when it comes after the end and for another ad.
    if (IsCompleted()) report(LogLevel::Warning, "Unmatched " + operation + " call.");
    if (ad.AdId != _ad.AdId)
        report(_unit.Type->IsFullscreen ? LogLevel::Error : LogLevel::Warning,
               "Unmatched ad ID at " + operation + ".");
    // Recorded after the reports, so the event log inside them shows only what came before this
    // event.
    Record(operation);
    // What the ad has brought in counts also when the network is slow to say so.
    if (event.kind == AdEvent::Kind::RevenuePaid && ad.AdId == _ad.AdId) OnPaid();
}

void AdPresentResult::OnPaid() {
    // Remembers the ID that was paid last, so a repeat is dropped, while a banner whose ad has
    // been replaced is reported again for the new one.
    if (std::exchange(_paidAd, _ad.AdId) == _ad.AdId) return;
    Log(LogLevel::Debug, "AdImpressionRecorded", " impression recorded");
    Log(LogLevel::Information, "AdPaid", engine::format(" paid: {0} {1:F8}", {Currency, _ad.Revenue}));
    _context.Plugins.OnAdPaid(*this);
}

void AdPresentResult::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::ReviewIdGenerated) {
        _ad.AdReviewId = event.reviewId;
        return;
    }
    const AdInfo ad = AdInfo::From(event.ad);
    // The order matters: IsOtherAd may replace the ad, and must not do so once the showing is
    // over.
    if (IsCompleted() || IsOtherAd(ad)) return OnUnmatched(event, ad);
    // The flags before this event tell a first answer from a repeated one.
    const int before = _flags;
    Record(OperationOf(event.kind));
    switch (event.kind) {
        case AdEvent::Kind::Displayed:
            if (before & Presented) return;
            // When Hidden came before Displayed, the watchdog is already waiting for the remaining
            // answers and must keep running.
            if (!(before & Dismissed)) _watchdog.Stop();
            OnShown();
            // A network that knows whether its ad is still there needn't tell when it has gone.
            if (_unit.Type->IsFullscreen && IsOnScreen())
                WaitFor(WatchdogOptions().Dismiss,
                        "some of the required events missing after the ad has gone");
            break;
        case AdEvent::Kind::Clicked:
            Log(LogLevel::Information, "AdClicked", " clicked");
            // Clicks set no flag, so there is nothing to check for completion. The same goes for
            // expanding and collapsing.
            return _context.Plugins.OnAdClicked(*this);
        case AdEvent::Kind::Expanded:
            return Log(LogLevel::Information, "AdExpanded", " expanded");
        case AdEvent::Kind::Collapsed:
            return Log(LogLevel::Information, "AdCollapsed", " collapsed");
        case AdEvent::Kind::RevenuePaid:
            _flags |= Paid;
            // Comes before the check for a repeat, because the flag stays set for the whole
            // showing, while a replaced ad brings in money of its own. OnPaid sorts out the
            // repeats by ID.
            OnPaid();
            if (before & Paid) return;
            break;
        case AdEvent::Kind::Rewarded:
            if (before & Rewarded) return;
            _flags |= Rewarded;
            Log(LogLevel::Information, "AdRewarded", " rewarded");
            // Runs at the first reward event, without waiting for the ad to go.
            if (_request.Earned) _request.Earned();
            break;
        case AdEvent::Kind::Hidden:
            if (before & Dismissed) return;
            OnDismissed();
            break;
        case AdEvent::Kind::DisplayFailed:
            // The first error stays, and later ones are neither logged nor passed on.
            if (_error) return;
            _error = AdError::From(event.failure);
            Log(LogLevel::Warning, "AdFailed", " failed: " + _error->ToString(), true, _error);
            _context.Plugins.OnAdPresentFailed(*this, *_error);
            // An ad that never was on the screen won't leave it.
            return _flags & Presented ? WaitFor(WatchdogOptions().Dismiss,
                                                "some of the required events missing after a present error")
                                      : Complete();
        default:
            return;
    }
    // Other ads don't end by their flags, even after Hidden; they need Dismiss or an error.
    if (_unit.Type->IsFullscreen) CheckCompleted();
}

void AdPresentResult::OnDismissed() {
    _flags |= Dismissed;
    // If Hidden comes before Displayed, the duration stays zero, and a rewarded ad then needs the
    // network's own reward event.
    if (_flags & Presented) _shownSeconds = Now() - _presentedAt;
    Log(LogLevel::Information, "AdDismissed",
        _dismissReason.empty() ? " dismissed" : " dismissed: " + _dismissReason, true);
    _context.Plugins.OnAdDismissed(*this);
}

void AdPresentResult::OnShown() {
    _flags |= Presented;
    _presentedAt = Now();
    Log(LogLevel::Information, "AdPresented", " presented");
    _context.Plugins.OnAdPresented(*this);
}

void AdPresentResult::Refresh(AdInfo ad) {
    _ad = std::move(ad);
    // Logged before the time is reset, so the line tells how long the ad before this one was up.
    Log(LogLevel::Debug, "AdRefreshed",
        engine::format(" refreshed after {0:N}s", {TimeSinceRefresh().totalSeconds()}));
    Record("OnAdRefreshed");
    _refreshedAt = Now();
}

void AdPresentResult::OnRotate(const AdUnitDefinition& next, const std::string& reason) {
    Log(LogLevel::Debug, "AdRotate", " will be rotated to " + next.SegmentName() + ": " + reason);
}

engine::TimeSpan AdPresentResult::TimeSinceRefresh() const {
    return engine::TimeSpan::fromSeconds(Now() - _refreshedAt);
}

void AdPresentResult::Dismiss(std::string reason) {
    if (IsCompleted()) return;
    // Stored before OnDismissed, which writes it into the log. Complete follows at once, without
    // waiting for answers that are still missing.
    _dismissReason = std::move(reason);
    Record("Dismiss");
    OnDismissed();
    Complete();
}

void AdPresentResult::CheckCompleted() {
    // 11 is Presented, Paid and Dismissed (1 + 2 + 8), and 15 adds Rewarded (4). With flags 9 an
    // interstitial still lacks 11 & ~9 = 2, the payment.
    const int missing = (_unit.Type->IsRewarded ? 15 : 11) & ~_flags;
    if (missing == 0) return Complete();
    // Until the ad has gone, missing answers are no reason to hurry.
    if (!(_flags & Dismissed)) return;
    // When everything else is there, the reward alone gets a shorter wait.
    if (missing == Rewarded) {
        WaitFor(WatchdogOptions().Reward, "reward event missing after dismiss");
    } else {
        WaitFor(WatchdogOptions().Dismiss, "some of the required events missing after dismiss");
    }
}

void AdPresentResult::WaitFor(engine::TimeSpan span, const char* reason) {
    _watchdog.Start(span, [this, span, reason] {
        // While the player is elsewhere, the network may be asleep as well. And he may still be looking at the ad.
        if (_isPaused || IsOnScreen()) return WaitFor(span, reason);
        Record("Timeout");
        Log(LogLevel::Warning, "AdWatchdogTimeout", std::string(" timeout: ") + reason + "\n\t" + EventLog(),
            false, AdError{-1, reason, AdErrorCategories::TimeoutError});
        // Only an ad that was neither seen nor dismissed fails by the timeout. Any other ends with
        // an outcome, and the missing answers count against the reward alone.
        if (!(_flags & (Presented | Dismissed)) && !_error)
            _error = AdError{-1, reason, AdErrorCategories::TimeoutError};
        // Hidden never came, so the time up to now has to do. It must be set before Complete,
        // which decides on the reward by it.
        if (!(_flags & Dismissed) && (_flags & Presented)) _shownSeconds = Now() - _presentedAt;
        Complete();
    });
}

bool AdPresentResult::IsOnScreen() const {
    return !(_flags & Dismissed) && _context.Network.isShowing(_unit.Type->Format, _unit.AdUnitId);
}

void AdPresentResult::OnPause() {
    _isPaused = true;
    Record("OnPause");
}

// An ad with a screen of its own lets the game sleep. When the game wakes, the ad has gone, or will tell soon.
void AdPresentResult::OnResume() {
    _isPaused = false;
    Record("OnResume");
    if (_unit.Type->IsFullscreen && !(_flags & Dismissed))
        WaitFor(WatchdogOptions().Dismiss, "some of the required events missing after resume");
}

void AdPresentResult::OnQuit() {
    // The shown time is still zero while the ad is up, so a rewarded ad counts here only if its
    // reward event has come. For other types the payment is enough.
    if (_request.CoversGame && ShouldReward()) Complete();
}

bool AdPresentResult::ShouldReward() const {
    if (_flags & Rewarded) return true;
    // A paid rewarded ad that ran 25 seconds counts without its reward event, and one that ran 12
    // doesn't. Other types need no minimum.
    if (_unit.Type->IsRewarded && _shownSeconds < MinimumAdDuration) return false;
    return _flags & Paid;
}

void AdPresentResult::Complete() {
    // Watchdog, network, game and quitting can all arrive here, and the first one decides.
    if (IsCompleted()) return;
    _watchdog.Stop();
    Record("OnTaskCompleted");
    const bool shouldReward = IsRewarded();
    Log(LogLevel::Information, "AdCompleted",
        Duration() > engine::TimeSpan::zero()
            ? engine::format(" completed after {0:N}s (ShouldReward={1})",
                             {Duration().totalSeconds(), shouldReward})
            : engine::format(" completed (ShouldReward={0})", {shouldReward}),
        true, _error);
    // Set before the task is settled, because from then on IsCompleted is true and log lines use
    // this time.
    _completedAt = Now();
    if (_error) {
        // The error reaches whoever awaits the task. There is no reward then, since IsRewarded is
        // false with an error.
        _completion.trySetError(_error->Exception());
    } else {
        _completion.trySetResult({shouldReward, _unit.Type});
    }
    _context.Plugins.OnAdPresentCompleted(*this);
    // Comes last, as the callback may give up this object. It is moved into a local first, so it
    // runs at most once and stays alive while it runs.
    if (const auto released = std::exchange(_released, nullptr)) released();
}

}  // namespace Kestrova::Ads

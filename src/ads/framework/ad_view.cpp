/*
 * Keeps ads in a fixed place of the screen. The controller passes network events to the view with
 * the matching unit id, and the view stores the newest ad, retries failed loads and runs one
 * showing at a time. When a first ad arrives or a timer fires, the controller decides again which
 * view is seen, and dismisses the old one before it shows the next. A view must hold an ad before
 * it is shown.
 */
#include "ads/framework/ad_view.h"

#include <algorithm>
#include <utility>

#include "engine/base/format.h"

namespace Kestrova::Ads {

using engine::TimeSpan;
using platform::AdEvent;

// One unit ----------------------------------------------------------------------------------------------------------

void AdView::Prepare() {
    // The flag is set before the bid step and isn't reset, so the controller can call this at each
    // update without creating a second view.
    if (std::exchange(_isCreated, true)) return;
    _bid.Before([this] { _context.Network.createView(_unit.Type->Format, _unit.AdUnitId); });
}

bool AdView::CanShowAt(const std::string& placement) const {
    std::string reason;
    return _ad && _context.Switches.CanPresent(_unit, placement, *_ad, reason);
}

const std::shared_ptr<AdPresentResult>& AdView::Show(AdPresentResult::Request request) {
    // A seen ad no longer counts as news, so the view can't win a turn with it in FindNext until
    // another one loads.
    _isUnused = false;
    _present = std::make_shared<AdPresentResult>(_unit, std::move(request), *_ad, _context, nullptr);
    // Holds on to this showing while Present runs, even if _present is replaced meanwhile.
    const std::shared_ptr<AdPresentResult> present = _present;
    present->Present([&] {
        _context.Network.showView(_unit.Type->Format, _unit.AdUnitId, present->Placement(),
                                  _context.CustomData(present->Funnel()));
        present->OnShown();
    });
    return _present;
}

void AdView::Dismiss(std::string reason) {
    // _ad is kept after a dismissal, so the view can still be shown again before the next load
    // ends.
    if (!IsVisible()) return;
    _context.Network.hideView(_unit.Type->Format, _unit.AdUnitId);
    _present->Dismiss(std::move(reason));
    // The next time there is another one.
    _context.Network.load(_unit.Type->Format, _unit.AdUnitId);
}

void AdView::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::LoadFailed) return OnLoadFailed(AdError::From(event.failure));
    if (event.kind != AdEvent::Kind::Loaded) {
        // Late events still go to the last showing; the context hears of them only if nothing was
        // ever shown.
        return _present ? _present->OnEvent(event) : _context.OnNothingShown(_unit, event.kind);
    }
    _ad = AdInfo::From(event.ad);
    _ad->LoadFunnel = _loadFunnel;
    // Must come before the reset below, as Request() carries the attempt and funnel of the load
    // that just ended. After two failures it reports attempt 2, and the next load starts at 0.
    _context.OnAdLoaded(Request(), *_ad);
    _attempt = 0;
    _loadFunnel = std::make_shared<Tracking::Funnel>();
    _isUnused = !IsVisible();
    // The network has put the new ad in the visible place, so the running showing takes it over
    // and it doesn't count as unused.
    if (!_isUnused) _present->Refresh(*_ad);
}

// The network goes on trying by itself. Units that are there for a better price only are given up.
void AdView::OnLoadFailed(const AdError& error) {
    constexpr double seconds = 64;
    // Reported before counting: with a limit of 3, the third failure is reported as attempt 2, and
    // the stop below as 3.
    _context.OnAdLoadFailed(Request(), error);
    ++_attempt;
    // Ads to listen to can't be kept.
    if (_ad && _unit.Type == &AdUnitTypes::AudioIcon && !IsVisible()) {
        _context.OnAdUnloaded(_unit, *_ad);
        _ad.reset();
    }
    // While an older ad is at hand it stays usable, and neither the limit nor the timer applies.
    if (_ad) return;
    if (_unit.MaxLoadAttempts() > 0 && _attempt >= _unit.MaxLoadAttempts()) {
        _context.Network.destroyView(_unit.Type->Format, _unit.AdUnitId);
        return _context.OnLoadingStopped(Request(), "RetryLimitReached");
    }
    _retry.Start(TimeSpan::fromSeconds(seconds),
                 [this] { _context.Network.load(_unit.Type->Format, _unit.AdUnitId); });
}

// A place on the screen ---------------------------------------------------------------------------------------------

void BannerController::SetEnabled(bool enabled) {
    _enabled = enabled;
    Update();
}

void BannerController::Prepare() {
    for (AdView* view : _views) view->Prepare();
}

bool BannerController::IsLoaded() const {
    return std::ranges::any_of(_views, [](const AdView* view) { return view->Ad() != nullptr; });
}

engine::Rect AdView::Place() const {
    return IsVisible() ? _context.Network.viewPlace(_unit.Type->Format, _unit.AdUnitId) : engine::Rect();
}

AdView* BannerController::VisibleView() const {
    const auto visible = std::ranges::find_if(_views, [](const AdView* view) { return view->IsVisible(); });
    return visible == _views.end() ? nullptr : *visible;
}

void BannerController::Update() {
    if (!_enabled) {
        _turn.Stop();
        for (AdView* view : _views) view->Dismiss();
        return;
    }
    Prepare();
    AdView* visible = VisibleView();
    const auto ready =
        std::ranges::find_if(_views, [this](const AdView* view) { return view->CanShowAt(_placement); });
    std::string reason;
    if (AdView* next = visible ? FindNext(*visible, reason) : ready == _views.end() ? nullptr : *ready) {
        if (visible) {
            // The old showing hears of its successor while it is still running; after that it is
            // dismissed, so two views don't share the place.
            visible->Present()->OnRotate(next->AdUnit(), reason);
            visible->Dismiss(reason);
        }
        Show(*next);
    }
    // A single unit has nobody to take turns with. With several, each check sets the next one a
    // second later.
    if (_views.size() > 1) _turn.Start(TimeSpan::fromSeconds(1), [this] { Update(); });
}

AdView* BannerController::FindNext(const AdView& visible, std::string& reason) const {
    constexpr double shortest = 4, longest = 30;
    const double seconds = visible.Present()->TimeSinceRefresh().totalSeconds();
    AdView* waiting = nullptr;
    for (AdView* view : _views) {
        const AdInfo* ad = view == &visible || !view->CanShowAt(_placement) ? nullptr : view->UnusedAd();
        // The strict comparison lets the earlier segment win where revenues are equal. The visible
        // ad's own revenue plays no part.
        if (ad && (!waiting || waiting->Ad()->Revenue < ad->Revenue)) waiting = view;
    }
    reason = "another ad loaded";
    // A waiting ad blocks the fallback below: 2 seconds after a refresh nothing changes, and from
    // 4 seconds on the best waiting ad takes over.
    if (waiting) return seconds >= shortest ? waiting : nullptr;
    // Without news, the first unit gets its place back.
    AdView* first = _views.front();
    const bool isStale = visible.AdUnit().Segment > 0 && seconds > longest;
    reason = engine::format("ad has not been refreshed for {0:N}s", {seconds});
    // A view in segment 2 without a refresh for 31 seconds gives way to the first unit, even if
    // that unit's ad has been seen already.
    return isStale && first != &visible && first->CanShowAt(_placement) ? first : nullptr;
}

void BannerController::Show(AdView& view) {
    view.Show({.Placement = _placement, .Funnel = std::make_shared<Tracking::Funnel>(), .CoversGame = false});
}

void BannerController::OnEvent(const AdEvent& event) {
    const bool wasLoaded = IsLoaded();
    for (AdView* view : _views) {
        if (view->AdUnit().AdUnitId == event.unitId) view->OnEvent(event);
    }
    // Goes on only when the place changes from no ad to some ad. Later loads are picked up by the
    // timer or by the running showing. Updating first means that listeners to Loaded find the
    // place already filled where showing is allowed.
    if (wasLoaded || !IsLoaded()) return;
    if (_enabled) Update();
    Loaded.raise();
}

}  // namespace Kestrova::Ads

/*
 * Owns the loaders and views of the ad units and takes a request for an ad from the choice of a
 * unit to its showing. Full-screen units get a loader; the rest get a view and share one
 * controller per kind. InitializeAsync must succeed before anything can be shown. Present and
 * CanPresent both choose through FindReady, so they follow the same rules. Network events come in
 * through OnEvent and are handed on by unit id. While _present, the last ad begun, isn't
 * completed, further requests are refused.
 */
#include "ads/framework/ad_composition_root.h"

#include <algorithm>
#include <utility>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

namespace {

// The last pair ends with a comma too, because CustomData appends its funnel directly: {a, 1} and
// {b, 2} give "a:1,b:2,".
std::string WriteSegments(const std::vector<std::pair<std::string, std::string>>& segments) {
    std::string text;
    for (const auto& [key, value] : segments) text += key + ":" + value + ",";
    return text;
}

}  // namespace

void AdPluginCollection::OnError(const IAdPlugin& plugin, const char* operation, const engine::Error& error) {
    const std::string name = engine::classNameOf(plugin);
    AdLogEntry line{_logger, LogLevel::Error, "AdPluginError"};
    line.Add("Plugin", name).Attach(error).Write("Unhandled plugin exception at " + name + "." + operation);
}

// The order of the fields matters: the plug-in collection takes its logger from _logger, which
// must be set by then. Values hands out pointers into _units, so that list has to stay as it is
// afterwards.
AdCompositionRoot::AdCompositionRoot(platform::IAdMediation& network, Identity identity,
                                     std::vector<AdUnitDefinition> units, std::vector<IAdPlugin*> plugins,
                                     std::unique_ptr<Logging::ILogger> logger)
    : _identity(std::move(identity)),
      _units(std::move(units)),
      _logger(std::move(logger)),
      _plugins(std::move(plugins), *_logger),
      _context{network, _plugins, *_logger, _switches, WriteSegments(_identity.Segments)} {
    std::map<std::int32_t, std::vector<AdView*>> places;
    for (const AdUnitDefinition& unit : _units) {
        if (unit.Type->IsFullscreen) {
            _loaders[unit.AdUnitId] = std::make_unique<AdLoader>(unit, _context, _queue);
        } else {
            auto& view = _views[unit.AdUnitId] = std::make_unique<AdView>(unit, _context);
            places[unit.Type->Ordinal].push_back(view.get());
        }
    }
    for (auto& [ordinal, views] : places) {
        const AdUnitType& type = *views.front()->AdUnit().Type;
        _places.push_back(std::make_unique<BannerController>(
            std::move(views), &type == &AdUnitTypes::Banner ? "BannerBottom" : std::string(type.Id)));
    }
    _events = network.adEvent.subscribe([this](const AdEvent& event) { OnEvent(event); });
}

BannerController* AdCompositionRoot::FindController(const AdUnitType& type) const {
    const auto place =
        std::ranges::find_if(_places, [&](const auto& each) { return &each->Type() == &type; });
    return place == _places.end() ? nullptr : place->get();
}

// The task ends normally even when the network doesn't start. Callers notice it by CanPresent,
// which goes on refusing because _isInitialized stays false.
engine::Task<void> AdCompositionRoot::InitializeAsync() {
    engine::CompletionSource<bool> started;
    // Subscribed before initialize is called, as an answer given during that call would be missed
    // otherwise. OnStarted runs before the wait ends, so the bidder is told to start before the
    // first loads.
    _initialized = _context.Network.initialized.subscribe([this, started](bool isOk, const auto& adapters) {
        if (isOk) OnStarted(adapters);
        started.trySetResult(isOk);
    });
    std::vector<std::string> ids;
    for (const AdUnitDefinition& unit : _units) ids.push_back(unit.AdUnitId);
    _plugins.OnInitialize(*this);
    _context.Network.initialize(std::move(ids), _identity.UserId);
    const auto log = [this](LogLevel level, const char* event, const char* text) {
        if (AdLogEntry line{*_logger, level, event}) line.Add("AdProvider", ProviderId).Write(text);
    };
    log(LogLevel::Information, "AdInitialize", "Initializing");
    if (!co_await started.task()) {
        log(LogLevel::Error, "AdInitializeFailed", "Initialize failed: the network doesn't start.");
        co_return;
    }
    log(LogLevel::Information, "AdInitialized", "Initialized");
    _isInitialized = true;
    for (const AdUnitDefinition& unit : _units) {
        const auto loader = _loaders.find(unit.AdUnitId);
        if (loader == _loaders.end()) continue;
        // The others have ads without it.
        try {
            loader->second->Load();
        } catch (...) {
            const AdError error{-1, engine::Error::current().message(),
                                AdErrorCategories::UnhandledException};
            if (AdLogEntry line{*_logger, LogLevel::Error, "AdUnitInitializeFailed"})
                line.AddUnit(unit).AddError(error).Write("Initialize " + std::string(unit.AdUnitName()) +
                                                         " failed: " + error.ToString());
        }
    }
}

void AdCompositionRoot::OnStarted(const std::vector<platform::IAdMediation::NetworkAdapter>& adapters) {
    for (const auto& adapter : adapters) {
        AdLogEntry line{*_logger, LogLevel::Information, "AdNetworkAdapter"};
        if (!line) break;
        line.Add("NetworkName", adapter.networkName)
            .Add("ClassName", adapter.className)
            .Add("Version", adapter.version)
            .Add("Status", adapter.status)
            .Write("Network adapter " + adapter.networkName + " (" + adapter.className + " v" +
                   adapter.version + "): " + adapter.status);
    }
    // The loop above is left by break and not by return, because the bidder must be started even
    // when this log level is off.
    platform::IAdBidder* bidder = _identity.BidderAppId.empty() ? nullptr : _context.Network.bidder();
    if (bidder) bidder->initialize(_identity.BidderAppId);
}

// Events of views go to all controllers, without a choice by unit. For full-screen units, loading
// concerns the loader, and the rest goes to the last ad begun for that unit, even if it is over. A
// load event for an unknown unit is dropped silently; other kinds are logged as errors.
void AdCompositionRoot::OnEvent(const AdEvent& event) {
    if (_views.contains(event.unitId)) {
        for (const auto& place : _places) place->OnEvent(event);
        return;
    }
    const auto loader = _loaders.find(event.unitId);
    if (event.kind == AdEvent::Kind::Loaded || event.kind == AdEvent::Kind::LoadFailed) {
        if (loader != _loaders.end()) loader->second->OnEvent(event);
    } else if (loader == _loaders.end()) {
        if (AdLogEntry line{*_logger, LogLevel::Error, "AdUnitInvalid"})
            line.Write("Invalid ad unit " + event.unitId + " at " + HandlerOf(event.kind));
    } else if (const auto found = _presents.find(event.unitId); found != _presents.end()) {
        // The copy keeps the result alive if a listener starts another ad of this unit and Present
        // replaces the entry in the map.
        const std::shared_ptr<AdPresentResult> present = found->second;
        present->OnEvent(event);
    } else {
        _context.OnNothingShown(loader->second->AdUnit(), event.kind);
    }
}

const AdInfo* AdCompositionRoot::ReadyAd(const AdUnitDefinition& unit) const {
    if (unit.Type->IsFullscreen) {
        const auto loader = _loaders.find(unit.AdUnitId);
        return loader == _loaders.end() ? nullptr : loader->second->Peek();
    }
    const auto view = _views.find(unit.AdUnitId);
    return view == _views.end() || view->second->IsVisible() ? nullptr : view->second->Ad();
}

// No ad and an ad that brings in nothing both give 0, so the value can't tell whether a unit is
// ready; MayShow does that.
std::vector<AdUnitValue> AdCompositionRoot::Values() const {
    std::vector<AdUnitValue> values;
    values.reserve(_units.size());
    for (const AdUnitDefinition& unit : _units) {
        const AdInfo* ad = ReadyAd(unit);
        values.push_back({&unit, ad ? ad->Revenue : 0});
    }
    return values;
}

bool AdCompositionRoot::MayShow(const AdUnitDefinition& unit, const std::string& placement,
                                std::string& reason) const {
    const AdInfo* ad = ReadyAd(unit);
    if (!ad) reason = "Ad is not loaded";
    return ad && _switches.CanPresent(unit, placement, *ad, reason);
}

// Finds the best unit of the asked name first, then lets the bidding put others in front of it. If
// the asked unit is worth 0.02 and the bidding names only one worth 0.05 that may be shown, the
// result is that one, then the asked one. When no unit of the name can show, the bidding is asked
// by name alone.
std::vector<const AdUnitDefinition*> AdCompositionRoot::FindReady(std::string_view adUnitName,
                                                                  const std::string& placement,
                                                                  std::string& reason,
                                                                  AdOverrideInfo& asked) const {
    reason = !_isInitialized ? "Ad composition root is not initialized" : "Ad provider is busy";
    if (!_isInitialized || IsPresenting()) return {};
    const std::vector<AdUnitValue> units = Values();
    // Stands only if no unit has the name; a refusal in MayShow replaces it, and later refusals
    // replace earlier ones.
    reason = "Ad unit is not registered";
    AdUnitValue best;
    for (const AdUnitValue& unit : units) {
        if (unit.Unit->AdUnitName() != adUnitName || !MayShow(*unit.Unit, placement, reason)) continue;
        // Of equal values the later unit wins: with 0.01 and 0.01 the second replaces the first.
        if (!best.Unit || unit.Value >= best.Value) best = unit;
    }
    asked = {best.Unit, best.Value};
    std::vector<const AdUnitDefinition*> ready;
    std::string refusal;
    for (const AdUnitValue& unit :
         best.Unit ? _bidding.GetOverrides(best, units) : _bidding.GetOverrides(adUnitName, units)) {
        if (MayShow(*unit.Unit, placement, refusal)) ready.push_back(unit.Unit);
    }
    // The bidding may leave out the asked unit, which then goes last as a fallback.
    if (best.Unit && std::ranges::find(ready, best.Unit) == ready.end()) ready.push_back(best.Unit);
    return ready;
}

bool AdCompositionRoot::CanPresent(std::string_view adUnitName, const std::string& placement,
                                   std::string* reason, double* value) const {
    std::string refusal;
    AdOverrideInfo asked;
    const std::vector<const AdUnitDefinition*> ready = FindReady(adUnitName, placement, refusal, asked);
    if (value) *value = ready.empty() ? 0 : ReadyAd(*ready.front())->Revenue;
    // The text can be filled even on success, when one unit of the name was refused and another
    // wasn't, so it is emptied.
    if (reason) *reason = ready.empty() ? refusal : "";
    return !ready.empty();
}

// Failure reaches the caller in two ways: with nothing to show this throws at once, while ads that
// the network turns out not to have end in a failed task. Units are tried in FindReady's order
// until one is begun.
engine::Task<AdOutcome> AdCompositionRoot::Present(std::string_view adUnitName, std::string placement,
                                                   Tracking::FunnelPtr funnel, std::function<void()> earned) {
    std::string reason;
    AdOverrideInfo asked;
    const std::vector<const AdUnitDefinition*> ready = FindReady(adUnitName, placement, reason, asked);
    if (ready.empty()) {
        throw engine::Error::invalidOperation(std::string(adUnitName) + " cannot be presented: " + reason +
                                              ".");
    }
    if (!funnel) funnel = std::make_shared<Tracking::Funnel>();
    for (const AdUnitDefinition* unit : ready) {
        const bool isOverride = asked.OriginalAdUnit && asked.OriginalAdUnit->Type != unit->Type;
        AdPresentResult::Request request{placement, funnel, isOverride ? asked : AdOverrideInfo(), earned};
        if (!unit->Type->IsFullscreen) {
            _present = _views.find(unit->AdUnitId)->second->Show(std::move(request));
            return _present->Completion();
        }
        AdLoader* loader = _loaders.find(unit->AdUnitId)->second.get();
        // The ad leaves the loader before the network is asked. If the network isn't ready with
        // it, the loader starts anew and the next unit gets its turn.
        AdInfo ad = loader->Pop();
        if (!_context.Network.isReady(unit->Type->Format, unit->AdUnitId)) {
            if (AdLogEntry line{*_logger, LogLevel::Warning, "AdNotReady"})
                line.AddAd(*unit, ad).Write(NameOf(*unit) + " not ready");
            loader->Load();
            continue;
        }
        _present = std::make_shared<AdPresentResult>(*unit, std::move(request), std::move(ad), _context,
                                                     [loader] { loader->Load(); });
        // Entered before the show call, so that events raised during it find this result and not
        // the former one.
        const std::shared_ptr<AdPresentResult> former = std::exchange(_presents[unit->AdUnitId], _present);
        if (former) _present->SetFormerAd(former->Ad());
        // Held locally, because a listener may begin another ad and replace _present before
        // Completion is read.
        const std::shared_ptr<AdPresentResult> present = _present;
        // The lambda borrows locals, so it has to run before this method returns.
        present->Present([&] {
            _context.Network.show(unit->Type->Format, unit->AdUnitId, placement, _context.CustomData(funnel));
        });
        return present->Completion();
    }
    return engine::Task<AdOutcome>::fromError(
        AdError{-1, "Ad not ready", AdErrorCategories::AdNotReady}.Exception());
}

// Does nothing for a full-screen ad, whose unit isn't among the views.
void AdCompositionRoot::Dismiss() {
    if (!IsPresenting()) return;
    if (const auto view = _views.find(_present->AdUnit().AdUnitId); view != _views.end())
        view->second->Dismiss();
}

// _present stays set after its ad is over, so a test for null alone wouldn't do.
void AdCompositionRoot::OnQuit() {
    if (IsPresenting()) _present->OnQuit();
}

void AdCompositionRoot::OnPause(bool paused) {
    if (!IsPresenting()) return;
    paused ? _present->OnPause() : _present->OnResume();
}

}  // namespace Kestrova::Ads

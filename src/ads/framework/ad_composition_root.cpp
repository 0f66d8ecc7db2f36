#include "ads/framework/ad_composition_root.h"

#include <algorithm>
#include <utility>

#include "engine/base/async.h"
#include "engine/base/log.h"

namespace Kestrova::Ads {

using Logging::LogLevel;
using platform::AdEvent;

void BannerController::SetEnabled(bool enabled) {
    _enabled = enabled;
    Update();
}

void BannerController::Prepare() {
    if (!std::exchange(_isCreated, true)) _network.createView(_unit.Type->Format, _unit.AdUnitId);
}

void BannerController::Update() {
    const auto format = _unit.Type->Format;
    if (_enabled) Prepare();
    const bool shouldBeVisible = _enabled && _isLoaded;
    if (std::exchange(_isVisible, shouldBeVisible) == shouldBeVisible) return;
    if (shouldBeVisible) {
        _network.showView(format, _unit.AdUnitId, _placement, "");
    } else {
        _network.hideView(format, _unit.AdUnitId);
    }
}

void BannerController::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::LoadFailed && !_isLoaded) {
        _retry.Start(engine::TimeSpan::fromSeconds(64), [this] {
            _isCreated = false;
            Prepare();
        });
    }
    if (event.kind != AdEvent::Kind::Loaded || std::exchange(_isLoaded, true)) return;
    Update();
    Loaded.raise();
}

AdCompositionRoot::AdCompositionRoot(platform::IAdMediation& network, std::string userId,
                                     std::vector<AdUnitDefinition> units, std::vector<IAdPlugin*> plugins,
                                     std::unique_ptr<Logging::ILogger> logger)
    : _network(network),
      _userId(std::move(userId)),
      _units(std::move(units)),
      _plugins(std::move(plugins)),
      _logger(std::move(logger)) {
    for (const AdUnitDefinition& unit : _units) {
        if (unit.Type->IsFullscreen) {
            _loaders[unit.AdUnitId] = std::make_unique<AdLoader>(unit, _network, _queue, _plugins, *_logger);
        } else if (!FindView(*unit.Type)) {
            _views.push_back(std::make_unique<BannerController>(
                unit, unit.Type == &AdUnitTypes::Banner ? "BannerBottom" : std::string(unit.AdUnitName()), _network));
        }
    }
    // Networks answer from threads of their own.
    _events = _network.adEvent.subscribe([this](const AdEvent& event) {
        if (engine::isMainThread()) return OnEvent(event);
        engine::postToMain([this, alive = std::weak_ptr(_alive), event] {
            if (!alive.expired()) OnEvent(event);
        });
    });
}

BannerController* AdCompositionRoot::FindView(const AdUnitType& type) const {
    for (const auto& view : _views) {
        if (view->AdUnit().Type == &type) return view.get();
    }
    return nullptr;
}

engine::Task<void> AdCompositionRoot::InitializeAsync() {
    engine::CompletionSource<bool> started;
    _initialized = _network.initialized.subscribe([started](bool isOk, const auto&) { started.trySetResult(isOk); });
    std::vector<std::string> ids;
    for (const AdUnitDefinition& unit : _units) ids.push_back(unit.AdUnitId);
    _plugins.OnInitialize(*this);
    _network.initialize(std::move(ids), _userId);
    if (!co_await started.task()) {
        Logging::Error(*_logger, "Initialize failed: the network doesn't start.");
        co_return;
    }
    _isInitialized = true;
    for (const AdUnitDefinition& unit : _units) {
        if (const auto loader = _loaders.find(unit.AdUnitId); loader != _loaders.end()) loader->second->Load();
    }
}

void AdCompositionRoot::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::Loaded || event.kind == AdEvent::Kind::LoadFailed) {
        for (const auto& view : _views) {
            if (view->AdUnit().AdUnitId == event.unitId) view->OnEvent(event);
        }
        if (const auto loader = _loaders.find(event.unitId); loader != _loaders.end()) {
            loader->second->OnEvent(event);
        }
    } else if (_present && _present->AdUnit().AdUnitId == event.unitId) {
        const std::shared_ptr<AdPresentResult> present = _present;
        present->OnEvent(event);
    }
}

std::vector<const AdLoader*> AdCompositionRoot::Loaders() const {
    std::vector<const AdLoader*> loaders;
    for (const AdUnitDefinition& unit : _units) {
        const auto loader = _loaders.find(unit.AdUnitId);
        if (loader != _loaders.end()) loaders.push_back(loader->second.get());
    }
    return loaders;
}

const AdInfo* AdCompositionRoot::ShownBy(const AdLoader& loader) const {
    return IsPresenting() && &_present->AdUnit() == &loader.AdUnit() ? &_present->Ad() : nullptr;
}

std::vector<AdUnitValue> AdCompositionRoot::Values() const {
    std::vector<AdUnitValue> values;
    for (const AdUnitDefinition& unit : _units) {
        const auto loader = _loaders.find(unit.AdUnitId);
        const AdInfo* ad = loader == _loaders.end() ? nullptr : loader->second->Peek();
        values.push_back({&unit, ad ? ad->Revenue : 0});
    }
    return values;
}

std::vector<AdLoader*> AdCompositionRoot::FindReady(std::string_view adUnitName, std::string& reason,
                                                    AdOverrideInfo& asked) const {
    reason = !_isInitialized ? "Ad composition root is not initialized" : "Ad provider is busy";
    if (!_isInitialized || IsPresenting()) return {};
    const std::vector<AdUnitValue> units = Values();
    const auto readyLoader = [this](const AdUnitDefinition& unit) -> AdLoader* {
        const auto loader = _loaders.find(unit.AdUnitId);
        return loader != _loaders.end() && loader->second->Peek() ? loader->second.get() : nullptr;
    };
    reason = "Ad unit is not registered";
    AdUnitValue best;
    for (const AdUnitValue& unit : units) {
        if (unit.Unit->AdUnitName() != adUnitName) continue;
        if (!readyLoader(*unit.Unit)) {
            reason = "Ad is not loaded";
        } else if (!best.Unit || unit.Value >= best.Value) {
            best = unit;
        }
    }
    asked = {best.Unit, best.Value};
    std::vector<AdLoader*> ready;
    for (const AdUnitValue& unit : best.Unit ? _bidding.GetOverrides(best, units) : _bidding.GetOverrides(adUnitName, units)) {
        if (AdLoader* loader = readyLoader(*unit.Unit)) ready.push_back(loader);
    }
    AdLoader* own = best.Unit ? readyLoader(*best.Unit) : nullptr;
    if (own && std::ranges::find(ready, own) == ready.end()) ready.push_back(own);
    return ready;
}

bool AdCompositionRoot::CanPresent(std::string_view adUnitName, std::string* reason, double* value) const {
    std::string refusal;
    AdOverrideInfo asked;
    const std::vector<AdLoader*> ready = FindReady(adUnitName, refusal, asked);
    if (value) *value = ready.empty() ? 0 : ready.front()->Peek()->Revenue;
    if (reason) *reason = ready.empty() ? refusal : "";
    return !ready.empty();
}

engine::Task<AdOutcome> AdCompositionRoot::Present(std::string_view adUnitName, std::string placement,
                                                   Tracking::FunnelPtr funnel) {
    std::string reason;
    AdOverrideInfo asked;
    const std::vector<AdLoader*> ready = FindReady(adUnitName, reason, asked);
    if (ready.empty()) {
        throw engine::Error::invalidOperation(std::string(adUnitName) + " cannot be presented: " + reason + ".");
    }
    for (AdLoader* loader : ready) {
        const AdUnitDefinition& unit = loader->AdUnit();
        AdInfo ad = loader->Pop();
        if (!_network.isReady(unit.Type->Format, unit.AdUnitId)) {
            loader->Load();
            continue;
        }
        const bool isOverride = asked.OriginalAdUnit && asked.OriginalAdUnit->Type != unit.Type;
        _present = std::make_shared<AdPresentResult>(
            unit,
            AdPresentResult::Request{placement, funnel ? funnel : std::make_shared<Tracking::Funnel>(),
                                     isOverride ? asked : AdOverrideInfo()},
            std::move(ad), _plugins, *_logger, [loader] { loader->Load(); });
        const std::shared_ptr<AdPresentResult> present = _present;
        present->Present([&] { _network.show(unit.Type->Format, unit.AdUnitId, placement, ""); });
        return present->Completion();
    }
    return engine::Task<AdOutcome>::fromError(AdError{-1, "Ad not ready", AdErrorCategories::AdNotReady}.Exception());
}

void AdCompositionRoot::OnQuit() {
    if (IsPresenting()) _present->OnQuit();
}

void AdCompositionRoot::OnPause(bool paused) {
    if (!IsPresenting()) return;
    paused ? _present->OnPause() : _present->OnResume();
}

}  // namespace Kestrova::Ads

#include "ads/framework/ad_composition_root.h"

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

void BannerController::Update() {
    const auto format = _unit.Type->Format;
    if (_enabled && !_isCreated) {
        _isCreated = true;
        _network.createView(format, _unit.AdUnitId);
    }
    const bool shouldBeVisible = _enabled && _isLoaded;
    if (std::exchange(_isVisible, shouldBeVisible) == shouldBeVisible) return;
    if (shouldBeVisible) {
        _network.showView(format, _unit.AdUnitId, "BannerBottom", "");
    } else {
        _network.hideView(format, _unit.AdUnitId);
    }
}

void BannerController::OnEvent(const AdEvent& event) {
    if (event.kind == AdEvent::Kind::LoadFailed && !_isLoaded) {
        _retry.Start(engine::TimeSpan::fromSeconds(64), [this] {
            _isCreated = false;
            Update();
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
        } else if (!_banner) {
            _banner = std::make_unique<BannerController>(unit, _network);
        }
    }
    _events = _network.adEvent.subscribe([this](const AdEvent& event) { OnEvent(event); });
}

engine::Task<void> AdCompositionRoot::InitializeAsync() {
    engine::CompletionSource<bool> started;
    _initialized = _network.initialized.subscribe([started](bool isOk, const auto&) { started.trySetResult(isOk); });
    std::vector<std::string> ids;
    for (const AdUnitDefinition& unit : _units) ids.push_back(unit.AdUnitId);
    _plugins.OnInitialize();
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
        if (event.format == platform::AdFormat::Banner) {
            if (_banner) _banner->OnEvent(event);
        } else if (const auto loader = _loaders.find(event.unitId); loader != _loaders.end()) {
            loader->second->OnEvent(event);
        }
    } else if (_present && _present->AdUnit().AdUnitId == event.unitId) {
        const std::shared_ptr<AdPresentResult> present = _present;
        present->OnEvent(event);
    }
}

AdLoader* AdCompositionRoot::FindBest(std::string_view adUnitName, std::string& reason) const {
    reason = !_isInitialized  ? "Ad composition root is not initialized"
             : IsPresenting() ? "Ad provider is busy"
                              : "Ad unit is not registered";
    if (!_isInitialized || IsPresenting()) return nullptr;
    AdLoader* best = nullptr;
    for (const AdUnitDefinition& unit : _units) {
        if (unit.AdUnitName() != adUnitName) continue;
        const auto found = _loaders.find(unit.AdUnitId);
        AdLoader* loader = found == _loaders.end() ? nullptr : found->second.get();
        if (!loader || !loader->Peek()) {
            if (!best) reason = "Ad is not loaded";
        } else if (!best || loader->Peek()->Revenue >= best->Peek()->Revenue) {
            best = loader;
        }
    }
    return best;
}

bool AdCompositionRoot::CanPresent(std::string_view adUnitName, std::string* reason, double* value) const {
    std::string refusal;
    const AdLoader* best = FindBest(adUnitName, refusal);
    if (value) *value = best ? best->Peek()->Revenue : 0;
    if (reason) *reason = best ? "" : refusal;
    return best != nullptr;
}

engine::Task<bool> AdCompositionRoot::Present(std::string_view adUnitName, std::string placement) {
    std::string reason;
    AdLoader* loader = FindBest(adUnitName, reason);
    if (!loader) {
        throw engine::Error::invalidOperation(std::string(adUnitName) + " cannot be presented: " + reason + ".");
    }
    const AdUnitDefinition& unit = loader->AdUnit();
    AdInfo ad = loader->Pop();
    if (!_network.isReady(unit.Type->Format, unit.AdUnitId)) {
        loader->Load();
        return engine::Task<bool>::fromError(
            AdError{-1, "Ad not ready", AdErrorCategories::AdNotReady}.Exception());
    }
    _present = std::make_shared<AdPresentResult>(unit, placement, std::move(ad), _plugins, *_logger,
                                                 [loader] { loader->Load(); });
    const std::shared_ptr<AdPresentResult> present = _present;
    present->Present([&] { _network.show(unit.Type->Format, unit.AdUnitId, placement, ""); });
    return present->Completion();
}

void AdCompositionRoot::OnPause(bool paused) {
    if (!IsPresenting()) return;
    paused ? _present->OnPause() : _present->OnResume();
}

}  // namespace Kestrova::Ads

#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ads/framework/ad_loader.h"
#include "ads/framework/ad_present_result.h"
#include "engine/base/object.h"

namespace Kestrova::Ads {

// Passes everything on to all plug-ins.
class AdPluginCollection final : public IAdPlugin {
public:
    explicit AdPluginCollection(std::vector<IAdPlugin*> plugins) : _plugins(std::move(plugins)) {}
    void OnInitialize(const IAdUnits& units) override { Call(&IAdPlugin::OnInitialize, units); }
    void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) override { Call(&IAdPlugin::OnAdLoaded, unit, ad); }
    void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                        const AdError& error) override {
        Call(&IAdPlugin::OnAdLoadFailed, unit, funnel, error);
    }
    void OnAdPresentStarted(const AdPresentResult& present) override { Call(&IAdPlugin::OnAdPresentStarted, present); }
    void OnAdPresented(const AdPresentResult& present) override { Call(&IAdPlugin::OnAdPresented, present); }
    void OnAdClicked(const AdPresentResult& present) override { Call(&IAdPlugin::OnAdClicked, present); }
    void OnAdPaid(const AdPresentResult& present) override { Call(&IAdPlugin::OnAdPaid, present); }
    void OnAdDismissed(const AdPresentResult& present) override { Call(&IAdPlugin::OnAdDismissed, present); }
    void OnAdPresentFailed(const AdPresentResult& present, const AdError& error) override {
        Call(&IAdPlugin::OnAdPresentFailed, present, error);
    }
    void OnAdPresentCompleted(const AdPresentResult& present) override {
        Call(&IAdPlugin::OnAdPresentCompleted, present);
    }

private:
    template <class Operation, class... Args>
    void Call(Operation operation, const Args&... args) {
        for (IAdPlugin* plugin : _plugins) engine::guarded("Ad plug-in", [&] { (plugin->*operation)(args...); });
    }
    std::vector<IAdPlugin*> _plugins;
};

// An ad that stays in a place of the screen, such as the banner at the lower edge: it is there whenever it is wanted and
// the network has one.
class BannerController final {
public:
    BannerController(const AdUnitDefinition& unit, std::string placement, platform::IAdMediation& network)
        : _unit(unit), _placement(std::move(placement)), _network(network) {}
    const AdUnitDefinition& AdUnit() const { return _unit; }
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    // Has the network load one, without showing it.
    void Prepare();
    bool IsLoaded() const { return _isLoaded; }
    bool IsVisible() const { return _isVisible; }
    // The network has a banner now.
    engine::Event<> Loaded;

private:
    friend class AdCompositionRoot;
    void OnEvent(const platform::AdEvent& event);
    void Update();

    const AdUnitDefinition& _unit;
    const std::string _placement;
    platform::IAdMediation& _network;
    bool _enabled = false, _isCreated = false, _isLoaded = false, _isVisible = false;
    AdTimer _retry;
};

// All units of the network, and the one way to show their ads. Only one full-screen ad is shown at a time.
class AdCompositionRoot final : public engine::Object, public IAdUnits {
public:
    AdCompositionRoot(platform::IAdMediation& network, std::string userId, std::vector<AdUnitDefinition> units,
                      std::vector<IAdPlugin*> plugins, std::unique_ptr<Logging::ILogger> logger);

    engine::Task<void> InitializeAsync();
    // Which kinds may be shown in place of others.
    HighestValueBiddingProvider& Bidding() { return _bidding; }
    // `value` becomes what the ad brings in. A refusal has its reason.
    bool CanPresent(std::string_view adUnitName, std::string* reason = nullptr, double* value = nullptr) const;
    // Of the ads that are ready, the one that brings in most. Fails when there is none.
    engine::Task<AdOutcome> Present(std::string_view adUnitName, std::string placement, Tracking::FunnelPtr funnel = {});
    BannerController* TryGetBannerController() const { return FindView(AdUnitTypes::Banner); }
    BannerController* TryGetMRecController() const { return FindView(AdUnitTypes::MRec); }
    BannerController* TryGetAudioIconController() const { return FindView(AdUnitTypes::AudioIcon); }
    bool IsPresenting() const { return _present && !_present->IsCompleted(); }
    std::vector<AdUnitValue> Values() const override;
    // Of the full-screen units, in their order; and what the loader's unit shows now, or none.
    std::vector<const AdLoader*> Loaders() const;
    const AdInfo* ShownBy(const AdLoader& loader) const;
    void OnPause(bool paused);
    // The game is closing.
    void OnQuit();

private:
    // The loaders that could show the ad now, the best first; their ads are there.
    std::vector<AdLoader*> FindReady(std::string_view adUnitName, std::string& reason, AdOverrideInfo& asked) const;
    BannerController* FindView(const AdUnitType& type) const;
    void OnEvent(const platform::AdEvent& event);

    platform::IAdMediation& _network;
    const std::string _userId;
    const std::vector<AdUnitDefinition> _units;
    AdPluginCollection _plugins;
    const std::unique_ptr<Logging::ILogger> _logger;
    AdLoadQueue _queue;
    std::map<std::string, std::unique_ptr<AdLoader>> _loaders;  // by the network's id
    std::vector<std::unique_ptr<BannerController>> _views;
    HighestValueBiddingProvider _bidding;
    std::shared_ptr<AdPresentResult> _present;  // the last one
    bool _isInitialized = false;
    const std::shared_ptr<int> _alive = std::make_shared<int>(0);
    engine::Subscription _events, _initialized;
};

}  // namespace Kestrova::Ads

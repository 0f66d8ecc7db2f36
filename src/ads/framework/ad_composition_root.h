#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ads/framework/ad_loader.h"
#include "ads/framework/ad_view.h"
#include "engine/base/object.h"

namespace Kestrova::Ads {

// Passes everything on to all plug-ins.
class AdPluginCollection final : public IAdPlugin {
public:
    AdPluginCollection(std::vector<IAdPlugin*> plugins, Logging::ILogger& logger)
        : _plugins(std::move(plugins)), _logger(logger) {}
    void OnInitialize(const IAdUnits& units) override {
        Call("OnInitialize", &IAdPlugin::OnInitialize, units);
    }
    void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) override {
        Call("OnAdLoaded", &IAdPlugin::OnAdLoaded, unit, ad);
    }
    void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                        const AdError& error) override {
        Call("OnAdLoadFailed", &IAdPlugin::OnAdLoadFailed, unit, funnel, error);
    }
    void OnAdPresentStarted(const AdPresentResult& present) override {
        Call("OnAdPresentStarted", &IAdPlugin::OnAdPresentStarted, present);
    }
    void OnAdPresented(const AdPresentResult& present) override {
        Call("OnAdPresented", &IAdPlugin::OnAdPresented, present);
    }
    void OnAdClicked(const AdPresentResult& present) override {
        Call("OnAdClicked", &IAdPlugin::OnAdClicked, present);
    }
    void OnAdPaid(const AdPresentResult& present) override {
        Call("OnAdPaid", &IAdPlugin::OnAdPaid, present);
    }
    void OnAdDismissed(const AdPresentResult& present) override {
        Call("OnAdDismissed", &IAdPlugin::OnAdDismissed, present);
    }
    void OnAdPresentFailed(const AdPresentResult& present, const AdError& error) override {
        Call("OnAdPresentFailed", &IAdPlugin::OnAdPresentFailed, present, error);
    }
    void OnAdPresentCompleted(const AdPresentResult& present) override {
        Call("OnAdPresentCompleted", &IAdPlugin::OnAdPresentCompleted, present);
    }

private:
    template <class Operation, class... Args>
    void Call(const char* name, Operation operation, const Args&... args) {
        for (IAdPlugin* plugin : _plugins) {
            try {
                (plugin->*operation)(args...);
            } catch (...) {
                OnError(*plugin, name, engine::Error::current());
            }
        }
    }
    void OnError(const IAdPlugin& plugin, const char* operation, const engine::Error& error);

    std::vector<IAdPlugin*> _plugins;
    Logging::ILogger& _logger;
};

// All units of the network, and the one way to show their ads. Only one ad at a time covers the game.
class AdCompositionRoot final : public engine::Object, public IAdUnits {
public:
    // What the network hears of the game and its player.
    struct Identity {
        std::string UserId;
        std::vector<std::pair<std::string, std::string>> Segments;
        std::string BidderAppId;  // of the game at the market that bids; empty for none
    };
    AdCompositionRoot(platform::IAdMediation& network, Identity identity, std::vector<AdUnitDefinition> units,
                      std::vector<IAdPlugin*> plugins, std::unique_ptr<Logging::ILogger> logger);

    engine::Task<void> InitializeAsync();
    // Which kinds may be shown in place of others.
    HighestValueBiddingProvider& Bidding() { return _bidding; }
    // What keeps units from being shown.
    AdUnitSwitches& Switches() { return _switches; }
    // `value` becomes what the ad brings in. A refusal has its reason.
    bool CanPresent(std::string_view adUnitName, const std::string& placement, std::string* reason = nullptr,
                    double* value = nullptr) const;
    // Of the ads that are ready, the one that brings in most. Fails when there is none.
    engine::Task<AdOutcome> Present(std::string_view adUnitName, std::string placement,
                                    Tracking::FunnelPtr funnel = {}, std::function<void()> earned = {});
    // None where the network has no units of the kind.
    BannerController* FindController(const AdUnitType& type) const;
    // Takes away an ad that covers the game and that the network leaves there.
    void Dismiss();
    bool IsPresenting() const { return _present && !_present->IsCompleted(); }
    std::vector<AdUnitValue> Values() const override;
    // For testers: how each unit stands.
    struct UnitState {
        const AdUnitDefinition* Unit = nullptr;
        const AdInfo* Ad = nullptr;  // that is seen, or that waits for it
        bool IsShown = false;
        AdLoadStates LoadState = AdLoadStates::Auto;
    };
    std::vector<UnitState> States() const;
    void OnPause(bool paused);
    // The game is closing.
    void OnQuit();

private:
    // The units that could show the ad now, the best first; their ads are there.
    std::vector<const AdUnitDefinition*> FindReady(std::string_view adUnitName, const std::string& placement,
                                                   std::string& reason, AdOverrideInfo& asked) const;
    const AdInfo* ReadyAd(const AdUnitDefinition& unit) const;
    bool MayShow(const AdUnitDefinition& unit, const std::string& placement, std::string& reason) const;
    void OnStarted(const std::vector<platform::IAdMediation::NetworkAdapter>& adapters);
    void OnEvent(const platform::AdEvent& event);

    const Identity _identity;
    const std::vector<AdUnitDefinition> _units;
    const std::unique_ptr<Logging::ILogger> _logger;
    AdPluginCollection _plugins;
    AdUnitSwitches _switches;
    const AdContext _context;
    AdLoadQueue _queue;
    // By the network's id: units with full-screen ads, and the others.
    std::map<std::string, std::unique_ptr<AdLoader>, std::less<>> _loaders;
    std::map<std::string, std::unique_ptr<AdView>, std::less<>> _views;
    std::vector<std::unique_ptr<BannerController>> _places;
    HighestValueBiddingProvider _bidding;
    std::shared_ptr<AdPresentResult> _present;  // the last one that covered the game
    // The last one of each full-screen unit: networks may have more to tell when it is over.
    std::map<std::string, std::shared_ptr<AdPresentResult>, std::less<>> _presents;
    bool _isInitialized = false;
    engine::Subscription _events, _initialized;
};

}  // namespace Kestrova::Ads

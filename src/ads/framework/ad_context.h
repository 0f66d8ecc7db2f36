#pragma once

#include <string>

#include "ads/framework/ad_log.h"
#include "ads/framework/ad_plugin.h"
#include "ads/framework/ad_switch.h"

namespace Kestrova::Ads {

// One try to load an ad for a unit.
struct AdLoadRequest {
    const AdUnitDefinition& Unit;
    Tracking::FunnelPtr Funnel;
    int RetryAttempt = 0;  // 0 for the first one

    // In a night without ads, the log tells of the first tries and of one in an hour.
    bool IsWorthLogging() const { return RetryAttempt < 10 || RetryAttempt % 60 == 0; }
};

// The operation of the game that an answer of the network reaches, as logs name it.
const char* HandlerOf(platform::AdEvent::Kind kind);

// What all units share.
struct AdContext {
    platform::IAdMediation& Network;
    IAdPlugin& Plugins;
    Logging::ILogger& Logger;
    const AdUnitSwitches& Switches;
    // What the network hears of the player, as "key:value,key:value,".
    std::string Segments;

    // Goes along with each request to show an ad.
    std::string CustomData(const Tracking::FunnelPtr& funnel) const;

    // The log hears of each step of a load, and plug-ins how it has ended.
    void OnAdLoadStarted(const AdLoadRequest& request) const;
    void OnAdLoaded(const AdLoadRequest& request, const AdInfo& ad) const;
    void OnAdLoadFailed(const AdLoadRequest& request, const AdError& error) const;
    // The network has taken it back.
    void OnAdUnloaded(const AdUnitDefinition& unit, const AdInfo& ad) const;
    void OnLoadCooldown(const AdLoadRequest& request, engine::TimeSpan cooldown) const;
    void OnLoadingStopped(const AdLoadRequest& request, const std::string& reason) const;
    // The network tells something of a unit that was never shown.
    void OnNothingShown(const AdUnitDefinition& unit, platform::AdEvent::Kind kind) const;
};

}  // namespace Kestrova::Ads

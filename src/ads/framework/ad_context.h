#pragma once

#include <string>

#include "ads/framework/ad_plugin.h"
#include "core/api/logging.h"

namespace Kestrova::Ads {

// What all units share.
struct AdContext {
    platform::IAdMediation& Network;
    IAdPlugin& Plugins;
    Logging::ILogger& Logger;
    // What the network hears of the player, as "key:value,key:value,".
    std::string Segments;

    // Goes along with each request to show an ad.
    std::string CustomData(const Tracking::FunnelPtr& funnel) const;

    // Log and plug-ins hear how a load has ended.
    void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) const;
    void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel, int attempt,
                        const AdError& error) const;
    void OnLoadingStopped(const AdUnitDefinition& unit, const std::string& reason) const;
};

}  // namespace Kestrova::Ads

#pragma once

#include "ads/framework/ad_values.h"

namespace Kestrova::Ads {

class AdPresentResult;

// Hears what happens to ads. One that fails disturbs nobody.
class IAdPlugin {
public:
    virtual ~IAdPlugin() = default;
    virtual void OnInitialize() {}
    virtual void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) {}
    virtual void OnAdLoadFailed(const AdUnitDefinition& unit, const AdError& error) {}
    virtual void OnAdPresentStarted(const AdPresentResult& present) {}
    virtual void OnAdPaid(const AdPresentResult& present) {}
    virtual void OnAdDismissed(const AdPresentResult& present) {}
    virtual void OnAdPresentFailed(const AdPresentResult& present, const AdError& error) {}
    // Follows every start, however the ad ended.
    virtual void OnAdPresentCompleted(const AdPresentResult& present) {}
};

}  // namespace Kestrova::Ads

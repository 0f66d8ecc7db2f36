#pragma once

#include <vector>

#include "ads/framework/bidding.h"

namespace Kestrova::Ads {

class AdPresentResult;

// All units with what they are worth now.
class IAdUnits {
public:
    virtual ~IAdUnits() = default;
    virtual std::vector<AdUnitValue> Values() const = 0;
};

// Hears what happens to ads. One that fails disturbs nobody.
class IAdPlugin {
public:
    virtual ~IAdPlugin() = default;
    virtual void OnInitialize(const IAdUnits& units) {}
    virtual void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) {}
    // `funnel` is that of the request.
    virtual void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                                const AdError& error) {}
    virtual void OnAdPresentStarted(const AdPresentResult& present) {}
    virtual void OnAdPresented(const AdPresentResult& present) {}
    virtual void OnAdClicked(const AdPresentResult& present) {}
    virtual void OnAdPaid(const AdPresentResult& present) {}
    virtual void OnAdDismissed(const AdPresentResult& present) {}
    virtual void OnAdPresentFailed(const AdPresentResult& present, const AdError& error) {}
    // Follows every start, however the ad ended.
    virtual void OnAdPresentCompleted(const AdPresentResult& present) {}
};

}  // namespace Kestrova::Ads

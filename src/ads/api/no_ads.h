#pragma once

#include "core/api/message.h"

namespace Kestrova::Tillwick {

// Whether the player has bought freedom from advertising.
class INoAdsStatus {
public:
    virtual ~INoAdsStatus() = default;
    virtual bool IsNoAdsActive() const = 0;
};

// The player has got or lost an item that frees him from ads.
struct NoAdsStatusChangedMessage final : Messaging::Message {
    NoAdsStatusChangedMessage(bool haveNoAds, bool haveNoInterstitials)
        : HaveNoAds(haveNoAds), HaveNoInterstitials(haveNoInterstitials) {}
    std::string ToString() const override {
        return ClassName() + "(HaveNoAds=" + (HaveNoAds ? "True" : "False") +
               " HaveNoInterstitials=" + (HaveNoInterstitials ? "True" : "False") + ")";
    }
    bool HaveAnyNoAds() const { return HaveNoAds || HaveNoInterstitials; }

    const bool HaveNoAds, HaveNoInterstitials;
};

}  // namespace Kestrova::Tillwick

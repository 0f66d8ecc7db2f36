#pragma once

#include "core/api/message.h"

namespace Kestrova::Tillwick {

class INoAdsStatus {
public:
    virtual ~INoAdsStatus() = default;
    // Whether the player is free from advertising: he has bought that, or there is none.
    virtual bool IsNoAdsActive() const = 0;
    // Whether there is anything to be freed from. Nobody offers or praises freedom from ads otherwise.
    virtual bool HasAds() const = 0;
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

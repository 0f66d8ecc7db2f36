#pragma once

namespace Kestrova::Tillwick {

// Whether the player has bought freedom from advertising.
class INoAdsStatus {
public:
    virtual ~INoAdsStatus() = default;
    virtual bool IsNoAdsActive() const = 0;
};

}  // namespace Kestrova::Tillwick

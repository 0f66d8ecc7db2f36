#pragma once

namespace Kestrova::Tillwick {

class IRollingShopFeature {
public:
    virtual ~IRollingShopFeature() = default;
    // A campaign runs, and one of its slots offers something for nothing, not even a video.
    virtual bool HasFreeOffer() const = 0;
};

}  // namespace Kestrova::Tillwick

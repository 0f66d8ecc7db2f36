#pragma once

#include <cstdint>

namespace Kestrova::RollingBanners {

// What a banner may lead to.
class IRollingBannersOffer {
public:
    virtual ~IRollingBannersOffer() = default;
    // Whether the player could see it now. 0 is for any.
    virtual bool IsOfferAvailable(std::int32_t id) = 0;
};

}  // namespace Kestrova::RollingBanners

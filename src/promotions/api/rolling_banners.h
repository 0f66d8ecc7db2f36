#pragma once

namespace Kestrova::Tillwick {

class IRollingBanners {
public:
    virtual ~IRollingBanners() = default;
    // There is something to be shown after the level that was just won.
    virtual bool HasBanners() = 0;
};

}  // namespace Kestrova::Tillwick

#pragma once

#include <optional>
#include <string>

#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// What restoring a location pays.
class ILocationRewardFeature {
public:
    virtual ~ILocationRewardFeature() = default;
    // None when there is nothing for it now.
    virtual std::optional<SkuBundle> TryGetRewardBundle(const std::string& locationId) = 0;
};

}  // namespace Kestrova::Tillwick

#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// What restoring a location pays. It is owed from the moment in which the location is complete, stands in the save, and
// is handed out when the player collects it, be it after a restart.
class ILocationRewardFeature {
public:
    virtual ~ILocationRewardFeature() = default;
    // None when there is nothing for it now.
    virtual std::optional<SkuBundle> TryGetRewardBundle(const std::string& locationId) = 0;
    // The location, or a part of it, is complete.
    virtual void Owe(const std::string& locationId) = 0;
    // The locations whose reward hasn't been collected, one that has several twice.
    virtual std::vector<std::string> OwedLocations() const = 0;
    // What the next `Pay` hands out; none when nothing is owed.
    virtual std::optional<SkuBundle> OwedReward(const std::string& locationId) const = 0;
    virtual std::optional<SkuBundle> Pay(const std::string& locationId,
                                         const Tracking::FunnelPtr& funnel) = 0;
};

}  // namespace Kestrova::Tillwick

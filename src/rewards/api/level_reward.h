#pragma once

#include <cstdint>
#include <functional>

#include "core/api/funnel.h"

namespace Kestrova::Tillwick {

// A reward for a video after some levels.
class ILevelRewardFeature {
public:
    virtual ~ILevelRewardFeature() = default;
    // Whether the player could have it now. The number stands for nothing here.
    virtual bool IsOfferAvailable(std::int32_t id) = 0;
    // Shows the video, and then pays. `rewarded` runs only when it has.
    virtual void Watch(const Tracking::FunnelPtr& funnel, std::function<void()> rewarded) = 0;
};

}  // namespace Kestrova::Tillwick

#pragma once

#include <cstdint>

#include "core/api/funnel.h"

namespace Kestrova::Tillwick {

// A reward for a video after some levels.
class ILevelRewardFeature {
public:
    virtual ~ILevelRewardFeature() = default;
    // Whether the player could have it now. The number stands for nothing here.
    virtual bool IsOfferAvailable(std::int32_t id) = 0;
    // Shows the video, and then pays.
    virtual void Watch(const Tracking::FunnelPtr& funnel) = 0;
};

}  // namespace Kestrova::Tillwick

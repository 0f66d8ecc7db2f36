#pragma once

#include <cstdint>

#include "core/api/funnel.h"

namespace Kestrova::Tillwick {

// Messages that the configuration brings, each known by its number.
class IInAppMessages {
public:
    virtual ~IInAppMessages() = default;
    // At once, beside the queue of placements. Nothing happens when there is no such message now.
    virtual void RunImmediate(std::int32_t id, Tracking::FunnelPtr funnel, bool allowClosure) = 0;
};

}  // namespace Kestrova::Tillwick

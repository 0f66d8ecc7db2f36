#pragma once

#include <cstdint>
#include <functional>

#include "core/api/funnel.h"

namespace Kestrova::Tillwick {

// Messages that the configuration brings, each known by its number.
class IInAppMessages {
public:
    virtual ~IInAppMessages() = default;
    // There is one for the player now, whose reward he hasn't had.
    virtual bool HasActiveInApp(std::int32_t id) const = 0;
    // At once, beside the queue of placements. Nothing happens when there is no such message now.
    virtual void RunImmediate(std::int32_t id, Tracking::FunnelPtr funnel, bool allowClosure) = 0;
    // When its turn has come; its button calls. False when there is no such message now.
    virtual bool Run(std::int32_t id, Tracking::FunnelPtr funnel, std::function<void()> onClicked) = 0;
};

}  // namespace Kestrova::Tillwick

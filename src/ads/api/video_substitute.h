#pragma once

#include <optional>
#include <string>

#include "engine/base/task.h"

namespace Kestrova::Tillwick {

// What the player may do for his reward in place of a video that brings in little.
class IVideoSubstitute {
public:
    virtual ~IVideoSubstitute() = default;
    // Ends with whether he has earned the reward. None when the video should play; `value` is what it brings in.
    virtual std::optional<engine::Task<bool>> TryOffer(const std::string& placement,
                                                       const std::string& sender, double value) = 0;
};

}  // namespace Kestrova::Tillwick

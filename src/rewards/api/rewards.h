#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// The features that reward playing over days, and what they offer to levels.
void AddRewardFeatures(IServiceCollection& services);

}  // namespace Kestrova::Tillwick

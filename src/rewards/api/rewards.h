#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// The features that reward playing over days, and what they offer to levels.
void AddRewardFeatures(IServiceCollection& services);
// The daily bonus opens after what other features have to show: call it after theirs.
void AddDailyBonusPlacements(IServiceCollection& services);
void registerRewardTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick

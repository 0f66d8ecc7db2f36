#pragma once

#include "data/api/configuration.h"
#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// Letter tiles, words of praise, and the levels themselves.
void AddPuzzleFeatures(IServiceCollection& services, const IConfiguration& configuration);

}  // namespace Kestrova::Tillwick

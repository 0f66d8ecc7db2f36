#pragma once

#include <string>

#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// Fills in what an address outside of the game wants to know of its visitor: "{uid}", "{level}", "{task}", "{coins}",
// "{shovels}", "{p}" for who has paid, and the device's ids "{gaid}", "{asid}", "{idfa}" and "{idfv}".
std::string UpdateUrlParams(std::string url, IServiceProvider& services);

}  // namespace Kestrova::Tillwick

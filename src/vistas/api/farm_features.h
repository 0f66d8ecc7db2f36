#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::Vistas {

// What the farms need while the game runs, also where none is on screen.
void AddFarmFeatures(IServiceCollection& services);

}  // namespace Kestrova::Vistas

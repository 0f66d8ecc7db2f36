#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// The services of the level's screen that outlive it: the player's lives, and the boosters that he chooses before a level.
void AddLevelHud(IServiceCollection& services);

}  // namespace Kestrova::Tillwick

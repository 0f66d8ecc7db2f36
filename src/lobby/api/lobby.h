#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

void AddLobby(IServiceCollection& services);

// What the lobby has to show at the moments of the game's flow. Once, after the placements have their names.
void RegisterLobbyPlacements(PlacementCollection& placements);

}  // namespace Kestrova::Tillwick

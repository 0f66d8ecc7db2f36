#pragma once

namespace Kestrova::Tillwick {

class PlacementCollection;

// What the lobby has to show at the moments of the game's flow. Once, after the placements have their names.
void RegisterLobbyPlacements(PlacementCollection& placements);

}  // namespace Kestrova::Tillwick

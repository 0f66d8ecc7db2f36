/*
 * Hands the shared placement collection to four action classes, in the order written, so that each
 * can register what it brings to the farm's screen.
 */
#include "lobby/api/lobby.h"

#include "lobby/actions/end_level_celebration.h"
#include "lobby/actions/lobby_play_button_action.h"
#include "ui/api/actions.h"
#include "vistas/ui/location_restored_action.h"

namespace Kestrova::Tillwick {

void RegisterLobbyPlacements(PlacementCollection& placements) {
    FarmLoadErrorAction::RegisterPlacements(placements);
    LocationRestoredAction::RegisterPlacements(placements);
    EndLevelCelebrationPopupAction::RegisterPlacements(placements);
    LobbyPlayButtonAction::RegisterPlacements(placements);
}

}  // namespace Kestrova::Tillwick

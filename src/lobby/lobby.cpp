#include "lobby/api/lobby.h"

#include "data/api/views.h"
#include "lobby/actions/end_level_celebration.h"
#include "lobby/actions/lobby_play_button_action.h"
#include "lobby/actions/location_restored_action.h"
#include "lobby/api/actions.h"
#include "lobby/api/lobby_view.h"

namespace Kestrova::Tillwick {

void AddLobby(IServiceCollection& services) {
    Assets::AddSharedView<LobbyView>(services);
}

void RegisterLobbyPlacements(PlacementCollection& placements) {
    FarmLoadErrorAction::RegisterPlacements(placements);
    LocationRestoredAction::RegisterPlacements(placements);
    EndLevelCelebrationPopupAction::RegisterPlacements(placements);
    LobbyPlayButtonAction::RegisterPlacements(placements);
}

}  // namespace Kestrova::Tillwick

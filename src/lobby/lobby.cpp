#include "lobby/api/lobby.h"

#include "host/api/hosting.h"
#include "lobby/actions/end_level_celebration.h"
#include "lobby/actions/lobby_play_button_action.h"
#include "lobby/actions/location_restored_action.h"
#include "lobby/api/actions.h"
#include "lobby/daily/daily_bonus_popup.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

void AddLobby(IServiceCollection& services) {
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            Presentation::DailyBonusAction::RegisterPlacements(provider.Get<PlacementCollection>(),
                                                               provider.Get<DailyBonusFeature>(),
                                                               provider.Get<Player2>());
        },
        "DailyBonusPlacements");
}

void RegisterLobbyPlacements(PlacementCollection& placements) {
    FarmLoadErrorAction::RegisterPlacements(placements);
    LocationRestoredAction::RegisterPlacements(placements);
    EndLevelCelebrationPopupAction::RegisterPlacements(placements);
    LobbyPlayButtonAction::RegisterPlacements(placements);
}

}  // namespace Kestrova::Tillwick

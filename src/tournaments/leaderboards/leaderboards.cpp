#include "tournaments/api/leaderboards.h"

#include "engine/base/type_info.h"
#include "tournaments/api/tournament_views.h"

namespace Kestrova::Tillwick {

void registerLeaderboardTypes(engine::TypeRegistry& types) {
    types.add<Presentation::TeamsTournamentTimerController>();
    types.add<Presentation::TournamentsLoadingPopup>();
    types.add<Presentation::TournamentsLobbyTutorial>();
    types.add<Presentation::ScaleDependsCoefficient>();
}

}  // namespace Kestrova::Tillwick

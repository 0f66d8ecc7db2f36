/*
 * Makes the team tournament's lobby button known to AM and ties it to the tournament's messages: a
 * start updates the view, a completion holds on to the finished tournament. The subscriptions
 * belong to life() and end with it.
 */
#include "tournaments/screens/teams_button.h"

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsTournamentLobbyButtonController) {}

void TeamsTournamentLobbyButtonController::OnViewLoaded() {
    // TeamsTournamentAction asks AM::Scene for this button and skips the flight of trophies when
    // it finds none.
    AM::Register<TeamsTournamentLobbyButtonController>(*this);
    TrophyButtonController::OnViewLoaded();
    auto& messenger = Messaging::Messenger::Default();
    life().add(messenger.Register<TeamsTournaments::TeamsTournamentStartedMessage>(
        [this](const auto&) { UpdateView(); }));
    life().add(messenger.Register<TeamsTournaments::TeamsTournamentCompletedMessage>(
        [this](const auto&) { HoldCompletedTournament(); }));
}

ActionPtr TeamsTournamentLobbyButtonController::CreateStandings(const TeamTournamentPtr& tournament,
                                                                const Tracking::FunnelPtr& funnel) {
    return std::make_shared<TeamsTournamentMainPopupAction>(tournament, nullptr, funnel);
}

}  // namespace Kestrova::Tillwick::Presentation

/*
 * Declares the lobby button of the team tournament, which fills in what the shared trophy button
 * leaves to it: the messages it listens to, the popup with the standings and the condition for a
 * reward.
 */
#pragma once

#include "tournaments/screens/lobby_button.h"
#include "tournaments/screens/teams_actions.h"

namespace Kestrova::Tillwick::Presentation {

// The tournament of the player's team on the farm.
class TeamsTournamentLobbyButtonController final
    : public TrophyButtonController<TeamsTournamentsFeature, TeamsTournaments::TeamTournament> {
    ENGINE_TYPE(TeamsTournamentLobbyButtonController, engine::Component)

protected:
    void OnViewLoaded() override;
    ActionPtr CreateStandings(const TeamTournamentPtr& tournament,
                              const Tracking::FunnelPtr& funnel) override;
    // Being in the team isn't enough; the player must have contributed.
    bool EarnsReward(const TeamsTournaments::TeamTournament& tournament) const override {
        return tournament.HasContributed();
    }
};

}  // namespace Kestrova::Tillwick::Presentation

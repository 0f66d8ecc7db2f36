#pragma once

#include <memory>
#include <vector>

#include "tournaments/screens/tournament_actions.h"
#include "tournaments/teams/teams_tournaments_feature.h"
#include "ui/api/give_reward.h"

// How the player meets the tournament of his team. See tournament_actions.h for his own.

namespace Kestrova::Tillwick::Presentation {

using TeamsTournaments::TeamsTournamentsFeature;
using TeamsTournaments::TeamTournamentPtr;
using TeamTournamentNews = TrophyNews<TeamsTournaments::TeamTournament>;

struct TeamsTournamentPopupInData : PopupData {
    TeamTournamentPtr Tournament;
    int PreviousTeamRank = 0;  // that the player saw last; 0 for none
    int CurrentTeamRank = 0;
    int PreviousPlayerRank = 0;  // among his teammates
};

// The standings.
class TeamsTournamentMainPopupAction final : public Marrowtap::PopupAction {
public:
    TeamsTournamentMainPopupAction(TeamTournamentPtr tournament, const Tillwick::Placement* placement,
                                   Tracking::FunnelPtr funnel);
    // Those of the current tournament; none without one.
    static std::shared_ptr<TeamsTournamentMainPopupAction> Create(TeamsTournamentsFeature* feature,
                                                                  const Tillwick::Placement* placement,
                                                                  Tracking::FunnelPtr funnel);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// The place that pays. What it has paid is shown afterwards.
class TeamsTournamentWinPopupAction final : public Marrowtap::PopupAction {
public:
    TeamsTournamentWinPopupAction(int rank, SkuBundle reward, int inappId, Tracking::FunnelPtr funnel);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    const SkuBundle _reward;
    const RewardOnItsWay _onItsWay;
};

// Trophies that were won since the farm was left fly to the button of the team's tournament.
class TeamsTournamentAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

std::vector<engine::Subscription> AddTeamTournamentHooks(PlacementCollection& placements,
                                                         TeamsTournamentsFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation

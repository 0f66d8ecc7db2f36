/*
 * Creates the popups and the trophy flight of the team tournament and ties them to its messages.
 * AddTeamTournamentHooks builds on the shared AddTrophyHooks, then adds what follows a completion
 * and a collected reward: a win popup for a prize, a lose popup without one. The standings popup
 * gets the rank of now and the one last seen, which TeamTournamentNews keeps and OnPopupClosed
 * rewrites, so the next opening can start from there.
 */
#include "tournaments/screens/teams_actions.h"

#include "features/api/current_level.h"
#include "host/api/am.h"
#include "tournaments/api/tournament_views.h"
#include "tournaments/screens/teams_button.h"
#include "tournaments/screens/trophy_hooks.h"
#include "ui/api/actions.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Marrowtap::PopupID;

// The tournament must not be null: its rank is read here without a check. Create makes that check
// beforehand.
TeamsTournamentMainPopupAction::TeamsTournamentMainPopupAction(TeamTournamentPtr tournament,
                                                               const Tillwick::Placement* placement,
                                                               Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::teams_tournament_main_popup, placement, std::move(funnel)) {
    TeamsTournamentPopupInData data;
    data.PreviousTeamRank = TeamTournamentNews::Current().LastSeenPopupRank;
    // The rank has to be read before the move in the next line, after which the parameter no
    // longer holds the tournament.
    data.CurrentTeamRank = tournament->Rank();
    data.Tournament = std::move(tournament);
    SetInData(std::move(data));
}

std::shared_ptr<TeamsTournamentMainPopupAction> TeamsTournamentMainPopupAction::Create(
    TeamsTournamentsFeature* feature, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel) {
    const TeamTournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr;
    // Without a tournament, or without a team of the player's in it, the result is null, and the
    // caller has to expect that.
    if (!tournament || !tournament->MyTeam()) return nullptr;
    return std::make_shared<TeamsTournamentMainPopupAction>(tournament, placement, std::move(funnel));
}

void TeamsTournamentMainPopupAction::OnPopupClosed(bool, const std::any&) {
    // The tournament is looked up anew, since the current one may have changed while the popup was
    // open. If there is none, the rank seen last stays as it was.
    const auto* feature = AM::Find<TeamsTournamentsFeature>();
    const TeamTournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr;
    if (tournament && tournament->MyTeam())
        TeamTournamentNews::Current().LastSeenPopupRank = tournament->Rank();
}

// The reward goes three ways: to the popup that announces it, to _reward for OnPopupClosed, and to
// _onItsWay, which lives as long as this action.
TeamsTournamentWinPopupAction::TeamsTournamentWinPopupAction(int rank, SkuBundle reward, int inappId,
                                                             Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::teams_tournament_win_popup, TeamsTournamentWinPopupInData(rank, reward, inappId),
                  nullptr, std::move(funnel)),
      _reward(reward),
      _onItsWay(reward) {}

// Both arguments are ignored, so the reward is presented however the popup was closed.
void TeamsTournamentWinPopupAction::OnPopupClosed(bool, const std::any&) {
    if (auto* placements = AM::Find<PlacementCollection>()) {
        placements->InvokeImmediate(std::make_shared<SkuBundleRewardAction>(
            _reward, Placement(), Funnel(), SkuBundleRewardAction::Options{.AutoCollect = true}));
    }
}

engine::Task<void> TeamsTournamentAction::InvokeAsync(engine::CancelToken token) {
    auto* button = AM::Scene<TeamsTournamentLobbyButtonController>();
    // In a level, or without the button in the scene, the trophies have nowhere to fly, and the
    // task is done at once.
    if (IsInLevel() || !button) return engine::doneTask();
    return button->StartAwardingTrophiesAsync(std::move(token));
}

namespace {

// Passed to AddTrophyHooks as a template argument, never made into an object: it supplies the
// types of this tournament and a way to make its standings popup.
struct TeamsTournament {
    using Feature = TeamsTournamentsFeature;
    using Tournament = TeamsTournaments::TeamTournament;
    using Flight = TeamsTournamentAction;
    using Started = TeamsTournaments::TeamsTournamentStartedMessage;
    using ProgressChanged = TeamsTournaments::TeamsTournamentProgressChangedMessage;
    using Expired = TeamsTournaments::TeamsTournamentExpiredMessage;
    static constexpr const char* NewMark = "is_new_team_tournament";
    static ActionPtr Standings(TeamTournamentPtr tournament, Tracking::FunnelPtr funnel) {
        return std::make_shared<TeamsTournamentMainPopupAction>(std::move(tournament), nullptr,
                                                                std::move(funnel));
    }
};

}  // namespace

std::vector<engine::Subscription> AddTeamTournamentHooks(PlacementCollection& placements,
                                                         TeamsTournamentsFeature& feature) {
    using namespace TeamsTournaments;
    std::vector<engine::Subscription> hooks = AddTrophyHooks<TeamsTournament>(placements, feature);
    auto& messenger = Messaging::Messenger::Default();
    hooks.push_back(messenger.Register<TeamsTournamentCompletedMessage>(
        [](const auto& message) { TeamTournamentNews::Current().Complete(message.Tournament); }));
    // The handler keeps results alive through its shared pointer, but holds feature by reference,
    // so the feature has to outlive the subscription.
    hooks.push_back(messenger.Register<TeamsTournamentRewardCollectedMessage>(
        [results = std::make_shared<TournamentResults>(placements),
         &feature](const TeamsTournamentRewardCollectedMessage& message) {
            // Also when the answer came so late that nobody waits for it any more.
            const TeamTournament& tournament = *message.Tournament;
            if (message.Reward.IsEmpty()) {
                return results->Open(std::make_shared<Marrowtap::PopupAction>(
                    PopupID::teams_tournament_lose_popup, TeamsTournamentLosePopupInData(tournament.Rank()),
                    nullptr, feature.CreateFunnel("popup", "finish_button_clicked")));
            }
            // A tournament without an in-app message passes 0 as its id.
            results->Open(std::make_shared<TeamsTournamentWinPopupAction>(
                tournament.Rank(), message.Reward, tournament.TryGetInapp().value_or(0),
                feature.CreateFunnel("popup", "reward_button_clicked")));
        }));
    return hooks;
}

}  // namespace Kestrova::Tillwick::Presentation

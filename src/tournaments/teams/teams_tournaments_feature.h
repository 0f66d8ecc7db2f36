#pragma once

#include <vector>

#include "core/api/analytics_event.h"
#include "engine/base/event.h"
#include "teams/api/teams_feature.h"
#include "tournaments/api/tournament_messages.h"
#include "tournaments/trophy_feature.h"

namespace Kestrova::TeamsTournaments {

// Tells of the tournaments of the player's team.
class TeamsTournamentsAnalytics final {
public:
    TeamsTournamentsAnalytics(Analytics::IAnalyticsProvider* analytics, IPlayer& player)
        : _analytics(analytics), _player(player) {}
    void SendIconClicked(const Tracking::FunnelPtr& funnel) const;
    void SendTournamentStarted(const TeamTournament& tournament) const;
    void SendTournamentCompleted(const TeamTournament& tournament) const;
    void SendTournamentProgressChanged(const TeamTournament& tournament, int scoreAdded,
                                       const Tracking::FunnelPtr& funnel) const;

private:
    Analytics::IAnalyticsProvider* _analytics;
    IPlayer& _player;
};

// The player's team in a tournament against other teams. Who changes his team plays in the next one's tournament from then
// on, and who has none in no tournament.
class TeamsTournamentsFeature final
    : public Tournaments::TrophyFeature<Tournaments::TeamsTournamentsConfig, TeamTournamentState,
                                        TeamTournamentDto, TeamTournament> {
public:
    // Levels whose trophies have counted in the current tournament; a variable of the player.
    static constexpr const char* LevelCount = "team_tournaments_level_count";

    TeamsTournamentsFeature(Features::FeatureContext& context, Teams::TeamsFeature& teams,
                            std::unique_ptr<Tournaments::ITeamsTournamentService> service,
                            TeamsTournamentsAnalytics analytics);
    ~TeamsTournamentsFeature() override;

    const char* LevelCountVariable() const override { return LevelCount; }
    const char* Name() const override { return "Teams tournament"; }
    // The team's standings are shared with others: trophies count while they can be told.
    bool CountsOffline() const override { return false; }
    const TeamsTournamentsAnalytics& Analytics() const { return _analytics; }

    // Unless its prize is due: what is over was played with the team of then, whatever has become of it.
    void LostCurrentTournament() {
        if (!IsPrizeDue()) Forget();
    }

private:
    bool IsPrizeDue() const;
    void FindTournament();
    bool IsNew(const TeamTournamentDto& record) const override { return record.itn; }
    bool EarnsReward(const TeamTournament& tournament) const override { return tournament.HasContributed(); }
    bool MayJoin() const override { return _teams.HasTeam(); }
    LateReward Prize(const SkuBundle& reward) const override {
        return {"teams_tournaments.title", "Team cup", reward};
    }
    void OnTournamentStarted(const TeamTournamentPtr& tournament) override;
    void OnTournamentCompleted(const TeamTournamentPtr& tournament) override;
    void OnTournamentProgressChanged(const TeamTournamentPtr& tournament, int scoreAdded, int pendingAdded,
                                     const Tracking::FunnelPtr& funnel) override;
    void OnTournamentExpired(const TeamTournamentPtr& tournament) override;
    void OnTournamentRewardCollected(const TeamTournamentPtr& tournament, const SkuBundle& reward,
                                     const Tracking::FunnelPtr& funnel) override;

    Teams::TeamsFeature& _teams;
    std::unique_ptr<Tournaments::ITeamsTournamentService> _ownService;
    TeamsTournamentsAnalytics _analytics;
    std::vector<engine::Subscription> _teamChanges;
};

}  // namespace Kestrova::TeamsTournaments

/*
 * Keeps the team tournament in step with the player's team and reports its stages. Messages about
 * joining, leaving, being kicked or having no team arrive at the handlers set up in the
 * constructor, which forget the held tournament or look for another. A tournament whose prize can
 * still be collected survives all of them. The On hooks send a message first and then, for start,
 * completion and gained score, an analytics event.
 */
#include "tournaments/teams/teams_tournaments_feature.h"

#include "core/api/messenger.h"
#include "player/api/player_collections.h"
#include "teams/api/team_messages.h"

namespace Kestrova::TeamsTournaments {

namespace {

// What all events of a team's tournament begin with.
Analytics::AnalyticsEventBuilder TeamEvent(Analytics::IAnalyticsProvider* analytics, const char* name,
                                           const TeamTournament& tournament, bool withTimes) {
    auto event = GetEventBuilder(analytics, name);
    event.AddParameter("team_tournament_id", tournament.Id());
    // Comparing through string_view looks at the characters; comparing the bare pointers would
    // depend on where the literals are stored.
    if (std::string_view(name) == "team_tournament_joined")
        event.AddParameter("tournament_campaign_id", tournament.CampaignId());
    // Reports know it by this spelling.
    event.AddParameter("team_torunament_bucket", tournament.Id());
    if (withTimes)
        event.AddParameter("start_ts", tournament.StartTime()).AddParameter("end_ts", tournament.EndTime());
    // The team may be absent from the standings; both parameters are then still sent, as empty
    // strings.
    const TournamentTeam* team = tournament.MyTeam();
    event.AddParameter("team_id", team ? team->Id : std::string());
    event.AddParameter("team_name", team ? team->Name : std::string());
    return event;
}
// Rank and score are those of the player among his teammates, not those of the team among teams.
// Without an entry for him both are empty.
Analytics::AnalyticsEventBuilder& AddOwnPlace(Analytics::AnalyticsEventBuilder& event,
                                              const TeamTournament& tournament) {
    const TournamentTeammate* player = tournament.Player();
    return event.AddParameter("rank", player ? std::optional(player->Rank) : std::nullopt)
        .AddParameter("trophy_balance", player ? std::optional(player->Score) : std::nullopt);
}

}  // namespace

void TeamsTournamentsAnalytics::SendIconClicked(const Tracking::FunnelPtr& funnel) const {
    GetEventBuilder(_analytics, "icon_clicked").AddFunnel(funnel).Send();
}

void TeamsTournamentsAnalytics::SendTournamentStarted(const TeamTournament& tournament) const {
    if (tournament.IsActive()) TeamEvent(_analytics, "team_tournament_joined", tournament, true).Send();
}

void TeamsTournamentsAnalytics::SendTournamentCompleted(const TeamTournament& tournament) const {
    // The times are left out of this event, while the joined and progression events carry them.
    auto event = TeamEvent(_analytics, "team_tournament_ended", tournament, false);
    AddOwnPlace(event, tournament)
        .AddParameter("levels_played", _player.Vars().GetInt(TeamsTournamentsFeature::LevelCount))
        .AddParameter("total_users_participated", tournament.Teammates().size())
        .Send();
}

void TeamsTournamentsAnalytics::SendTournamentProgressChanged(const TeamTournament& tournament,
                                                              int scoreAdded,
                                                              const Tracking::FunnelPtr& funnel) const {
    auto event = TeamEvent(_analytics, "team_tournament_progression", tournament, true);
    event.AddParameter("trophies_awarded", scoreAdded);
    // A missing funnel and a funnel without a source both give an empty string.
    AddOwnPlace(event, tournament)
        .AddParameter("level_id", _player.Level())
        .AddParameter("trophy_source", funnel && funnel->Source ? *funnel->Source : std::string())
        .AddParameter("levels_played", _player.Vars().GetInt(TeamsTournamentsFeature::LevelCount))
        .Send();
}

// The base receives the service by reference before the pointer moves into _ownService, so the
// service must not be null. The handlers capture this, and their subscriptions are held in
// _teamChanges.
TeamsTournamentsFeature::TeamsTournamentsFeature(
    Features::FeatureContext& context, Teams::TeamsFeature& teams,
    std::unique_ptr<Tournaments::ITeamsTournamentService> service, TeamsTournamentsAnalytics analytics)
    : TrophyFeature(context, &teams, *service, {.Tag = "TeamsTournaments", .ContentKey = "TeamsTournament"}),
      _teams(teams),
      _ownService(std::move(service)),
      _analytics(analytics) {
    auto& messenger = Messaging::Messenger::Default();
    _teamChanges.push_back(
        messenger.Register<Teams::TeamJoinedMessage>([this](const Teams::TeamJoinedMessage& message) {
            const TournamentTeam* own = Held() ? Held()->MyTeam() : nullptr;
            // Joining the team that already plays changes nothing: with "a" in the held
            // tournament, a message for "a" is ignored, while one for "b" starts a search. Holding
            // no tournament, or one without an own team, also starts it. A prize that is due
            // blocks the search, as a new tournament would take its place.
            if (!IsPrizeDue() && (!own || own->Id != message.Team->Id())) FindTournament();
        }));
    _teamChanges.push_back(messenger.Register<Teams::TeamMemberLeftMessage>([this](const auto&) {
        // The message alone doesn't settle that the player is without a team, so the team feature
        // is asked. It must have taken in the change by then, or the tournament is kept.
        if (!_teams.HasTeam()) LostCurrentTournament();
    }));
    _teamChanges.push_back(
        messenger.Register<Teams::TeamsUserKickedMessage>([this](const auto&) { LostCurrentTournament(); }));
    _teamChanges.push_back(messenger.Register<Teams::PlayerHasNoTeamMessage>([this](const auto&) {
        // With nothing held there is nothing to forget.
        if (Held()) LostCurrentTournament();
    }));
}
TeamsTournamentsFeature::~TeamsTournamentsFeature() = default;

bool TeamsTournamentsFeature::IsPrizeDue() const {
    // Held() is null when there is no tournament, and then no prize is due.
    return Held() && Held()->CanCollectReward();
}

// The old tournament goes first, so that the new team doesn't go on with the standings of the
// former one.
void TeamsTournamentsFeature::FindTournament() {
    LostCurrentTournament();
    // Nobody waits for the join, so this returns before its outcome is known. Before
    // initialisation, or while the feature is disabled, the old tournament is dropped and no join
    // is begun.
    if (IsInitializedAndEnabled()) JoinTournamentAsync().forget();
}

void TeamsTournamentsFeature::OnTournamentStarted(const TeamTournamentPtr& tournament) {
    Messenger().Send(TeamsTournamentStartedMessage(tournament));
    _analytics.SendTournamentStarted(*tournament);
}

void TeamsTournamentsFeature::OnTournamentCompleted(const TeamTournamentPtr& tournament) {
    Messenger().Send(TeamsTournamentCompletedMessage(tournament));
    _analytics.SendTournamentCompleted(*tournament);
}

void TeamsTournamentsFeature::OnTournamentProgressChanged(const TeamTournamentPtr& tournament, int scoreAdded,
                                                          int pendingAdded,
                                                          const Tracking::FunnelPtr& funnel) {
    Messenger().Send(TeamsTournamentProgressChangedMessage(tournament, scoreAdded, pendingAdded, funnel));
    // A change that only adds to the pending score, such as scoreAdded 0 with pendingAdded 3,
    // reaches listeners but isn't counted as awarded trophies.
    if (scoreAdded > 0) _analytics.SendTournamentProgressChanged(*tournament, scoreAdded, funnel);
}

void TeamsTournamentsFeature::OnTournamentExpired(const TeamTournamentPtr& tournament) {
    Messenger().Send(TeamsTournamentExpiredMessage(tournament));
}

void TeamsTournamentsFeature::OnTournamentRewardCollected(const TeamTournamentPtr& tournament,
                                                          const SkuBundle& reward,
                                                          const Tracking::FunnelPtr& funnel) {
    Messenger().Send(TeamsTournamentRewardCollectedMessage(tournament, reward, funnel));
}

}  // namespace Kestrova::TeamsTournaments

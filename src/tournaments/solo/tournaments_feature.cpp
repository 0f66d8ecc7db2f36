/*
 * Turns what happens in a player's tournament into messages and analytics events. Each hook of
 * TournamentsFeature sends its message first; the hooks for start, completion and gained score
 * then hand the same tournament to TournamentAnalytics. There TournamentEvent puts in the id and
 * AddTimes the start and end, before the sender appends what is particular to its event. Only the
 * icon click is built without a tournament.
 */
#include "tournaments/solo/tournaments_feature.h"

#include "core/api/messenger.h"
#include "host/api/player_deeds.h"
#include "player/api/player_collections.h"

namespace Kestrova::Tournaments {

using Messaging::Messenger;

namespace {

// What all events of a tournament begin with.
Analytics::AnalyticsEventBuilder TournamentEvent(Analytics::IAnalyticsProvider* analytics, const char* name,
                                                 const Tournament& tournament) {
    auto event = GetEventBuilder(analytics, name);
    event.AddParameter("tournament_id", tournament.Id());
    return event;
}
// Gives back the builder it was given, so that calls can be chained. It takes a reference to a
// named builder, which is why callers keep the result of TournamentEvent in a local variable
// first.
Analytics::AnalyticsEventBuilder& AddTimes(Analytics::AnalyticsEventBuilder& event,
                                           const Tournament& tournament) {
    return event.AddParameter("tournament_start_ts", tournament.StartTime())
        .AddParameter("tournament_end_ts", tournament.EndTime());
}
// Without an entry for the player there is no rank to tell, so the result is empty rather than a
// number that would pass for a real rank.
std::optional<int> RankOf(const Tournament& tournament) {
    return tournament.Player() ? std::optional(tournament.Rank()) : std::nullopt;
}
std::optional<int> ScoreOf(const Tournament& tournament) {
    return tournament.Player() ? std::optional(tournament.Score()) : std::nullopt;
}

}  // namespace

void TournamentAnalytics::SendIconClicked(const Tracking::FunnelPtr& funnel) const {
    GetEventBuilder(_analytics, "icon_clicked").AddFunnel(funnel).Send();
}

void TournamentAnalytics::SendTournamentStarted(const Tournament& tournament) const {
    // OnTournamentStarted sends its message either way; only the event depends on the tournament
    // being active.
    if (!tournament.IsActive()) return;
    auto event = TournamentEvent(_analytics, "tournament_joined", tournament);
    event.AddParameter("tournament_campaign_id", tournament.CampaignId());
    AddTimes(event, tournament).Send();
}

void TournamentAnalytics::SendTournamentCompleted(const Tournament& tournament) const {
    auto event = TournamentEvent(_analytics, "tournament_ended", tournament);
    // The level count is read from the player's variables at this moment, so a reset has to wait
    // until this event is built.
    AddTimes(event, tournament)
        .AddParameter("final_rank", RankOf(tournament))
        .AddParameter("trophy_balance", ScoreOf(tournament))
        .AddParameter("tournament_user_count", tournament.Members().size())
        .AddParameter("levels_won", _player.Vars().GetInt(TournamentsFeature::LevelCount))
        .Send();
}

void TournamentAnalytics::SendTournamentProgressChanged(const Tournament& tournament, int scoreAdded,
                                                        const Tracking::FunnelPtr& funnel) const {
    auto event = TournamentEvent(_analytics, "tournament_progression", tournament);
    // The funnel may be null; then trophy_source gets an empty optional, just as for a funnel
    // without a source.
    AddTimes(event, tournament)
        .AddParameter("trophies_awarded", scoreAdded)
        .AddParameter("current_rank", RankOf(tournament))
        .AddParameter("trophy_balance", ScoreOf(tournament))
        .AddParameter("level_id", _player.Level())
        .AddParameter("trophy_source", funnel ? funnel->Source : std::nullopt)
        .AddParameter("level", _player.Vars().GetInt(TournamentsFeature::LevelCount))
        .Send();
}

// The base takes a reference to the service before the pointer moves into _ownService. This works
// because bases are initialised before members, and moving a unique_ptr leaves the object where it
// is. The service must not be null, as it is dereferenced here.
TournamentsFeature::TournamentsFeature(Features::FeatureContext& context,
                                       std::unique_ptr<ITournamentService> service,
                                       TournamentAnalytics analytics)
    : TrophyFeature(context, nullptr, *service, {.Tag = "TlqTournaments", .ContentKey = "Tournaments"}),
      _ownService(std::move(service)),
      _analytics(analytics) {}
TournamentsFeature::~TournamentsFeature() = default;

void TournamentsFeature::OnTournamentStarted(const TournamentPtr& tournament) {
    Messenger().Send(TournamentStartedMessage(tournament));
    _analytics.SendTournamentStarted(*tournament);
}

void TournamentsFeature::OnTournamentCompleted(const TournamentPtr& tournament) {
    Messenger().Send(TournamentCompletedMessage(tournament));
    _analytics.SendTournamentCompleted(*tournament);
}

void TournamentsFeature::OnTournamentProgressChanged(const TournamentPtr& tournament, int scoreAdded,
                                                     int pendingAdded, const Tracking::FunnelPtr& funnel) {
    Messenger().Send(TournamentProgressChangedMessage(tournament, scoreAdded, pendingAdded, funnel));
    // Listeners hear of each change, the event is for added score alone: with scoreAdded 0 and
    // pendingAdded 5 the message goes out and no event does.
    if (scoreAdded > 0) _analytics.SendTournamentProgressChanged(*tournament, scoreAdded, funnel);
}

void TournamentsFeature::OnTournamentExpired(const TournamentPtr& tournament) {
    Messenger().Send(TournamentExpiredMessage(tournament));
}

void TournamentsFeature::OnTournamentRewardCollected(const TournamentPtr& tournament, const SkuBundle& reward,
                                                     const Tracking::FunnelPtr& funnel) {
    Messenger().Send(TournamentRewardCollectedMessage(tournament, reward, funnel));
    // The second message carries just the kind of ranking, the rank and the funnel, so its
    // listeners need not know the tournament types.
    Messenger().Send(
        Tillwick::PlayerRankedMessage(Tillwick::PlayerRanking::Tournament, tournament->Rank(), funnel));
}

}  // namespace Kestrova::Tournaments

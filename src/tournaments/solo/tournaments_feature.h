/*
 * Fits the shared TrophyFeature to tournaments between single players. The template arguments
 * choose the config, state, record and tournament types, and the overrides supply the names, the
 * prize text and the reactions to each stage. TournamentAnalytics is a small value that the
 * feature keeps a copy of and calls from those reactions.
 */
#pragma once

#include "core/api/analytics_event.h"
#include "tournaments/api/tournament_messages.h"
#include "tournaments/trophy_feature.h"

namespace Kestrova::Tournaments {

// Tells of the player's tournaments.
class TournamentAnalytics final {
public:
    TournamentAnalytics(Analytics::IAnalyticsProvider* analytics, IPlayer& player)
        : _analytics(analytics), _player(player) {}
    void SendIconClicked(const Tracking::FunnelPtr& funnel) const;
    void SendTournamentStarted(const Tournament& tournament) const;
    void SendTournamentCompleted(const Tournament& tournament) const;
    void SendTournamentProgressChanged(const Tournament& tournament, int scoreAdded,
                                       const Tracking::FunnelPtr& funnel) const;

private:
    // Neither the provider nor the player is owned here, and copies of this object share both, so
    // they have to outlive each copy.
    Analytics::IAnalyticsProvider* _analytics;
    IPlayer& _player;
};

// The player in a tournament against other players.
class TournamentsFeature final
    : public TrophyFeature<TournamentsConfig, TournamentState, TournamentDto, Tournament> {
public:
    // Levels whose trophies have counted in the current tournament; a variable of the player.
    static constexpr const char* LevelCount = "tournaments_level_count";

    TournamentsFeature(Features::FeatureContext& context, std::unique_ptr<ITournamentService> service,
                       TournamentAnalytics analytics);
    ~TournamentsFeature() override;

    // The analytics read the same constant, so the count that is reported stays the one the
    // feature names here.
    const char* LevelCountVariable() const override { return LevelCount; }
    const char* Name() const override { return "Regular tournament"; }
    // Lets callers send the icon click, which none of the hooks below does.
    const TournamentAnalytics& Analytics() const { return _analytics; }

private:
    LateReward Prize(const SkuBundle& reward) const override {
        return {"tournament_main.title", "Tournament", reward};
    }
    void OnTournamentStarted(const TournamentPtr& tournament) override;
    void OnTournamentCompleted(const TournamentPtr& tournament) override;
    void OnTournamentProgressChanged(const TournamentPtr& tournament, int scoreAdded, int pendingAdded,
                                     const Tracking::FunnelPtr& funnel) override;
    void OnTournamentExpired(const TournamentPtr& tournament) override;
    void OnTournamentRewardCollected(const TournamentPtr& tournament, const SkuBundle& reward,
                                     const Tracking::FunnelPtr& funnel) override;

    // Keeps the service alive; the base was given only a reference to it.
    std::unique_ptr<ITournamentService> _ownService;
    TournamentAnalytics _analytics;
};

}  // namespace Kestrova::Tournaments

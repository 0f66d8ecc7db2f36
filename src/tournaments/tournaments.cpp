/*
 * Connects both kinds of tournament, of players and of teams, with the rest of the app.
 * AddTournamentFeatures registers factories that run later, and a host initializer that adds the
 * puzzle plugin, the placement hooks and the subscriptions for asking the service again after a
 * sign-in or a long absence. Both features are also registered as ITrophyTournaments, so the
 * plugin can take them from one list without telling them apart. Configuration records and view
 * types are registered separately, without the service container.
 */
#include "tournaments/api/tournaments.h"

#include <algorithm>
#include <iterator>

#include "analytics/api/analytics.h"
#include "cloud/api/cloud.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/network.h"
#include "host/api/service_alias.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "tournaments/api/tournament_links.h"
#include "tournaments/level/tournaments_in_level.h"
#include "tournaments/screens/level_reward_popup.h"
#include "tournaments/screens/main_popup.h"
#include "tournaments/screens/reward_popup.h"
#include "tournaments/screens/teams_button.h"
#include "tournaments/screens/teams_popup.h"

namespace Kestrova::Tillwick {
namespace {

using TeamsTournaments::TeamsTournamentsFeature;
using Tournaments::ITrophyTournaments;
using Tournaments::TournamentsFeature;

// One factory serves two cases: a new puzzle calls it without a state, and the serializer gets it
// for puzzles that are restored. The list of tournaments is fetched once, here, and copied into
// the factory, so the features have to be registered before.
void AddTrophyPlugin(IServiceProvider& provider) {
    using Plugin = WordPuzzleTournamentsPlugin;
    const auto make = [tournaments =
                           provider.GetAll<ITrophyTournaments>()](std::optional<Plugin::State> state) {
        return std::make_shared<Plugin>(tournaments, std::move(state));
    };
    PuzzlePluginCatalog::Current().Add(
        {PuzzlePluginCatalog::Place::Tournaments,
         [make](const NewPuzzle& puzzle) {
             // Puzzles of the type DailyChase get no plugin and so earn no trophies through it.
             return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
             "Tournaments",
             [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame&) { return plugin.GetState(); },
             make)});
}

// An address set for the tournaments alone goes before the general one of the services.
Tournaments::TournamentsClient::Options ClientOptions(IServiceProvider& provider) {
    const auto& configuration = provider.Get<IConfiguration>();
    const auto own = GetTournamentsBaseUrl(configuration);
    return {Http::ServiceCaller::Of(provider), own ? *own : Configuration::GetServicesUrl(configuration),
            GetTournamentsScoreKey(configuration)};
}

// Looks the features up at each call instead of in the constructor, so it can be made before they
// are. It holds only a reference to the provider, which has to outlive it.
class TournamentLinks final : public engine::Object, public ITournamentLinks {
public:
    explicit TournamentLinks(IServiceProvider& services) : _services(services) {}
    ActionPtr OpenTournament(const Placement* placement, Tracking::FunnelPtr funnel) override {
        return Presentation::TournamentsPopupAction::Create(_services.Find<TournamentsFeature>(), placement,
                                                            std::move(funnel));
    }
    ActionPtr OpenTeamTournament(const Placement* placement, Tracking::FunnelPtr funnel) override {
        auto& feature = _services.Get<TeamsTournamentsFeature>();
        // During a pause there is no action at all, so callers must expect null.
        if (feature.IsPaused()) return nullptr;
        return Presentation::TeamsTournamentMainPopupAction::Create(&feature, placement, std::move(funnel));
    }

private:
    IServiceProvider& _services;
};

// Both requests throw while the feature is off; GetTournamentAsync also does without a tournament,
// and JoinTournamentAsync with one. Hence the checks, which are repeated after the first wait: the
// refresh may have ended with the tournament forgotten, or the feature may be off by then. When it
// was forgotten, the player joins the next one right away. The task keeps only a reference, so the
// feature has to outlive it.
template <class TFeature>
engine::Task<void> AskAgain(TFeature& feature) {
    if (!feature.IsInitializedAndEnabled()) co_return;
    if (feature.TryGetTournament()) co_await feature.GetTournamentAsync();
    // The one that he was in may have been another player's.
    if (AM::Services() && feature.IsInitializedAndEnabled() && !feature.TryGetTournament())
        co_await feature.JoinTournamentAsync();
}

// Whoever has become another player may be in another tournament.
template <class TFeature>
engine::Subscription AskAgainAfterSignIn(IServiceProvider& provider) {
    return provider.Get<ISignInApi>().SubscribeSignedIn(
        [&feature = provider.Get<TFeature>()](const auto&) { AskAgain(feature).forget(); });
}

// A phone keeps a game for days, and the others play on.
template <class TFeature>
engine::Subscription AskAgainAfterSleep(IServiceProvider& provider) {
    // The time of registration is the first value of left, so that a focus message with no loss
    // before it has something to compare with. Gone at 12:00 and back at 12:08, nothing happens;
    // back at 12:11, the service is asked if there is internet.
    return Messaging::Messenger::Default().Register<Messaging::OnApplicationFocusMessage>(
        [&feature = provider.Get<TFeature>(),
         left = engine::utcNow()](const Messaging::OnApplicationFocusMessage& message) mutable {
            const engine::DateTime now = engine::utcNow();
            if (!message.Focus) {
                left = now;
            } else if (now - left > engine::TimeSpan::fromMinutes(10) && HasInternet()) {
                AskAgain(feature).forget();
            }
        });
}

// As long as the services live.
struct TournamentHooks final : engine::Object {
    std::vector<engine::Subscription> all;
};

}  // namespace

std::string GetTournamentsScoreKey(const IConfiguration& configuration) {
    return configuration.GetString("tournaments_score_key");
}

void AddTournamentFeatures(IServiceCollection& services) {
    Features::AddFeature<TournamentsFeature>(services, [](IServiceProvider& provider) {
        auto& player = provider.Get<IPlayer>();
        auto service = std::make_unique<Tournaments::RestTournamentService>(
            provider.Get<Logging::ILoggerFactory>(), provider.Get<Http::IHttpClientFactory>("Authorized"),
            player, provider.Get<Segments::ISegmentQueryable>(),
            Localized("tournaments.nameless", "Player {0}"), ClientOptions(provider));
        return std::make_unique<TournamentsFeature>(
            provider.Get<Features::FeatureContext>(), std::move(service),
            Tournaments::TournamentAnalytics(provider.Find<Analytics::IAnalyticsProvider>(), player));
    });
    // The teams get an alias for the same interface below, and AddTrophyPlugin fetches all of
    // them. A feature without one would receive no trophies from puzzles.
    AddAlias<ITrophyTournaments, TournamentsFeature>(services);
    Features::AddFeature<TeamsTournamentsFeature>(services, [](IServiceProvider& provider) {
        auto& player = provider.Get<IPlayer>();
        auto service = std::make_unique<Tournaments::TeamsTournamentsRestService>(
            provider.Get<Logging::ILoggerFactory>(), provider.Get<Http::IHttpClientFactory>("Authorized"),
            player, ClientOptions(provider));
        return std::make_unique<TeamsTournamentsFeature>(
            provider.Get<Features::FeatureContext>(), provider.Get<Teams::TeamsFeature>(), std::move(service),
            TeamsTournaments::TeamsTournamentsAnalytics(provider.Find<Analytics::IAnalyticsProvider>(),
                                                        player));
    });
    AddAlias<ITrophyTournaments, TeamsTournamentsFeature>(services);
    services.AddSingleton<ITournamentLinks>(
        [](IServiceProvider& provider) { return std::make_unique<TournamentLinks>(provider); });
    // The subscriptions need an owner that outlasts the initializer in which they are made.
    services.AddSingleton<TournamentHooks>(
        [](IServiceProvider&) { return std::make_unique<TournamentHooks>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            AddTrophyPlugin(provider);
            auto& placements = provider.Get<PlacementCollection>();
            auto& hooks = provider.Get<TournamentHooks>().all;
            // This assignment replaces the whole list, so it has to come before everything that is
            // appended. Further down it would drop the subscriptions made until then.
            hooks = Presentation::AddTournamentHooks(placements, provider.Get<TournamentsFeature>());
            std::ranges::move(
                Presentation::AddTeamTournamentHooks(placements, provider.Get<TeamsTournamentsFeature>()),
                std::back_inserter(hooks));
            // Each feature holds a tournament of its own, so each needs its own pair of
            // subscriptions.
            hooks.push_back(AskAgainAfterSignIn<TournamentsFeature>(provider));
            hooks.push_back(AskAgainAfterSignIn<TeamsTournamentsFeature>(provider));
            hooks.push_back(AskAgainAfterSleep<TournamentsFeature>(provider));
            hooks.push_back(AskAgainAfterSleep<TeamsTournamentsFeature>(provider));
        },
        "TournamentHooks");
}

// The two types carry different tags, so each kind has its own configuration although their
// campaigns share one layout.
void AddTournamentRecords(Data::RecordCatalog& catalog) {
    catalog.Add<Tournaments::TournamentsConfig>();
    catalog.Add<Tournaments::TeamsTournamentsConfig>();
}

// Needs nothing but the registry, so no feature has to exist yet. A new view or popup for these
// screens needs its own line here.
void registerTournamentTypes(engine::TypeRegistry& types) {
    types.add<Presentation::TournamentsInLevelView>();
    types.add<Presentation::TournamentsInLevelController>();
    types.add<Presentation::TournamentLobbyButtonRank>();
    types.add<Presentation::TournamentLobbyButtonView>();
    types.add<Presentation::TournamentsInVistasController>();
    types.add<Presentation::TournamentItemView>();
    types.add<Presentation::TournamentsScroll>();
    types.add<Presentation::TournamentsInfoPopup>();
    types.add<Presentation::TournamentSkinView>();
    types.add<Presentation::TournamentsMainPopup>();
    types.add<Presentation::TournamentRewardPopup>();
    types.add<Presentation::TournamentsIntroPopup>();
    types.add<Presentation::TournamentsLevelRewardPopup>();
    types.add<Presentation::TeamsTournamentLobbyButtonController>();
    types.add<Presentation::TeamsTournamentRankingItemView>();
    types.add<Presentation::TeamsTournamentTeammateItemView>();
    types.add<Presentation::TeamsTournamentRankingScroller>();
    types.add<Presentation::TeamsTournamentTeammateScroller>();
    types.add<Presentation::TeamsTournamentPopup>();
    types.add<Presentation::TeamsTournamentWinPopup>();
    types.add<Presentation::TeamsTournamentLosePopup>();
}

}  // namespace Kestrova::Tillwick

/*
 * Registers the leaderboard and win-rate services and features with the service collection, and
 * the components of these screens with the engine's type registry. The factories are lambdas that
 * get the provider, and each feature's factory takes from it the REST service registered just
 * before.
 */
#include "tournaments/api/leaderboards.h"

#include "engine/base/type_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "tournaments/api/tournament_views.h"
#include "tournaments/leaderboards/leaderboard_button.h"
#include "tournaments/leaderboards/leaderboard_popup.h"
#include "tournaments/leaderboards/leaderboard_services.h"
#include "tournaments/leaderboards/win_rate_view.h"

namespace Kestrova::Tillwick {

void AddLeaderboards(IServiceCollection& services) {
    using Features::FeatureContext;
    services.AddSingleton<Leaderboard::LeaderboardRestService>([](IServiceProvider& provider) {
        const auto& configuration = provider.Get<IConfiguration>();
        // An address of its own for leaderboards wins; without one, value_or falls back to the
        // general services address. That fallback is an ordinary argument, so it is read from the
        // configuration in both cases.
        return std::make_unique<Leaderboard::LeaderboardRestService>(
            provider,
            GetLeaderboardsUrl(configuration).value_or(Configuration::GetServicesUrl(configuration)));
    });
    Features::AddFeature<Leaderboard::LeaderboardFeature>(services, [](IServiceProvider& provider) {
        // The service is asked for by its concrete class, the same key as in AddSingleton above,
        // so the two must change together.
        return std::make_unique<Leaderboard::LeaderboardFeature>(
            provider.Get<FeatureContext>(), provider.Get<Leaderboard::LeaderboardRestService>(),
            GetLeaderboardsRefreshTime(provider.Get<IConfiguration>()));
    });
    services.AddSingleton<LevelWinRate::LevelWinRateRestService>([](IServiceProvider& provider) {
        const auto& configuration = provider.Get<IConfiguration>();
        return std::make_unique<LevelWinRate::LevelWinRateRestService>(
            provider,
            GetLevelWinRateUrl(configuration).value_or(Configuration::GetServicesUrl(configuration)));
    });
    Features::AddFeature<LevelWinRate::LevelWinRateFeature>(services, [](IServiceProvider& provider) {
        // No refresh time is passed here: LevelWinRateFeature keeps a rate it has received for as
        // long as it lives.
        return std::make_unique<LevelWinRate::LevelWinRateFeature>(
            provider.Get<FeatureContext>(), provider.Get<LevelWinRate::LevelWinRateRestService>());
    });
}

void registerLeaderboardTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<TeamsTournamentTimerController>();
    types.add<TournamentsLoadingPopup>();
    types.add<TournamentsLobbyTutorial>();
    types.add<ScaleDependsCoefficient>();
    types.add<LeaderboardButtonController>();
    types.add<LeaderboardItemView>();
    types.add<LeaderboardScroller>();
    types.add<LeaderboardItemTooltip>();
    types.add<LeaderboardPopup>();
    // This popup is the view that LevelWinRateController drives.
    types.add<SolvedOddsPopup>();
    types.add<LevelWinRateController>();
}

}  // namespace Kestrova::Tillwick

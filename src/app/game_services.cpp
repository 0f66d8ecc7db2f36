/*
 * Fills the service container with what the game needs beyond the engine root: the flow's states,
 * shared services, the feature context and the features. The functions mostly register factories,
 * and a factory fetches its own dependencies from the provider when the service is first made, so
 * a service may name another that is registered later. What must exist without being asked for
 * gets a host initializer. AddStates needs no configuration and is called even when there is none;
 * the other functions come after it and only with one.
 */
#include "app/game_services.h"

#include "ads/api/ads.h"
#include "app/start/country_code.h"
#include "app/user_profile_controller.h"
#include "challenges/api/challenges.h"
#include "cloud/api/account.h"
#include "contact/api/contact.h"
#include "core/api/async_action_queue.h"
#include "data/api/asset_provider.h"
#include "data/api/http_factory.h"
#include "data/api/url_resolver.h"
#include "data/api/view_asset_loader.h"
#include "data/api/views.h"
#include "data/images/image_loader.h"
#include "engine/files/paths.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"
#include "features/api/game_triggers.h"
#include "gifts/api/gifts.h"
#include "host/api/anr_supervisor.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "host/states/app_state_machine.h"
#include "host/states/state_factory.h"
#include "hud/api/hud.h"
#include "hud/api/level_states.h"
#include "hud/api/level_view.h"
#include "lobby/api/lobby_states.h"
#include "lobby/api/lobby_view.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "player/api/sku_costs.h"
#include "promotions/api/promotions.h"
#include "puzzle/api/puzzle.h"
#include "rewards/api/rewards.h"
#include "seasonal/api/seasonal.h"
#include "store/api/store.h"
#include "teams/api/teams.h"
#include "tournaments/api/leaderboards.h"
#include "tournaments/api/tournaments.h"
#include "ui/api/localization_feature.h"
#include "vistas/api/farm_features.h"
#include "wordguess/api/wordguess.h"

namespace Kestrova::Tillwick {

// Depends on neither player nor configuration, because it is also called for a start that is going
// to fail. Anything added here has to keep to that.
void AddStates(IServiceCollection& services) {
    const auto states = std::make_shared<States::StateFactory>();
    // One object under three types: states added through the registry are the ones the factory
    // type makes.
    services.AddSingleton<States::StateFactory, States::IStateRegistry, States::IStateFactory>(states);
    states->Add<AppStateMachine>();
    states->Add<AppStateMachineIdleState>();
    states->Add<LobbyRootState>();
    states->Add<LobbyIdleState>();
    states->Add<LevelRootState>();
    states->Add<LevelIdleState>();
    // This state takes arguments with each entry, so it is given its own function. The arguments
    // come from whoever enters the state, the other two from the context.
    states->Add<WaitPlacementsIdleState, WaitPlacementsIdleState::Args>(
        [](States::IInitializeContext& context, WaitPlacementsIdleState::Args args) {
            return std::make_shared<WaitPlacementsIdleState>(context.Get<PlayerLoop::IUpdateProvider>(),
                                                             context.Get<PlacementCollection>(), args);
        });
    Assets::AddSharedView<LobbyView>(services);
    Assets::AddSharedView<LevelView>(services);
    AddPromotionStates(services, *states);
    services.AddSingleton<States::AppStateMachineWrapper>(std::make_shared<States::AppStateMachineWrapper>());
    services.AddSingleton<States::IStateExtensionPoints>(std::make_shared<States::StateExtensionsPoints>());
}

// Registers services that several features share. Little is made here; most of the work happens in
// the factories, when a service is first asked for.
void AddGameServices(IServiceCollection& services, const IConfiguration& configuration) {
    services.AddSingleton<Assets::IAssetProvider>([](IServiceProvider&) {
        return std::make_unique<Assets::AddressableAssetProvider>(
            Actions::AsyncActionQueues::Current().Foreground);
    });
    services.AddSingleton<Assets::IViewAssetLoader>([](IServiceProvider& provider) {
        return std::make_shared<Assets::ViewAssetLoader>(provider.Get<Assets::IAssetProvider>(),
                                                         provider.Get<Logging::ILoggerFactory>());
    });
    // Downloaded pictures go to a folder of their own in the cache directory, apart from the
    // player's saved data.
    services.AddSingleton<Assets::IImageLoader>([](IServiceProvider& provider) {
        return Assets::ImageLoader::Create(
            provider.Get<Http::IHttpClientFactory>(), provider.Get<Logging::ILoggerFactory>(),
            provider.Get<PlayerLoop::IUpdateProvider>(), engine::Paths::current().cache, "Downloads");
    });
    services.AddSingleton<SkuCostProvider>([](IServiceProvider& provider) {
        return std::make_unique<SkuCostProvider>(provider.Get<Data::IDataProvider>());
    });
    // The interface leads to the same object as the class. A second registration would make
    // another provider, which the initializer below would never fill with prices.
    AddAlias<ISkuCostProvider, SkuCostProvider>(services);
    // The host starts this without waiting for it, so slow prices don't hold up the game. Whoever
    // reads prices early must reckon with their not being there yet.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken token) {
            return provider.Get<SkuCostProvider>().InitializeAsync(std::move(token));
        },
        "InitializeSkuCosts", Hosting::AwaitMode::DoNotAwait);
    // Without an address for the services there is nobody to ask for the country. The updater is
    // then missing, which is why GameRoot::CompleteLoading looks for it with Find.
    if (configuration.HasValue("services_url")) App::CountryCode::AddCountryCode(services);
    Support::Anr::AddAnrSupervisor(services);
    AddCloud(services, configuration);
    services.AddSingleton<UserProfileController>([](IServiceProvider& provider) {
        return std::make_unique<UserProfileController>(provider.Get<UserProfileFeature>(),
                                                       provider.Get<Player>());
    });
    // Fetches the controller and drops the result: the point is that it gets made. Singletons are
    // made on first request, so without this step it would exist only if somebody happened to ask
    // for it.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<UserProfileController>(); },
        "UserProfileDeeds");
}

// The context carries two resolvers, one for the address of the assets and one for that of the
// services.
void AddFeatureContext(IServiceCollection& services) {
    services.AddSingleton<Features::FeatureContext>([](IServiceProvider& provider) {
        const auto& configuration = provider.Get<IConfiguration>();
        // Captures the provider by reference, which is fine only because it is called within this
        // factory; it must not be stored.
        const auto resolver = [&](const std::string& address) {
            return std::make_shared<UrlResolver>(provider.Get<IAppInfo>(), provider.Get<IPlayer>(), address);
        };
        return std::make_unique<Features::FeatureContext>(
            provider, resolver(Configuration::GetAssetsUrl(configuration)),
            resolver(Configuration::GetServicesUrl(configuration)));
    });
    services.AddSingleton<Features::IFeatureTriggerFactory>([](IServiceProvider& provider) {
        return std::make_unique<DefaultTriggerFactory>(provider.Get<IPlayer>());
    });
}

// The order of these calls is the order in which the host initializes the features, so moving a
// line changes start-up even where nothing fails to compile.
void AddFeatures(IServiceCollection& services, const IConfiguration& configuration,
                 engine::Task<void> playerReady) {
    AddPuzzleFeatures(services, configuration);
    AddRewardFeatures(services);
    AddChallengeFeatures(services);
    AddGiftFeatures(services);
    AddSeasonalFeatures(services);
    AddWordGuessFeatures(services);
    AddTeams(services);
    AddLeaderboards(services);
    AddTournamentFeatures(services);
    AddLevelHud(services);
    Vistas::AddFarmFeatures(services);
    AddLocalization(services);
    AddDailyBonusPlacements(services);
    // The store takes the task by move and is the only one here to get it. Another feature that
    // needs it has to be given a copy before this line.
    AddStore(services, std::move(playerReady));
    AddContact(services);  // before the ads: they ask what the player has agreed to
    AddAdvertisements(services);
    AddPromotions(services);
}

}  // namespace Kestrova::Tillwick

#include "app/game_root.h"

#include "app/api/am.h"
#include "app/level_flow.h"
#include "challenges/api/challenges.h"
#include "data/api/url_resolver.h"
#include "data/images/image_loader.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sorting.h"
#include "engine/files/paths.h"
#include "engine/http/transports.h"
#include "engine/scene/links.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_properties.h"
#include "host/api/anr_supervisor.h"
#include "host/api/firebase.h"
#include "host/app/country_code.h"
#include "host/placements/wait_placements_idle_state.h"
#include "host/states/app_state_machine.h"
#include "host/states/state_factory.h"
#include "hud/api/hud.h"
#include "hud/popups/definition_service.h"
#include "player/api/sku_costs.h"
#include "puzzle/features/excellent_word_feature.h"
#include "puzzle/features/tile_feature.h"
#include "puzzle/features/word_game_feature.h"
#include "rewards/api/rewards.h"
#include "ui/api/localization_feature.h"
#include "ui/audio/audio_controller.h"
#include "vistas/api/farm_features.h"

using namespace Kestrova;
using Features::FeatureContext;
using Tillwick::AM;
using Tillwick::PlacementCollection;
using Tillwick::WaitPlacementsIdleState;

ENGINE_DESCRIBE(GameRoot) {
    FIELD(_audioController);
    FIELD(_popupManager);
    FIELD(_story);
    FIELD(_tutorials);
}

GameRoot::GameRoot() = default;
GameRoot::~GameRoot() = default;

void GameRoot::BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                                  Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildLoggerFactory(builder, hostBuilder);
    builder.AddActivitySource("Kestrova.App");
}

void GameRoot::BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder,
                                      Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildHttpClientFactory(builder, hostBuilder);
    // What ships with the game answers; there is no server behind it.
    const auto transport = std::make_shared<engine::LocalTransport>();
    transport->addService("https://services.tillwick.invalid/definitions", Tillwick::AnswerWordDefinitions);
    builder.UseMessageHandler(transport);
}

void GameRoot::ConfigureStartup(IServiceCollection& services, Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::ConfigureStartup(services, hostBuilder);
    Firebase::AddFirebaseSdk(services);
}

engine::Task<std::shared_ptr<IPlayer>> GameRoot::BuildPlayerAsync(Hosting::IHostBuilder& hostBuilder,
                                                                  engine::CancelToken) {
    _playerData = std::make_unique<PlayerData>(hostBuilder.Environment().ApplicationVersion().ToString());
    co_return _playerData->Core();
}

Segments::SegmentFactoryPtr GameRoot::BuildSegmentFactory(const Hosting::IHostEnvironment&, IConfiguration&,
                                                          ISettings&, IPlayer&) {
    return std::make_shared<Segments::PropertyExpressions::SegmentPropertyExpressionFactory>();
}

void GameRoot::ConfigureServices(IServiceCollection& services, IConfiguration* configuration) {
    EngineApplicationRoot::ConfigureServices(services, configuration);
    AddFlow(services);
    if (!configuration || !_playerData) return;

    services.AddSingleton<Player2>(_playerData->Core());
    services.AddSingleton<Tillwick::Player>(_playerData->Player());
    services.AddSingleton<Marrowtap::SaveManager>(_playerData->Saves());
    if (_popupManager) services.AddSingleton<Marrowtap::IPopupManager>(*_popupManager);
    if (_story) services.AddSingleton<Tillwick::INovelController>(*_story);
    if (_tutorials) services.AddSingleton<Tillwick::ITutorialController>(*_tutorials);
    if (auto* audio = dynamic_cast<Sound::AudioController*>(_audioController.get())) {
        services.AddSingleton<Sound::IAudioController>(*audio);
    }
    Support::Anr::AddAnrSupervisor(services);
    if (configuration->HasValue("services_url")) App::CountryCode::AddCountryCode(services);
    AddFeatures(services, *configuration);
}

void GameRoot::AddFlow(IServiceCollection& services) {
    services.AddSingleton<PlacementCollection>(std::make_shared<PlacementCollection>());
    const auto states = std::make_shared<States::StateFactory>();
    services.AddSingleton<States::StateFactory, States::IStateRegistry, States::IStateFactory>(states);
    states->Add<Tillwick::AppStateMachine>();
    states->Add<Tillwick::AppStateMachineIdleState>();
    states->Add<WaitPlacementsIdleState, WaitPlacementsIdleState::Args>(
        [](States::IInitializeContext& context, WaitPlacementsIdleState::Args args) {
            return std::make_shared<WaitPlacementsIdleState>(context.Get<PlayerLoop::IUpdateProvider>(),
                                                             context.Get<PlacementCollection>(), args);
        });
    services.AddSingleton<States::AppStateMachineWrapper>(std::make_shared<States::AppStateMachineWrapper>());
    services.AddSingleton<States::IStateExtensionPoints>(std::make_shared<States::StateExtensionsPoints>());

    _levelFlow = std::make_shared<LevelFlow>();
    services.AddSingleton<Tillwick::IGameManager, Tillwick::IGameSession, Tillwick::IAppInfo>(_levelFlow);
}

void GameRoot::AddFeatures(IServiceCollection& services, const IConfiguration& configuration) {
    const std::string assetsUrl = Configuration::GetAssetsUrl(configuration);
    services.AddSingleton<FeatureContext>([assetsUrl](IServiceProvider& provider) {
        const auto resolver = std::make_shared<Tillwick::UrlResolver>(provider.Get<Tillwick::IAppInfo>(),
                                                                      provider.Get<IPlayer>(), assetsUrl);
        return std::make_unique<FeatureContext>(provider, resolver, resolver);
    });
    services.AddSingleton<Assets::IImageLoader>([](IServiceProvider& provider) {
        return Assets::ImageLoader::Create(
            provider.Get<Http::IHttpClientFactory>(), provider.Get<Logging::ILoggerFactory>(),
            provider.Get<PlayerLoop::IUpdateProvider>(), engine::Paths::current().cache, "images");
    });
    const auto costs = [](IServiceProvider& provider) {
        return std::make_unique<Tillwick::SkuCostProvider>(provider.Get<Data::IDataProvider>());
    };
    services.AddSingleton<Tillwick::SkuCostProvider>(costs);
    services.AddSingleton<ISkuCostProvider>([](IServiceProvider& provider) -> Tillwick::SkuCostProvider& {
        return provider.Get<Tillwick::SkuCostProvider>();
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken token) {
            return provider.Get<Tillwick::SkuCostProvider>().InitializeAsync(std::move(token));
        },
        "Costs");

    Features::AddFeature<Tillwick::TileFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<Tillwick::TileFeature>(provider.Get<FeatureContext>(),
                                                       provider.Get<Assets::IImageLoader>());
    });
    services.AddSingleton<Tillwick::ITileFeature>([](IServiceProvider& provider) -> Tillwick::TileFeature& {
        return provider.Get<Tillwick::TileFeature>();
    });
    Features::AddFeature<Tillwick::WordGameFeature>(services, [assetsUrl](IServiceProvider& provider) {
        return std::make_unique<Tillwick::WordGameFeature>(
            provider.Get<FeatureContext>(), provider.Get<Assets::IImageLoader>(),
            LevelBank::CreateShippedLevelBank("banks/main.json", assetsUrl,
                                              provider.Get<Logging::ILoggerFactory>(),
                                              provider.Get<Http::IHttpClientFactory>()));
    });
    services.AddSingleton<Tillwick::IWordGameFeature>(
        [](IServiceProvider& provider) -> Tillwick::WordGameFeature& {
            return provider.Get<Tillwick::WordGameFeature>();
        });
    Features::AddFeature<Tillwick::ExcellentWordFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<Tillwick::ExcellentWordFeature>(provider.Get<FeatureContext>());
    });
    services.AddSingleton<Tillwick::IExcellentWordFeature>(
        [](IServiceProvider& provider) -> Tillwick::ExcellentWordFeature& {
            return provider.Get<Tillwick::ExcellentWordFeature>();
        });
    Tillwick::AddRewardFeatures(services);
    Tillwick::AddChallengeFeatures(services);
    Tillwick::AddLevelHud(services);
    Vistas::AddFarmFeatures(services);
    Tillwick::AddLocalization(services);
    Tillwick::AddDisabledProductFeatures(services);
}

void GameRoot::OnInitialized() {
    engine::SortingLayers::current().set({"Default", "GameTooltips", "Popups", "Tutorial", "OverAll"});
    AM::SetServices(this);
    _placements = &Get<PlacementCollection>();
    _features = std::make_unique<Features::ServiceProviderFeatureCollection>(*this);
    if (auto* audio = dynamic_cast<Sound::AudioController*>(_audioController.get())) audio->Init();
    Get<States::AppStateMachineWrapper>().StartStateMachine(*this, lifeToken()).forget();
    if (!_playerData) return;
    _playerData->Begin();
    _levelFlow->Begin();
}

void GameRoot::OnUpdate() {
    if (_placements) _placements->Update();
    if (_features) _features->Update();
    if (_playerData) _playerData->Update();
}

void GameRoot::OnFocusLost() {
    if (_playerData) _playerData->SaveNow();
}

void GameRoot::OnStop() {
    if (_playerData) _playerData->SaveNow();
    AM::SetServices(nullptr);
}

/*
 * Assembles the application on top of EngineApplicationRoot. The steps for logging, HTTP, startup
 * and services call the base first and then add the game's part, while the player and the segment
 * factory are made here alone. Once initialised, the root makes itself the source of services for
 * AM, looks up the placements and starts the state machine. Each update then drives the
 * placements, and stopping withdraws the root from AM.
 */
#include "main/game_root.h"

#include "app/api/am.h"
#include "engine/base/type_builder.h"
#include "engine/http/transports.h"
#include "features/api/segment_properties.h"
#include "host/api/anr_supervisor.h"
#include "host/api/firebase.h"
#include "host/app/country_code.h"
#include "host/placements/wait_placements_idle_state.h"
#include "host/states/app_state_machine.h"
#include "host/states/state_factory.h"
#include "player/api/player2.h"

using namespace Kestrova;
using Tillwick::AM;
using Tillwick::PlacementCollection;
using Tillwick::WaitPlacementsIdleState;

ENGINE_DESCRIBE(GameRoot) {}

void GameRoot::BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                                  Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildLoggerFactory(builder, hostBuilder);
    builder.AddActivitySource("Kestrova.App");
}

void GameRoot::BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder,
                                      Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildHttpClientFactory(builder, hostBuilder);
    // What ships with the game answers; there is no server behind it.
    builder.UseMessageHandler(std::make_shared<engine::LocalTransport>());
}

void GameRoot::ConfigureStartup(IServiceCollection& services, Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::ConfigureStartup(services, hostBuilder);
    Firebase::AddFirebaseSdk(services);
}

engine::Task<std::shared_ptr<IPlayer>> GameRoot::BuildPlayerAsync(Hosting::IHostBuilder& hostBuilder,
                                                                  engine::CancelToken) {
    auto player =
        std::make_shared<Player2>(std::string(), hostBuilder.Environment().ApplicationVersion().ToString());
    player->Initialize(nullptr);
    co_return player;
}

Segments::SegmentFactoryPtr GameRoot::BuildSegmentFactory(const Hosting::IHostEnvironment&, IConfiguration&,
                                                          ISettings&, IPlayer&) {
    return std::make_shared<Segments::PropertyExpressions::SegmentPropertyExpressionFactory>();
}

void GameRoot::ConfigureServices(IServiceCollection& services, IConfiguration* configuration) {
    EngineApplicationRoot::ConfigureServices(services, configuration);
    // The waiting state and OnUpdate share this one collection: the state gets it from its
    // context, and OnInitialized keeps a pointer to it.
    const auto placements = std::make_shared<PlacementCollection>();
    services.AddSingleton<PlacementCollection>(placements);

    const auto states = std::make_shared<States::StateFactory>();
    // One factory under three types, so that the states added below are there for whoever asks for
    // either interface.
    services.AddSingleton<States::StateFactory, States::IStateRegistry, States::IStateFactory>(states);
    states->Add<Tillwick::AppStateMachine>();
    states->Add<Tillwick::AppStateMachineIdleState>();
    // This state takes arguments, so it comes with a function that builds it: its services come
    // from the context, its arguments from the caller.
    states->Add<WaitPlacementsIdleState, WaitPlacementsIdleState::Args>(
        [](States::IInitializeContext& context, WaitPlacementsIdleState::Args args) {
            return std::make_shared<WaitPlacementsIdleState>(context.Get<PlayerLoop::IUpdateProvider>(),
                                                             context.Get<PlacementCollection>(), args);
        });
    services.AddSingleton<States::AppStateMachineWrapper>(std::make_shared<States::AppStateMachineWrapper>());
    services.AddSingleton<States::IStateExtensionPoints>(std::make_shared<States::StateExtensionsPoints>());

    // Without a configuration the setup ends here. The placements and states are registered by
    // then; the two services below are left out.
    if (!configuration) return;
    Support::Anr::AddAnrSupervisor(services);
    if (configuration->HasValue("services_url")) App::CountryCode::AddCountryCode(services);
}

void GameRoot::OnInitialized() {
    // Comes before the start of the state machine, so that states can already look up services
    // through AM.
    AM::SetServices(this);
    _placements = &Get<PlacementCollection>();
    // Nothing waits for this task. It gets the life token so that it can end together with the
    // root.
    Get<States::AppStateMachineWrapper>().StartStateMachine(*this, lifeToken()).forget();
}

void GameRoot::OnUpdate() {
    // The pointer is null until OnInitialized has run, so an earlier update does nothing.
    if (_placements) _placements->Update();
}

void GameRoot::OnStop() {
    // AM was given a plain pointer to this root, so it is taken back before the root goes away.
    AM::SetServices(nullptr);
}

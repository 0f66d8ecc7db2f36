/*
 * Declares the root that fills in the steps of EngineApplicationRoot: the Build and Configure
 * methods supply what the application consists of, and the On methods follow it while it runs.
 */
#pragma once

#include "host/api/placement_collection.h"
#include "host/app/engine_application_root.h"

// The game's root, as far as the game exists: a new player each time, the flow of the application in its idle state,
// and placements without listeners.
class GameRoot final : public Kestrova::App::EngineApplicationRoot {
    ENGINE_TYPE(GameRoot, EngineApplicationRoot)

protected:
    void BuildLoggerFactory(Kestrova::Logging::ILoggerFactoryBuilder& builder,
                            Kestrova::Hosting::IHostBuilder& hostBuilder) override;
    void BuildHttpClientFactory(Kestrova::Http::IHttpClientFactoryBuilder& builder,
                                Kestrova::Hosting::IHostBuilder& hostBuilder) override;
    void ConfigureStartup(Kestrova::IServiceCollection& services,
                          Kestrova::Hosting::IHostBuilder& hostBuilder) override;
    engine::Task<std::shared_ptr<Kestrova::IPlayer>> BuildPlayerAsync(
        Kestrova::Hosting::IHostBuilder& hostBuilder, engine::CancelToken token) override;
    Kestrova::Segments::SegmentFactoryPtr BuildSegmentFactory(
        const Kestrova::Hosting::IHostEnvironment& environment, Kestrova::IConfiguration& configuration,
        Kestrova::ISettings& settings, Kestrova::IPlayer& player) override;
    // `configuration` may be null; fewer services are registered then.
    void ConfigureServices(Kestrova::IServiceCollection& services,
                           Kestrova::IConfiguration* configuration) override;
    // Sets `_placements`, so updates have no effect on placements before this call.
    void OnInitialized() override;
    void OnUpdate() override;
    void OnStop() override;

private:
    // Not owned: it points to the collection that ConfigureServices registers as a singleton, and
    // is only valid as long as the services are.
    Kestrova::Tillwick::PlacementCollection* _placements = nullptr;
};

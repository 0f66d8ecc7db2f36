#pragma once

#include <memory>

#include "app/player_data.h"
#include "host/api/placement_collection.h"
#include "host/app/engine_application_root.h"
#include "story/api/tutorials.h"
#include "ui/api/audio.h"
#include "ui/api/popups.h"

class LevelFlow;
namespace Kestrova::Features {
class ServiceProviderFeatureCollection;
}

// The game's root: the player with his save, the game's services and live features, and the way from level to level.
class GameRoot final : public Kestrova::App::EngineApplicationRoot {
    ENGINE_TYPE(GameRoot, EngineApplicationRoot)

public:
    GameRoot();
    ~GameRoot() override;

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
    void ConfigureServices(Kestrova::IServiceCollection& services,
                           Kestrova::IConfiguration* configuration) override;
    void OnInitialized() override;
    void OnUpdate() override;
    void OnFocusLost() override;
    void OnStop() override;

private:
    void AddFlow(Kestrova::IServiceCollection& services);
    void AddFeatures(Kestrova::IServiceCollection& services, const Kestrova::IConfiguration& configuration);

    engine::Ref<engine::Component> _audioController;
    engine::Ref<Marrowtap::IPopupManager> _popupManager;
    engine::Ref<Kestrova::Tillwick::INovelController> _story;
    engine::Ref<Kestrova::Tillwick::ITutorialController> _tutorials;
    std::unique_ptr<PlayerData> _playerData;
    std::shared_ptr<LevelFlow> _levelFlow;
    Kestrova::Tillwick::PlacementCollection* _placements = nullptr;
    std::unique_ptr<Kestrova::Features::ServiceProviderFeatureCollection> _features;
};

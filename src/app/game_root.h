#pragma once

#include <memory>

#include "app/game_manager.h"
#include "app/game_session.h"
#include "app/player_data.h"
#include "app/start/engine_application_root.h"
#include "data/api/connection_status.h"
#include "host/api/placement_collection.h"
#include "story/api/tutorials.h"
#include "ui/api/audio.h"
#include "ui/api/popups.h"

namespace Kestrova::Features {
class ServiceProviderFeatureCollection;
}
namespace Kestrova::Tillwick {
class GameReminders;
class NewDay;
class OnlineFeatures;
}  // namespace Kestrova::Tillwick

// How the player is told that there can't be a game: in a window of the desktop, unless the program set another way.
struct FailureMessage {
    FailureMessage();
    std::function<void(const std::string& text)> show;
};

// The game's root: makes the player, his save, the game's services and live features, starts the game on the farm, and
// drives it from frame to frame.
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
    void OnStart() override;
    void ConfigureStartup(Kestrova::IServiceCollection& services,
                          Kestrova::Hosting::IHostBuilder& hostBuilder) override;
    engine::Task<std::shared_ptr<Kestrova::IPlayer>> BuildPlayerAsync(
        Kestrova::Hosting::IHostBuilder& hostBuilder, engine::CancelToken token) override;
    Kestrova::Segments::SegmentFactoryPtr BuildSegmentFactory(
        const Kestrova::Hosting::IHostEnvironment& environment, Kestrova::IConfiguration& configuration,
        Kestrova::ISettings& settings, Kestrova::IPlayer& player) override;
    void OnConfigurationFetched(const Kestrova::Data::Remote::DataRequestResult& result) override;
    void ConfigureServices(Kestrova::IServiceCollection& services,
                           Kestrova::IConfiguration* configuration) override;
    void OnInitialized() override;
    void OnInitializeCompleted(const std::optional<engine::Error>& error) override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFocusLost() override;
    void OnStop() override;

private:
    using SelfRef = engine::Ref<GameRoot>;
    static engine::Task<void> CompleteLoading(SelfRef self);
    // Players of certain segments begin without a story, or with the levels.
    void ChooseBeginning();
    void ReportLoyalty();
    void ReportConfiguration(const Kestrova::Data::Remote::DataRequestResult& result);
    // Takes the loading screen away when the farm behind it has been drawn.
    static engine::Task<void> UncoverGame();
    // The game can't be played: tells the player why, and ends.
    static void TellOfFailure(const std::string& reason);

    engine::Ref<Sound::IAudioController> _audioController;
    engine::Ref<Marrowtap::IPopupManager> _popupManager;
    engine::Ref<Kestrova::GameManager> _gameManager;
    engine::Ref<Kestrova::Tillwick::INovelController> _story;
    engine::Ref<Kestrova::Tillwick::ITutorialController> _tutorials;

    std::shared_ptr<Kestrova::GameSession> _session;
    std::shared_ptr<Kestrova::Http::HttpConnectionStatusHandler> _httpConnectionStatusHandler;
    std::unique_ptr<PlayerData> _playerData;
    engine::CompletionSource<void> _playerReady;
    // Came before there was anybody to tell.
    std::optional<Kestrova::Data::Remote::DataRequestResult> _fetchedConfiguration;
    Kestrova::Tillwick::PlacementCollection* _placements = nullptr;
    std::unique_ptr<Kestrova::Features::ServiceProviderFeatureCollection> _features;
    std::unique_ptr<Kestrova::Tillwick::OnlineFeatures> _onlineFeatures;
    std::unique_ptr<Kestrova::Tillwick::GameReminders> _reminders;
    std::unique_ptr<Kestrova::Tillwick::NewDay> _newDay;
};

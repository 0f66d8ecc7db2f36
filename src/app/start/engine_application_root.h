#pragma once

#include <memory>
#include <optional>

#include "analytics/api/consent.h"
#include "app/start/crashlytics.h"
#include "app/start/session_info.h"
#include "core/actions/async_action_queue.h"
#include "core/api/messenger.h"
#include "core/logging/logger_factory.h"
#include "core/update/update_dispatcher.h"
#include "data/api/configuration.h"
#include "data/api/http_factory.h"
#include "data/api/remote_archive.h"
#include "engine/scene/component.h"
#include "engine/scene/main_loop.h"
#include "features/api/segment_services.h"
#include "features/segments/bi_property_collection.h"
#include "features/segments/segment_collection.h"
#include "host/api/app_config.h"
#include "host/api/startup_metrics.h"
#include "host/hosting/host_builder.h"

namespace Kestrova::App {

// The component that boots the application, drives it and takes it down again. It makes what everything else stands on
// when it is created: the log, HTTP, the message bus, the update dispatcher and the action queues. After its start it
// runs the start-up sequence in the background: player, configuration and settings side by side; the start-up
// initializers; the game's services; the container; the host initializers. Each phase is guarded: a failing one is
// reported, and the next ones go on with what there is. `destroyed` ends everything in a fixed order.
//
// The game derives its root from it and fills in the hooks. As a service provider it answers from the container, and
// with nothing before that is built.
class EngineApplicationRoot : public engine::Component, public IServiceProvider {
    ENGINE_TYPE(EngineApplicationRoot, engine::Component)

public:
    EngineApplicationRoot();
    ~EngineApplicationRoot() override;

    // The session's root; none before it is created and after it is destroyed.
    static EngineApplicationRoot* Instance();

    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override;
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier& identifier) override;

    // The same for whoever may still ask when the root has gone.
    IServiceProvider& LastingServices() const { return *_owned; }

    Logging::ILogger& Logger() const { return *_owned->logger; }
    Logging::LoggerFactory& LoggerFactory() const { return *_owned->loggerFactory; }
    Messaging::IMessenger& Messenger() const { return *_owned->messenger; }
    const IApplicationBuildInfo* BuildInfo() const { return _buildInfo.get(); }
    const SessionInfo::IApplicationSessionInfo& SessionInfo() const { return *_owned->session; }
    const App::StartupMetrics& StartupMetrics() const { return *_owned->startupMetrics; }
    // None in a scene without a configuration.
    const Tillwick::AppConfig* AppConfig() const { return _releaseConfig.get(); }
    const Tillwick::AppConfig* DebugAppConfig() const { return _debugConfig.get(); }
    // What content on the servers is filed under.
    std::string VersionTag() const { return GetApplicationVersionTag(_owned->hostBuilder->Environment()); }
    // Also after an initialization that failed.
    bool IsInitialized() const { return _initialized; }

    void created() final;
    void started() final;
    void lateUpdate() final;
    void applicationFocus(bool focused) final;
    void applicationPause(bool paused) final;
    void applicationQuit() final;
    void destroyed() final;

protected:
    // Start-up, in the order of the calls.
    virtual void BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                                    Hosting::IHostBuilder& hostBuilder);
    virtual void BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder,
                                        Hosting::IHostBuilder& hostBuilder);
    virtual void OnStart() {}
    // The only place where start-up initializers can be registered.
    virtual void ConfigureStartup(IServiceCollection& services, Hosting::IHostBuilder& hostBuilder);
    virtual engine::Task<std::shared_ptr<IPlayer>> BuildPlayerAsync(Hosting::IHostBuilder& hostBuilder,
                                                                    engine::CancelToken token) = 0;
    virtual void BuildConfiguration(Configuration::IConfigurationBuilder& builder,
                                    Hosting::IHostBuilder& hostBuilder);
    virtual Segments::SegmentFactoryPtr BuildSegmentFactory(const Hosting::IHostEnvironment& environment,
                                                            IConfiguration& configuration,
                                                            ISettings& settings, IPlayer& player) = 0;
    // The game registers its services here. The configuration is none when it couldn't be built.
    virtual void ConfigureServices(IServiceCollection& services, IConfiguration* configuration);
    virtual void OnInitialized() {}
    // The very end of the initialization, with what it failed on.
    virtual void OnInitializeCompleted(const std::optional<engine::Error>& error) {}

    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnFocus() {}
    virtual void OnFocusLost() {}
    virtual void OnPause() {}
    virtual void OnResume() {}
    virtual void OnStop() {}
    virtual void OnLowMemory();
    virtual void OnMemoryUsageChanged(engine::MemoryLevel level);
    // A newer configuration archive has been fetched.
    virtual void OnConfigurationFetched(const Data::Remote::DataRequestResult& result);
    // Reports an error through the first channel that there is.
    virtual void OnUnhandledException(const engine::Error& error);
    virtual void ResetServices();

    [[noreturn]] void ThrowMissing(const DependencyInjection::ServiceIdentifier& identifier) override;

private:
    using RootRef = engine::Ref<EngineApplicationRoot>;

    // What the root has made. Its use ends with the root; its memory goes with the session, since operations that were
    // waiting may still come back to it.
    struct Owned final : IServiceProvider {
        ~Owned() override;
        std::shared_ptr<engine::Object> GetService(
            const DependencyInjection::ServiceIdentifier& identifier) override;
        std::vector<std::shared_ptr<engine::Object>> GetServices(
            const DependencyInjection::ServiceIdentifier& identifier) override;
        std::shared_ptr<Support::Crashlytics::CrashlyticsApi> crashlytics;
        std::shared_ptr<EngineApplicationSession> session;
        std::shared_ptr<App::StartupMetrics> startupMetrics;
        std::unique_ptr<Hosting::HostBuilder> hostBuilder;
        std::unique_ptr<Logging::LoggerFactory> loggerFactory;
        std::unique_ptr<Logging::ILogger> logger;
        std::shared_ptr<Http::HttpClientFactory> httpClientFactory;
        std::unique_ptr<PlayerLoop::UpdateDispatcher> updateDispatcher;
        std::shared_ptr<Messaging::IMessenger> messenger;
        std::unique_ptr<Actions::AsyncActionQueue> foregroundActionQueue, backgroundActionQueue,
            largeContentActionQueue;
        Segments::Collections::AsyncSegmentCollection segmentCollection;
        Segments::BiProperties::BiPropertyCollection biProperties;
        std::shared_ptr<Data::Remote::RemoteZipArchiveDataProvider> dataProvider;
        std::shared_ptr<Configuration::ConfigurationRoot> configuration;
        engine::CompletionSource<void> configurationFetched;
        engine::Task<void> configurationReload;  // none when nothing newer came
        std::shared_ptr<ISettings> settings;
        std::shared_ptr<IPlayer> player;
        std::unique_ptr<Hosting::Host> host;
    };

    void Create();
    void MakeLoggerFactory();
    void MakeHttpClientFactory();
    std::unique_ptr<Actions::AsyncActionQueue> MakeQueue(const char* tag, int concurrencyLevel,
                                                         Actions::IAsyncActionQueue*& published);
    void LogFacts();
    void RegisterPlayerConfiguration(IServiceCollection& services);
    void Breadcrumb(std::string text);
    bool Guard(const std::function<void()>& call);
    // Ends what is there; the error of one doesn't keep the next.
    void DisposeGuarded(IDisposable* disposable);

    // Each of these waits; they go on only while the root lives.
    static engine::Task<void> InitializeAsync(RootRef self, engine::CancelToken token);
    static engine::Task<void> StartupAsync(RootRef self, engine::CancelToken token);
    static engine::Task<void> UntilEventsAreKnown(RootRef self, engine::CancelToken token);
    static engine::Task<void> InitializePlayerAsync(RootRef self, engine::CancelToken token);
    static engine::Task<void> InitializeConfigurationAsync(RootRef self, engine::CancelToken token);
    static engine::Task<void> InitializeSettingsAsync(RootRef self, engine::CancelToken token);
    engine::Task<std::shared_ptr<Data::Remote::RemoteZipArchiveDataProvider>>
    CreateConfigurationDataProviderAsync(const std::string& versionTag);
    // What it ended with stands in its trace, and a failure in the log.
    void EndPhase(TracedPhase& phase, const std::optional<engine::Error>& failure);
    void CompleteInitialize(const std::optional<engine::Error>& error);

    std::shared_ptr<App::BuildInfo> _buildInfo;
    std::shared_ptr<Tillwick::AppConfig> _debugConfig, _releaseConfig;
    // Stand in scenes, but decide nothing: the lowest level is always Information, and consent never asks to track.
    Logging::LogLevel _minLogLevel = Logging::LogLevel::Trace;
    Consent::TrackingAuthorizationModes _attMode = Consent::TrackingAuthorizationModes::None;
    bool _writeToEngineConsole = false;
    int _startupTimeout = 2, _initializeTimeout = 20;  // seconds
    // 0 or less: no queue.
    int _foregroundQueueConcurrencyLevel = 3, _backgroundQueueConcurrencyLevel = 2,
        _largeContentQueueConcurrencyLevel = 1;
    bool _requestConsent = true, _tagForUnderAgeOfConsent = false, _requestServerSegments = true;

    std::shared_ptr<Owned> _owned;
    std::shared_ptr<Diagnostics::Activity> _initializeActivity;
    engine::Subscription _configurationChanged;
    bool _awakeCompleted = false, _initializing = false, _initialized = false;
};

}  // namespace Kestrova::App

/*
 * Takes the root from its first asynchronous step to a logged result, with each phase traced.
 * InitializeAsync registers what already exists, lets StartupAsync load player, configuration and
 * settings side by side and run the initializers, then builds and starts the host and ends in
 * CompleteInitialize. The phases hand their results to each other through _owned. The root can go
 * away during any wait, so self is tested again after a co_await before it is used. Most failures
 * are reported and the sequence goes on with what it has.
 */
#include "app/start/engine_application_root.h"
#include "app/start/startup_initializers.h"
#include "engine/base/async.h"
#include "engine/base/patience.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/prefs/preferences.h"
#include "platform/services.h"
#include "player/api/player_interfaces.h"

// The root's way from its start to "Initialize completed".

namespace Kestrova::App {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using engine::TimeSpan;
using Hosting::IHostBuilder;

namespace {

// The tick is a signed 32-bit count of milliseconds that wraps, so the difference is taken
// unsigned, where wrapping is defined. From 2147483600 to -2147483596 it gives 100 ms. Spans
// beyond 2147483647 ms, about 24.8 days, would come out negative.
TimeSpan Since(std::int32_t tick) {
    const auto now = static_cast<std::uint32_t>(engine::Session::current().clock().tick());
    return TimeSpan::fromMilliseconds(static_cast<std::int32_t>(now - static_cast<std::uint32_t>(tick)));
}
std::int32_t Tick() {
    return engine::Session::current().clock().tick();
}

}  // namespace

Task<void> EngineApplicationRoot::InitializeAsync(RootRef self, CancelToken token) {
    // This copy keeps the builder and the metrics alive for the references below, even if the root
    // goes away during a wait.
    const std::shared_ptr<Owned> owned = self->_owned;
    Hosting::HostBuilder& hostBuilder = *owned->hostBuilder;
    App::StartupMetrics& metrics = *owned->startupMetrics;
    const std::int32_t start = Tick();
    metrics.TimeToInitialize = TimeSpan::fromSeconds(engine::Session::current().clock().realtime());
    // Arms CompleteInitialize, which does its work once and clears the flag.
    self->_initializing = true;

    // Runs a synchronous step as a phase of its own. An exception ends in EndPhase and goes no
    // further, so the next step still runs.
    const auto guarded = [&self](const char* name, const std::function<void()>& work) {
        TracedPhase phase(name);
        std::optional<Error> failure;
        try {
            work();
        } catch (...) {
            failure = Error::current();
        }
        self->EndPhase(phase, failure);
    };
    guarded("ConfigureStartup", [&] { self->ConfigureStartup(hostBuilder.Services(), hostBuilder); });
    {
        TracedPhase phase("Startup");
        std::optional<Error> failure;
        try {
            co_await StartupAsync(self, token);
        } catch (...) {
            failure = Error::current();
        }
        // With the root gone nobody is left to report to. The phase then ends without a status,
        // through its destructor.
        if (!self) co_return;
        self->EndPhase(phase, failure);
    }
    // Services are set up by what has just been fetched.
    try {
        // OnConfigurationFetched stores this task when a changed archive has arrived. It is null
        // if nothing changed, and then there is nothing to wait for.
        if (owned->configurationReload) co_await owned->configurationReload;
    } catch (...) {
        if (self) self->OnUnhandledException(Error::current());
    }
    if (!self) co_return;
    // Set before Start, so that an error raised from there on finds the handler. The handler tests
    // self because the collection may call it after the root has gone.
    owned->segmentCollection.SetUnhandledExceptionHandler([self](const Error& error) {
        if (self) self->OnUnhandledException(error);
    });
    owned->segmentCollection.Start();
    guarded("ConfigureServices",
            [&] { self->ConfigureServices(hostBuilder.Services(), owned->configuration.get()); });

    // From here on a failure is kept instead of reported at once, because CompleteInitialize needs
    // it to choose the outcome. If Build throws, the outer catch takes the error and the start of
    // the host and OnInitialized are both skipped.
    std::optional<Error> failure;
    try {
        co_await engine::nextFrame();
        if (!self) co_return;
        {
            TracedPhase phase("BuildHost");
            owned->host = hostBuilder.Build();
            phase.Succeed();
        }
        co_await engine::nextFrame();
        if (!self) co_return;
        // Caught separately from the outer try, so that InitializeTime is measured for a failed
        // start too.
        try {
            co_await owned->host->StartAsync(token);
        } catch (...) {
            failure = Error::current();
        }
        if (!self) co_return;
        metrics.InitializeTime = Since(start);
        // The farm comes in a frame of its own.
        co_await engine::nextFrame();
        if (!self) co_return;
        // A host that failed to start is reported and then forgotten: OnInitialized still runs and
        // the outcome is "completed". A cancellation stays in failure, skips OnInitialized and
        // ends as "cancelled".
        if (failure && !failure->isCancelled()) {
            self->OnUnhandledException(*failure);
            failure.reset();
        }
        if (!failure) self->OnInitialized();
    } catch (...) {
        failure = Error::current();
    }
    if (self) self->CompleteInitialize(failure);
}

// The common end of a phase: sets its status and reports the failure without rethrowing it, so the
// caller carries on.
void EngineApplicationRoot::EndPhase(TracedPhase& phase, const std::optional<Error>& failure) {
    if (!failure) return phase.Succeed();
    phase.Fail(*failure);
    OnUnhandledException(*failure);
}

void EngineApplicationRoot::CompleteInitialize(const std::optional<Error>& error) {
    // A second call, or one without a running InitializeAsync, finds the flag false and leaves at
    // once.
    if (!std::exchange(_initializing, false)) return;
    // Takes over the activity that spans the whole start and leaves null in the member. It ends
    // when this method returns, so the work of OnInitializeCompleted counts in its time.
    TracedPhase phase(std::exchange(_initializeActivity, nullptr));
    std::string text = "Initialize completed";
    if (!error) {
        Logging::Info(Logger(), text);
        phase.Succeed();
    } else if (error->isCancelled()) {
        // The assignment inside the call changes text for the breadcrumb below as well.
        Logging::Warning(Logger(), text = "Initialize cancelled");
        phase.Fail(*error);
    } else {
        OnUnhandledException(*error);
        Logging::Error(Logger(), text = "Initialize failed");
        phase.Fail(*error);
    }
    Breadcrumb(text);
    App::StartupMetrics& metrics = *_owned->startupMetrics;
    metrics.TimeToInitialized = TimeSpan::fromSeconds(engine::Session::current().clock().realtime());
    // Set for a failed or cancelled start too: it says that the start is over, not that it
    // succeeded.
    _initialized = true;
    Logging::Log(Logger(), Logging::LogLevel::Information, {},
                 "Startup metrics: TimeToAwake = {TimeToAwake:N}s, TimeToStart = {TimeToStart:N}s, "
                 "TimeToInitialize = {TimeToInitialize:N}s, InitializeTime = {InitializeTime:N}s, "
                 "TimeToInitialized = {TimeToInitialized:N}s, ConsentTime = {ConsentTime:N}s, "
                 "ConfigurationInitTime = {ConfigurationInitTime:N}s",
                 metrics.TimeToAwake.totalSeconds(), metrics.TimeToStart.totalSeconds(),
                 metrics.TimeToInitialize.totalSeconds(), metrics.InitializeTime.totalSeconds(),
                 metrics.TimeToInitialized.totalSeconds(), metrics.ConsentTime.totalSeconds(),
                 metrics.ConfigurationInitTime.totalSeconds());
    // Comes last, so that OnInitializeCompleted finds the metrics filled in and _initialized set.
    Guard([&] { OnInitializeCompleted(error); });
}

Task<void> EngineApplicationRoot::StartupAsync(RootRef self, CancelToken token) {
    // Taken before the loading, because loading and initializers share one timeout.
    const std::int32_t start = Tick();
    co_await engine::whenAll({InitializePlayerAsync(self, token), InitializeConfigurationAsync(self, token),
                              InitializeSettingsAsync(self, token)});
    if (!self) co_return;
    Hosting::HostBuilder& hostBuilder = *self->_owned->hostBuilder;
    // Has to come before the initializers are invoked: ConfigurationInitializer is made from the
    // IConfiguration and the data provider that are registered here.
    self->RegisterPlayerConfiguration(hostBuilder.Services());
    // With a timeout of 5 s and 3.2 s spent on loading, the initializers get 1.8 s. If loading
    // took 6 s, the result of -1 s is raised to zero.
    const TimeSpan remaining = TimeSpan::fromSeconds(self->_startupTimeout) - Since(start);
    co_await hostBuilder.InvokeStartupInitializersAsync(std::max(remaining, TimeSpan::zero()), token);
    // This wait is not part of the timeout above and can add up to its own six seconds.
    if (self) co_await UntilEventsAreKnown(self, token);
}

// What ships with a new version has no dates of events, and the features would do without them until the next start. So its
// first one has more patience with the server.
Task<void> EngineApplicationRoot::UntilEventsAreKnown(RootRef self, CancelToken token) {
    constexpr const char* key = "waited_for_events_of";
    const TimeSpan patience = TimeSpan::fromSeconds(6);
    const std::shared_ptr<Owned> owned = self->_owned;
    const std::string version = owned->hostBuilder->Environment().ApplicationVersion().ToString();
    engine::Preferences& preferences = engine::Preferences::current();
    const bool isFirst = preferences.getText(key) != version;
    // Stored before the decision, so a version gets one chance to wait, whether or not it is used.
    // After an update from 1.4.0 to 1.5.0 the texts differ once; at the next start they are equal
    // and the method returns at once.
    if (isFirst) preferences.setText(key, version);
    const auto served = owned->dataProvider ? owned->dataProvider->DataInfo() : std::nullopt;
    // Without a provider, or without information from it, this is false and there is no wait.
    const bool isMissing = served && served->DataSource == Data::Remote::DataSourceTypes::Default;
    // A new player has no events yet.
    if (!isFirst || !isMissing || owned->session->SessionIndex() == 0) return engine::doneTask();
    // ConfigurationInitializer completes this task after a failed request too, so a player who is
    // offline need not sit out the full six seconds.
    return engine::waitAtMost(patience, owned->configurationFetched.task(), std::move(token));
}

Task<void> EngineApplicationRoot::InitializePlayerAsync(RootRef self, CancelToken token) {
    TracedPhase phase("InitializePlayer");
    std::optional<Error> failure;
    try {
        auto player = co_await self->BuildPlayerAsync(*self->_owned->hostBuilder, token);
        if (!self) co_return;
        self->_owned->player = std::move(player);
        phase.Succeed();
    } catch (...) {
        failure = Error::current();
    }
    // Reported here and not thrown, so a missing player doesn't stop StartupAsync.
    // RegisterPlayerConfiguration then leaves IPlayer out. A cancellation is not reported.
    if (failure && !failure->isCancelled() && self) self->OnUnhandledException(*failure);
}

Task<void> EngineApplicationRoot::InitializeConfigurationAsync(RootRef self, CancelToken token) {
    TracedPhase phase("InitializeConfiguration");
    const std::int32_t start = Tick();
    std::optional<Error> failure;
    try {
        const std::string versionTag = GetApplicationVersionTag(self->_owned->hostBuilder->Environment());
        const auto provider =
            co_await engine::withCancellation(self->CreateConfigurationDataProviderAsync(versionTag), token);
        if (!self) co_return;
        // Stored before the configuration is built, since BuildConfiguration reads it from _owned.
        // If the build fails, the provider can still be registered.
        self->_owned->dataProvider = provider;
        // Only the first change is followed. One that comes while the configuration is being built waits for it.
        const auto early = std::make_shared<std::optional<Data::Remote::DataRequestResult>>();
        // The handler may run after this coroutine has ended, which is why it shares ownership of
        // early. A change that came before the configuration exists would be lost without it, as
        // OnConfigurationFetched does nothing then.
        self->_configurationChanged =
            provider->Changed.subscribe([self, early](const Data::Remote::DataRequestResult& result) {
                self->_configurationChanged.reset();
                if (self->_owned->configuration) {
                    self->OnConfigurationFetched(result);
                } else {
                    *early = result;
                }
            });
        Configuration::ConfigurationBuilder builder;
        self->BuildConfiguration(builder, *self->_owned->hostBuilder);
        auto configuration = co_await builder.BuildAsync(token);
        if (!self) co_return;
        self->_owned->configuration = std::move(configuration);
        // Catches up on a change that arrived during BuildAsync, now that there is a configuration
        // to reload.
        if (*early) self->OnConfigurationFetched(**early);
    } catch (...) {
        failure = Error::current();
    }
    if (!self) co_return;
    self->EndPhase(phase, failure);
    // Measured for a failed phase as well.
    self->_owned->startupMetrics->ConfigurationInitTime = Since(start);
}

Task<std::shared_ptr<Data::Remote::RemoteZipArchiveDataProvider>>
EngineApplicationRoot::CreateConfigurationDataProviderAsync(const std::string& versionTag) {
    // Not a coroutine, so this is thrown at the call itself, inside the try of
    // InitializeConfigurationAsync. The start then goes on without provider and configuration.
    if (!_releaseConfig) throw Error::invalidOperation("The scene has no application configuration.");
    const engine::Paths& paths = engine::Paths::current();
    Data::Remote::RemoteZipArchiveDataProviderBuilder builder(LoggerFactory(), *_owned->httpClientFactory,
                                                              "Configuration");
    // The same tag goes into the address and into the builder, so both speak of one version.
    return builder.WithBaseUri(_releaseConfig->GetConfigsUrl({}, versionTag))
        .WithFileCache(paths.persistent, TimeSpan::fromDays(3), TimeSpan::fromHours(2))
        .WithStreamingAssetsFallback()
        .WithTempDirectory(paths.cache)
        .WithJsonDataDeserializer(true)
        .WithZipEntriesCacheEnabled()
        .WithVersionTag(versionTag)
        .WithRequiredRecord("gc", Configuration::GameClientConfigType())
        .WithAutoSync()
        .BuildAsync();
}

Task<void> EngineApplicationRoot::InitializeSettingsAsync(RootRef self, CancelToken token) {
    TracedPhase phase("InitializeSettings");
    const std::string path =
        engine::files::join(self->_owned->hostBuilder->Environment().DataDir(), "prefs.bin");
    // Nothing is caught here: a failure leaves with the task, for StartupAsync to meet.
    auto settings = co_await Configuration::BuildFileSettingsAsync(path, token);
    if (!self) co_return;
    self->_owned->settings = std::move(settings);
    phase.Succeed();
}

// Expects _owned->dataProvider to be set already. The values in replacements are collected first,
// because the list is moved away in the last call.
void EngineApplicationRoot::BuildConfiguration(Configuration::IConfigurationBuilder& builder,
                                               IHostBuilder& hostBuilder) {
    const Hosting::IHostEnvironment& environment = hostBuilder.Environment();
    std::vector<std::pair<std::string, std::string>> replacements{
        {"platform", environment.PlatformName()},
        {"lang", platform::Services::current().device.languageCode},
        {"version", GetApplicationVersionTag(environment)}};
    if (_releaseConfig) {
        const std::string assetsUrl = _releaseConfig->GetString(SerializableAppConfig::AssetsUrlKey);
        // An empty address is left out, so base_url is either absent or has a value.
        if (!assetsUrl.empty()) replacements.emplace_back("base_url", assetsUrl);
        builder.Sources().push_back(_releaseConfig);
    }
    AddGameClientConfig(builder, _owned->dataProvider, std::move(replacements));
}

void EngineApplicationRoot::OnConfigurationFetched(const Data::Remote::DataRequestResult&) {
    // Starts the reload without waiting. InitializeAsync awaits the stored task before it
    // configures the services.
    if (_owned->configuration) _owned->configurationReload = _owned->configuration->ReloadAsync();
}

// Registers what exists before anything is loaded; the loaded parts follow in
// RegisterPlayerConfiguration. The factories given here are called later, so they may ask for
// services that are not registered yet.
void EngineApplicationRoot::ConfigureStartup(IServiceCollection& services, IHostBuilder& hostBuilder) {
    Owned& owned = *_owned;
    if (_buildInfo) services.AddSingleton<IApplicationBuildInfo, App::BuildInfo>(_buildInfo);
    if (_releaseConfig) services.AddSingleton<SerializableAppConfig>(_releaseConfig);
    services.AddSingleton<SessionInfo::IApplicationSessionInfo>(owned.session);
    services.AddSingleton<PlayerLoop::IUpdateProvider>(*owned.updateDispatcher);
    services.AddSingleton<Support::Crashlytics::ICrashlyticsApi>(owned.crashlytics);
    services.AddSingleton<Logging::LoggerFactory, Logging::ILoggerFactory>(*owned.loggerFactory);
    services.AddSingleton<Logging::ILogger>(*owned.logger);
    services.AddSingleton<Messaging::IMessenger>(*owned.messenger);
    services.AddSingleton<Http::HttpClientFactory, Http::IHttpClientFactory>(owned.httpClientFactory);
    // Builds on the factory registered just above, under its concrete type, and wraps that
    // factory's message handler in another one.
    services.AddKeyedSingleton<Http::IHttpClientFactory>("EWR", [](IServiceProvider& provider) {
        auto& factory = provider.Get<Http::HttpClientFactory>();
        return factory.WithMessageHandler(Http::MakeEngineWebRequestHandler(factory.MessageHandler()));
    });
    // The queues are optional. The background queue also serves those who ask for a queue without
    // a key; the other two are found by key alone.
    if (owned.backgroundActionQueue) {
        services.AddSingleton<Actions::IAsyncActionQueue>(*owned.backgroundActionQueue);
        services.AddKeyedSingleton<Actions::IAsyncActionQueue>("Background", *owned.backgroundActionQueue);
    }
    if (owned.foregroundActionQueue) {
        services.AddKeyedSingleton<Actions::IAsyncActionQueue>("Foreground", *owned.foregroundActionQueue);
    }
    if (owned.largeContentActionQueue) {
        services.AddKeyedSingleton<Actions::IAsyncActionQueue>("LargeContent",
                                                               *owned.largeContentActionQueue);
    }
    services.AddSingleton<App::StartupMetrics>(owned.startupMetrics);

    if (_requestConsent) {
        Consent::AddConsent(services, _tagForUnderAgeOfConsent, Consent::TrackingAuthorizationModes::None);
    }
    Segments::AddSegments(
        services,
        [self = RootRef(this)](const Hosting::IHostEnvironment& environment, IConfiguration& configuration,
                               ISettings& settings, IPlayer& player) {
            return self->BuildSegmentFactory(environment, configuration, settings, player);
        },
        owned.segmentCollection, owned.biProperties, owned.configurationFetched.task());
    if (_requestServerSegments) Segments::AddServerSegments(services);

    // The initializer gets its own copy of the completion source, but it has to complete the same
    // task that UntilEventsAreKnown waits for.
    Hosting::AddStartupInitializer(services, [&hostBuilder, &owned](IServiceProvider& provider) {
        return std::make_unique<ConfigurationInitializer>(
            provider.Get<IConfiguration>(), provider.Get<Data::Remote::RemoteZipArchiveDataProvider>(),
            hostBuilder.Environment(), owned.configurationFetched);
    });
    Hosting::AddStartupInitializer(services, [&hostBuilder](IServiceProvider& provider) {
        return std::make_unique<AppIdentifiersInitializer>(hostBuilder, provider);
    });
}

// A part that failed to load is null and is left out, so whoever asks for it must cope with its
// absence.
void EngineApplicationRoot::RegisterPlayerConfiguration(IServiceCollection& services) {
    Owned& owned = *_owned;
    if (owned.dataProvider) {
        services.AddSingleton<Data::Remote::RemoteZipArchiveDataProvider, Data::IDataProvider>(
            owned.dataProvider);
    }
    if (owned.configuration) {
        services.AddSingleton<Configuration::ConfigurationRoot, IConfiguration,
                              Configuration::IConfigurationRoot>(owned.configuration);
    }
    if (owned.settings) services.AddSingleton<ISettings>(owned.settings);
    if (owned.player) services.AddSingleton<IPlayer>(owned.player);
}

// InitializeAsync passes a null configuration if none could be built.
void EngineApplicationRoot::ConfigureServices(IServiceCollection& services, IConfiguration*) {
    services.AddSingleton<Segments::ISegmentCollection, Segments::ISegmentQueryable,
                          Segments::ISegmentQueryManager>(_owned->segmentCollection);
    services.AddSingleton<Segments::BiProperties::IBiPropertyCollection>(_owned->biProperties);
}

}  // namespace Kestrova::App

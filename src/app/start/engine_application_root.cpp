/*
 * Boots the application from a scene component, turns engine events into hooks and messages, and
 * takes everything down again. Creation makes the log first, because the HTTP factory, messenger
 * and queues are built with it; the start then runs the queues and launches the background
 * initialization. _awakeCompleted is set at the very end of creation, and the start, focus, pause
 * and quit handlers do nothing without it. What is made lives in _owned, which the session's slot
 * holds too, so it outlasts the component. Guard turns exceptions from hooks and disposals into
 * reports, so that the next step still runs.
 */
#include "app/start/engine_application_root.h"

#include "app/start/startup_initializers.h"
#include "core/api/application_messages.h"
#include "core/logging/csv_reader.h"
#include "core/logging/file_target.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/scene/scene.h"
#include "platform/services.h"

namespace Kestrova::App {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using engine::TimeSpan;
using Hosting::IHostBuilder;

namespace {

engine::Clock& Clock() {
    return engine::Session::current().clock();
}
TimeSpan SinceApplicationStart() {
    return TimeSpan::fromSeconds(Clock().realtime());
}

// The session's root, and what roots have made: operations may still come back to it until the session has ended.
struct RootSlot {
    EngineApplicationRoot* instance = nullptr;
    // Gains one entry for each root whose creation gets that far, and keeps it when the root is
    // destroyed. That is what lets a late operation still find the memory it refers to.
    std::vector<std::shared_ptr<void>> made;
};
RootSlot& Slot() {
    return engine::Session::current().get<RootSlot>();
}

Tracking::FunnelPtr AppFunnel(std::string source, std::optional<std::string> trigger = {}) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = std::move(source);
    funnel->Trigger = std::move(trigger);
    funnel->Type = "App";
    return funnel;
}

}  // namespace

ENGINE_DESCRIBE(EngineApplicationRoot) {
    FIELD(_buildInfo);
    FIELD(_debugConfig);
    FIELD(_releaseConfig);
    FIELD(_minLogLevel);
    FIELD(_attMode);
    FIELD(_writeToEngineConsole);
    FIELD(_startupTimeout);
    FIELD(_initializeTimeout);
    FIELD(_foregroundQueueConcurrencyLevel);
    FIELD(_backgroundQueueConcurrencyLevel);
    FIELD(_largeContentQueueConcurrencyLevel);
    FIELD(_requestConsent);
    FIELD(_tagForUnderAgeOfConsent);
    FIELD(_requestServerSegments);
}

EngineApplicationRoot::EngineApplicationRoot() : _owned(std::make_shared<Owned>()) {}
EngineApplicationRoot::~EngineApplicationRoot() = default;
EngineApplicationRoot::Owned::~Owned() = default;

EngineApplicationRoot* EngineApplicationRoot::Instance() {
    return Slot().instance;
}

// Services

std::shared_ptr<engine::Object> EngineApplicationRoot::Owned::GetService(
    const DependencyInjection::ServiceIdentifier& identifier) {
    // Null until the host exists, which is only late in the start-up, so a caller that asks early
    // must expect no answer.
    return host ? host->Services().GetService(identifier) : nullptr;
}

std::vector<std::shared_ptr<engine::Object>> EngineApplicationRoot::Owned::GetServices(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return host ? host->Services().GetServices(identifier) : std::vector<std::shared_ptr<engine::Object>>();
}

std::shared_ptr<engine::Object> EngineApplicationRoot::GetService(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return _owned->GetService(identifier);
}

std::vector<std::shared_ptr<engine::Object>> EngineApplicationRoot::GetServices(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return _owned->GetServices(identifier);
}

void EngineApplicationRoot::ThrowMissing(const DependencyInjection::ServiceIdentifier& identifier) {
    // Tells two cases apart: asked before there is a container, or asked for something the
    // container doesn't have.
    if (!_owned->host) throw Error::invalidOperation("Service provider is not initialized.");
    IServiceProvider::ThrowMissing(identifier);
}

// Creation

void EngineApplicationRoot::created() {
    // A failure leaves _awakeCompleted false, so the start never launches the initialization.
    // OnInitializeCompleted is therefore called from here, and the derived root still learns how
    // it ended. The hook is guarded separately because it runs outside this try.
    try {
        Create();
    } catch (...) {
        const Error error = Error::current();
        OnUnhandledException(error);
        Guard([&] { OnInitializeCompleted(error); });
    }
}

// The order of the steps matters: the crash reporter comes before the log, which sends to it; the
// host builder comes before the log, whose hook registers services in it; and the log comes before
// whatever takes a logger.
void EngineApplicationRoot::Create() {
    engine::Scene::current().keep(node());
    // A default configuration replaces the one set on the component. This has to come before the
    // host environment below reads its name.
    if (const auto& chosen = Tillwick::AppConfig::Default()) _releaseConfig = chosen;
    // Set before the parts are made, so code called by the steps below can already reach the root
    // through Instance(), though not yet all that it offers.
    Slot().instance = this;
    Slot().made.push_back(_owned);
    // Read before the parts are made, so that the time they take doesn't count. The same value
    // goes into the metrics and both traces.
    const double timeToAwake = Clock().realtime();
    _owned->startupMetrics = std::make_shared<App::StartupMetrics>();
    _owned->startupMetrics->TimeToAwake = TimeSpan::fromSeconds(timeToAwake);
    _owned->session = std::make_shared<EngineApplicationSession>();
    _owned->crashlytics = Support::Crashlytics::CrashlyticsApi::Build();
    Breadcrumb("Created");

    const platform::DeviceFacts& device = platform::Services::current().device;
    const bool hasVersion = _buildInfo && !_buildInfo->SemVer().empty();
    // The version comes from the build info if that has one, otherwise from the device facts.
    // Without a release configuration the environment is called "Development".
    _owned->hostBuilder = std::make_unique<Hosting::HostBuilder>(
        std::make_shared<Hosting::HostEnvironment>(Hosting::HostEnvironment::Values{
            device.productName,
            Versioning::SemVersion::Parse(hasVersion ? _buildInfo->SemVer() : device.version),
            _releaseConfig ? _releaseConfig->EnvironmentName() : "Development", device.platformName,
            engine::Paths::current().persistent, engine::Paths::current().cache}));
    _owned->hostBuilder->SetStartTimeout(TimeSpan::fromSeconds(_initializeTimeout));
    _owned->hostBuilder->SetActivitySources(Tracing::ActivitySource(), Tracing::ActivitySource());
    MakeLoggerFactory();
    _initializeActivity = Tracing::Initialize(timeToAwake);

    // Succeed is reached only when nothing below throws, so a failed creation is never marked as a
    // success in the trace.
    TracedPhase phase(Tracing::RootCreated(timeToAwake));
    MakeHttpClientFactory();
    _owned->updateDispatcher = std::make_unique<PlayerLoop::UpdateDispatcher>();
    // Has to exist before the subscriptions below, since the low memory handler sends through it.
    _owned->messenger = Messaging::Messenger::Create(Logger());
    Messaging::Messenger::SetDefault(_owned->messenger);
    Actions::AsyncActionQueues& queues = Actions::AsyncActionQueues::Current();
    // The queues are made and published here but not started: work may be handed to them from now
    // on, and started() sets them going.
    _owned->foregroundActionQueue =
        MakeQueue("ForegroundQueue", _foregroundQueueConcurrencyLevel, queues.Foreground);
    _owned->backgroundActionQueue =
        MakeQueue("BackgroundQueue", _backgroundQueueConcurrencyLevel, queues.Background);
    _owned->largeContentActionQueue =
        MakeQueue("LargeContentQueue", _largeContentQueueConcurrencyLevel, queues.LargeContent);
    LogFacts();

    engine::MainLoop& loop = engine::MainLoop::current();
    loop.memoryIsLow.subscribe(life(), [this] { OnLowMemory(); });
    loop.memoryLevelChanged.subscribe(life(),
                                      [this](engine::MemoryLevel level) { OnMemoryUsageChanged(level); });
    // Before the updates of all other components.
    loop.beforeUpdates.subscribe(life(), [this] {
        if (!isActive()) return;
        // Guarded one by one: an error in OnUpdate must not cost the dispatcher its turn in the
        // same frame.
        Guard([this] { OnUpdate(); });
        Guard([this] { _owned->updateDispatcher->Update(); });
    });
    // Stays the last step that matters: set earlier, it would let the event handlers run on a
    // half-made root.
    _awakeCompleted = true;
    phase.Succeed();
}

void EngineApplicationRoot::MakeLoggerFactory() {
    // Errors of the log itself can only go to the crash reporter. They come from any thread.
    const auto onLoggerException = [crashlytics = _owned->crashlytics](const Error& error) {
        // Input and output errors go as a plain line, so they don't count as an error of their
        // own; others go as errors. The handler captures the reporter and not the root, so it can
        // still be called when the root is gone.
        if (engine::files::isInputOutput(error)) {
            crashlytics->Log(error.message());
        } else {
            crashlytics->LogException(error);
        }
    };
    Logging::LoggerFactoryBuilder builder(onLoggerException);
    builder.AddTarget(Support::Crashlytics::MakeCrashlyticsTarget(_owned->crashlytics));
    if (platform::Services::current().device.isEditor || _writeToEngineConsole) {
        builder.AddTarget(Logging::MakeEngineConsole(true));
    }
    // Only the hook is guarded. If it throws, the factory is still built, with the crash target,
    // the console if chosen, and whatever the hook had added by then.
    Guard([&] { BuildLoggerFactory(builder, *_owned->hostBuilder); });
    _owned->loggerFactory = builder.Build(true);
    _owned->logger = _owned->loggerFactory->CreateLogger("App");
}

void EngineApplicationRoot::BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                                               IHostBuilder& hostBuilder) {
    // One object does two jobs: it writes the log files and, registered under two interfaces,
    // gives services access to what was logged. An override that doesn't call this one loses both,
    // and the message reader too.
    const auto target = std::make_shared<Logging::Targets::RollingFiles::FileLoggerTarget>(
        engine::files::join(hostBuilder.Environment().DataDir(), "Logs"), Logging::LogLevel::Trace,
        builder.GetExceptionHandler());
    builder.AddTarget(target);
    hostBuilder.Services().AddSingleton<Logging::ILoggerSessionHistory, Logging::ILoggerDataAccess>(target);
    hostBuilder.Services().AddSingleton<Logging::ILoggerMessageReader>(
        std::make_shared<Logging::Formatters::Csv::CsvMessageReader>());
}

void EngineApplicationRoot::MakeHttpClientFactory() {
    Http::HttpClientFactoryBuilder builder(LoggerFactory());
    // As with the log, a hook that throws doesn't prevent the factory: it is built with what had
    // been set until then.
    Guard([&] { BuildHttpClientFactory(builder, *_owned->hostBuilder); });
    _owned->httpClientFactory = builder.Build();
}

void EngineApplicationRoot::BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder, IHostBuilder&) {
    builder.UseRequestQueue(true);
}

std::unique_ptr<Actions::AsyncActionQueue> EngineApplicationRoot::MakeQueue(
    const char* tag, int concurrencyLevel, Actions::IAsyncActionQueue*& published) {
    // At level 0 or below there is no queue, and the published pointer is left as it was. Code
    // that walks over the three queues has to check for null.
    if (concurrencyLevel <= 0) return nullptr;
    auto queue = std::make_unique<Actions::AsyncActionQueue>(LoggerFactory(), tag);
    queue->SetConcurrencyLevel(concurrencyLevel);
    // Publishes a bare pointer; the returned owner decides how long it stays valid.
    published = queue.get();
    return queue;
}

void EngineApplicationRoot::LogFacts() {
    const auto number = [](auto value) { return std::to_string(value); };
    // Both the configuration and the build info may be missing from a scene; their blocks are then
    // left out of the log.
    if (_releaseConfig) {
        Logging::Info(Logger(), "Config: " + _releaseConfig->ConfigName() + " (" +
                                    _releaseConfig->EnvironmentName() + ")");
    }
    if (_buildInfo) {
        Logging::Info(Logger(),
                      "BuildInfo:\n\tSemVer = " + _buildInfo->SemVer() +
                          "\n\tBranch = " + _buildInfo->Branch() + "\n\tCommit = " + _buildInfo->Sha() +
                          "\n\tScriptingDefines = " + _buildInfo->ScriptingDefines() +
                          "\n\tTag = " + _buildInfo->Tag() + "\n\tPlatform = " + _buildInfo->Platform() +
                          "\n\tVersionCode = " + number(_buildInfo->VersionCode()));
    }
    const platform::DeviceFacts& device = platform::Services::current().device;
    Logging::Info(Logger(),
                  "SystemInfo:\n\tDeviceModel = " + device.model + "\n\tDeviceType = " + device.type +
                      "\n\tOperatingSystem = " + device.systemName + "\n\tSystemMemorySize = " +
                      number(device.memoryMb) + "Mb\n\tProcessorType = " + device.processorName +
                      "\n\tProcessorCount = " + number(device.processorCount) +
                      "\n\tGraphicsDeviceName = " + device.graphicsName + "\n\tGraphicsDeviceType = SDL" +
                      "\n\tGraphicsMemorySize = " + number(device.graphicsMemoryMb) +
                      "Mb\n\tScreenResolution = " + number(device.screenWidth) + "x" +
                      number(device.screenHeight) + " @ " + number(static_cast<int>(device.dpi)) + " DPI");
    Logging::Info(Logger(), "Environment:\n\tSystemLanguage = " + device.languageCode + "\n\tInstallMode = " +
                                device.installMode + "\n\tInstallerName = " + device.installerName);
    // Each pool has as many threads as it needs from the start; requests share one.
    const auto threads = [&](int count) {
        // With 4 threads this reads "4 (min), 4 (max), 4 (available)".
        return number(count) + " (min), " + number(count) + " (max), " + number(count) + " (available)";
    };
    Logging::Info(Logger(), "ThreadPool:\n\tWorkerThreads = " +
                                threads(engine::Session::current().workers().threadCount()) +
                                "\n\tCompletionPortThreads = " + threads(1));
}

// Start and frames

void EngineApplicationRoot::started() {
    // After a failed creation there may be no log, messenger or queues to start with.
    if (!_awakeCompleted) return;
    TracedPhase phase("Start");
    if (_owned->startupMetrics) _owned->startupMetrics->TimeToStart = SinceApplicationStart();
    // OnStart comes before the queues start and before the initialization is launched, so it can
    // prepare for both. If it throws, the start still goes on.
    Guard([this] {
        Breadcrumb("Start");
        if (_owned->session) _owned->session->OnStart();
        OnStart();
    });
    for (auto* queue : {_owned->backgroundActionQueue.get(), _owned->foregroundActionQueue.get(),
                        _owned->largeContentActionQueue.get()}) {
        if (queue) queue->Start();
    }
    // Not awaited: the start returns while the initialization runs on. It gets the component's
    // life token, so it can notice when the root goes away.
    InitializeAsync(this, lifeToken()).forget();
    phase.Succeed();
}

void EngineApplicationRoot::lateUpdate() {
    // There is no check of _awakeCompleted here, so an override of OnLateUpdate also runs after a
    // failed creation and can't count on what that makes.
    Guard([this] { OnLateUpdate(); });
}

void EngineApplicationRoot::applicationFocus(bool focused) {
    if (!_awakeCompleted) return;
    const char* event = focused ? "OnFocus" : "OnFocusLost";
    Logging::Info(Logger(), event);
    Breadcrumb(event);
    if (focused) {
        // The session learns of the change first, then the hook, then the subscribers, so whoever
        // gets the message finds the session already up to date.
        _owned->session->OnFocus();
        OnFocus();
    } else {
        _owned->session->OnFocusLost();
        OnFocusLost();
    }
    Messenger().Send(Messaging::OnApplicationFocusMessage(focused, AppFunnel("OnApplicationFocus")));
}

void EngineApplicationRoot::applicationPause(bool paused) {
    if (!_awakeCompleted) return;
    const char* event = paused ? "OnPause" : "OnResume";
    Logging::Info(Logger(), event);
    Breadcrumb(event);
    // Unlike a change of focus, a pause isn't passed on to the session.
    if (paused) {
        OnPause();
    } else {
        OnResume();
    }
    Messenger().Send(Messaging::OnApplicationPauseMessage(paused, AppFunnel("OnApplicationPause")));
}

void EngineApplicationRoot::OnLowMemory() {
    Logging::Warning(Logger(), "LowMemory");
    Breadcrumb("LowMemory");
    // Sent from a virtual method: an override that doesn't call this one also keeps the message
    // from its subscribers.
    Messenger().Send(Messaging::LowMemoryMessage(AppFunnel("OnLowMemory", "LogMemory")));
}

void EngineApplicationRoot::OnMemoryUsageChanged(engine::MemoryLevel level) {
    const std::string text = "MemoryUsage: " + engine::enumName(level);
    // High and Critical are logged as warnings, other levels as information. No message is sent
    // here, in contrast to low memory.
    const bool isHigh = level == engine::MemoryLevel::High || level == engine::MemoryLevel::Critical;
    Logging::Write(Logger(), isHigh ? Logging::LogLevel::Warning : Logging::LogLevel::Information, text);
    Breadcrumb(text);
}

void EngineApplicationRoot::applicationQuit() {
    if (!_awakeCompleted) return;
    // Only leaves a trace. The teardown, and the quit message with it, belong to destroyed().
    Logging::Info(Logger(), "OnApplicationQuit");
    Breadcrumb("OnApplicationQuit");
}

void EngineApplicationRoot::ResetServices() {
    for (auto* queue : {_owned->foregroundActionQueue.get(), _owned->backgroundActionQueue.get(),
                        _owned->largeContentActionQueue.get()}) {
        if (queue) queue->Reset();
    }
}

// The end

void EngineApplicationRoot::destroyed() {
    // An initialization still under way is completed first, with the life token's error, while
    // nothing has been disposed yet.
    if (_initializing) CompleteInitialize(lifeToken().error());
    Guard([this] {
        Breadcrumb("OnDestroy");
        if (_owned->session) _owned->session->OnDestroy();
        OnStop();
    });
    // Dropped before the configuration goes, so that no change is handled in the middle of the
    // teardown.
    _configurationChanged.reset();
    // Missing if creation failed early. The quit message goes out before the reset and before the
    // host is disposed, while services can still act on it.
    if (_owned->messenger) {
        Guard([this] {
            Messenger().Send(Messaging::OnApplicationQuitMessage(AppFunnel("OnDestroy")));
            Messenger().Reset();
        });
    }
    // From the users to what they use: the host with its services first, then configuration and
    // settings, then queues, dispatcher and HTTP. The log goes last, so errors from the other
    // disposals can still be written.
    DisposeGuarded(_owned->host.get());
    DisposeGuarded(_owned->configuration.get());
    DisposeGuarded(_owned->dataProvider.get());
    // A change of the settings that waits to be written is written now.
    DisposeGuarded(dynamic_cast<IDisposable*>(_owned->settings.get()));
    DisposeGuarded(_owned->backgroundActionQueue.get());
    DisposeGuarded(_owned->foregroundActionQueue.get());
    DisposeGuarded(_owned->largeContentActionQueue.get());
    DisposeGuarded(_owned->updateDispatcher.get());
    DisposeGuarded(&_owned->segmentCollection);
    DisposeGuarded(_owned->httpClientFactory.get());
    DisposeGuarded(_owned->loggerFactory.get());
    // Cleared only if it still points here; a newer root may have taken the slot, and its entry
    // must stay.
    if (Instance() == this) Slot().instance = nullptr;
}

void EngineApplicationRoot::DisposeGuarded(IDisposable* disposable) {
    // Takes null, since a root that failed early has only some of its parts.
    if (disposable) Guard([&] { disposable->Dispose(); });
}

// Errors

bool EngineApplicationRoot::Guard(const std::function<void()>& call) {
    // Returns whether the call went through. The report is made outside the try, so an override of
    // OnUnhandledException that throws would break through to the caller.
    try {
        call();
        return true;
    } catch (...) {
        OnUnhandledException(Error::current());
        return false;
    }
}

void EngineApplicationRoot::OnUnhandledException(const Error& error) {
    // Unfolds nested errors: an aggregate of three becomes three reports, and aggregates inside it
    // are unfolded in turn. One with nothing inside is reported as it is.
    if (error.kind() == engine::ErrorKind::Aggregate && !error.inner().empty()) {
        for (const Error& inner : error.inner()) OnUnhandledException(inner);
    } else if (_owned->logger && _owned->logger->IsEnabled(Logging::LogLevel::Error)) {
        // The first channel that is there takes the error, and only that one. The log has a crash
        // target of its own, so sending to the reporter here as well could report the same error
        // twice.
        Logging::UnhandledException(*_owned->logger, error);
    } else if (_owned->crashlytics) {
        _owned->crashlytics->LogException(error);
    } else {
        engine::logException(error);
    }
}

void EngineApplicationRoot::Breadcrumb(std::string text) {
    // Skipped when creation failed before the reporter was made; destroyed() comes through here in
    // that case too.
    if (_owned->crashlytics) _owned->crashlytics->Log(std::move(text));
}

}  // namespace Kestrova::App

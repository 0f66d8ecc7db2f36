/*
 * Wires analytics into the service container and sends the events that open a session.
 * AddAnalytics itself sends nothing: it registers factories, two aliases for KSEventManager and a
 * host initializer. That initializer brings the player's properties up to date, sends the opening
 * events through KSEventManager and lastly tells the Singular provider directly. Event names that
 * Singular has to let through are taken from KSEventManager's own tables.
 */
#include "analytics/api/analytics.h"
#include "analytics/api/analytics_app_info.h"
#include "analytics/api/analytics_info.h"
#include "analytics/api/event_manager.h"
#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "analytics/clogger/clogger_analytics.h"
#include "core/api/messenger.h"
#include "core/api/utilities.h"
#include "data/api/http_client.h"
#include "engine/base/session.h"
#include "engine/files/paths.h"
#include "features/api/analytics_extensions.h"
#include "features/api/config_accessors.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "host/api/startup_metrics.h"
#include "platform/launch_link.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "player/api/save_manager.h"

namespace Kestrova::Tillwick {

using Analytics::AnalyticsEventBuilder;
using Analytics::CLogger::AnalyticsAppInfo;
using Analytics::CLogger::CLoggerAnalytics;
using Analytics::Singular::SingularAnalyticsProvider;

namespace {

// The five names set here are the base, and the configured names are added to them. Configuration
// can therefore widen the set of conversion events but cannot take one of these out.
Analytics::CLogger::CLoggerAnalyticsOptions BackEndOptions(const IConfiguration& configuration) {
    Analytics::CLogger::CLoggerAnalyticsOptions options;
    options.ContentDirectory = engine::Paths::current().persistent;
    options.ServiceUrl = GetServicesUri(configuration);
    options.ConversionEvents = {"session", "level_started", "purchase_successful", "purchase_consumed",
                                "ad_impression"};
    for (const std::string& name : StringUtility::SplitCsv(GetAnalyticsEvents(configuration), true))
        options.ConversionEvents.insert(name);
    options.SendConversionEventsOnly = GetAnalyticsSendConversionOnly(configuration);
    return options;
}

// Gathers the three receivers of events. The back end is created here and handed over to the
// manager, whose constructor refuses a null one. The "Cloud" provider is optional and is tested
// before each use. The Singular provider comes from the container, so events sent to it directly
// and those sent through the manager reach the same object.
std::unique_ptr<KSEventManager> MakeEventManager(IServiceProvider& services) {
    auto& configuration = services.Get<IConfiguration>();
    auto& player = services.Get<Player2>();
    return std::make_unique<KSEventManager>(
        player, services.Get<IAnalyticsInfo>(), configuration, services.Get<Messaging::IMessenger>(),
        KSEventManager::Providers{
            std::make_unique<CLoggerAnalytics>(player, services.Get<AnalyticsAppInfo>(), configuration,
                                               services.Get<Logging::ILoggerFactory>(),
                                               services.Get<Http::IHttpClientFactory>(),
                                               BackEndOptions(configuration)),
            services.Find<Analytics::IAnalyticsProvider>("Cloud"),
            services.Get<SingularAnalyticsProvider>()});
}

// Starts from the default options and only adds to their whitelist. The names come from the tables
// that KSEventManager sends from, so a farm or milestone added there is whitelisted without an
// edit here.
Analytics::Singular::SingularAnalyticsOptions AttributionOptions() {
    Analytics::Singular::SingularAnalyticsOptions options = Analytics::Singular::GetDefaultOptions();
    for (const auto& names :
         {KSEventManager::FarmEventNames(), KSEventManager::LevelAndTaskEndedEventNames()}) {
        options.WhitelistedEvents.insert(names.begin(), names.end());
    }
    return options;
}

// Runs as a host initializer, once the services can be resolved. The events have a fixed order:
// "install" on a first run, then "application_start", "session" and "session_started".
void TellOfNewSession(IServiceProvider& services, int lastSessionTime) {
    const auto& appInfo = services.Get<IAppInfo>();
    const auto& session = services.Get<App::SessionInfo::IApplicationSessionInfo>();
    const auto& metrics = services.Get<App::StartupMetrics>();
    const auto& saves = services.Get<Marrowtap::SaveManager>();
    auto& player = services.Get<Player>();
    auto& analytics = services.Get<KSEventManager>();
    // Goes first, so that the user properties are set before the events below are logged.
    analytics.UpdatePlayerData();

    // A first run sends both "install" and "application_start", each with its own loading funnel.
    // Later runs send only the second.
    if (appInfo.IsFirstRun()) {
        AnalyticsEventBuilder install = GetEventBuilder(&analytics, "install");
        AddLoadingFunnel(install, &appInfo).Send();
    }
    AnalyticsEventBuilder start = GetEventBuilder(&analytics, "application_start");
    // The builder stays open until Send() further down, because the parameters that depend on the
    // run are still to come. The focused time is the time to start plus the session timer: 4
    // seconds and 10 seconds give 14.
    AddLoadingFunnel(start, &appInfo)
        .AddParameter("awake_timer", metrics.TimeToAwake.totalSeconds())
        .AddParameter("start_timer", metrics.TimeToStart.totalSeconds())
        .AddParameter("startup_timer", metrics.TimeToInitialize.totalSeconds())
        .AddParameter("consent_flow_timer", metrics.ConsentTime.totalSeconds())
        .AddParameter("time_since_app_start", engine::Session::current().clock().realtime())
        .AddParameter("time_since_app_start_focused",
                      (metrics.TimeToStart + session.SessionTimer()).totalSeconds())
        .AddParameter("sessionTime", static_cast<double>(lastSessionTime));
    // Trouble with loading a save is only reported after the first run. An empty text leaves its
    // parameter out altogether, so its presence in the event means that something was noted.
    if (!appInfo.IsFirstRun()) {
        const auto addUnlessEmpty = [&start](const char* name, const std::string& text) {
            if (!text.empty()) start.AddParameter(name, text);
        };
        addUnlessEmpty("save_file_load_error", saves.LastLoadError());
        addUnlessEmpty("save_file_load_warning", saves.LastLoadWarning());
    }
    // Parameters have to be added before this Send().
    start.AddParameter("deep_link", engine::Session::current().get<platform::LaunchLink>().address).Send();

    const platform::IAdMediation& ads = *platform::Services::current().ads;
    // The builder comes back with the days in a row and the session id already in it. What depends
    // on the app, the player and the ads is added here. The name "session" is one of the
    // conversion events set in BackEndOptions.
    Analytics::Events::SessionEvent::GetSessionEvent(analytics, player.Core().RunsInARow(),
                                                     session.SessionId())
        .AddParameter("degraded_mode", appInfo.IsDegradedMode() ? 1 : 0)
        .AddParameter("degraded_version", false)
        .AddParameter("opened_console", player.Info().openedConsole)
        .AddParameter("consent_accepted", ads.hasConsent())
        .AddParameter("consent_region", ads.userGeography())
        .Send();
    // Goes straight to the Singular provider and not through KSEventManager, so the back end and
    // "Cloud" do not get this event.
    Analytics::Events::SessionStartedEvent::SendSessionStarted(services.Get<SingularAnalyticsProvider>());
}

}  // namespace

// The last session time is captured by value, since the initializer outlives this call. The
// aliases let code that asks for the general provider or logger interface reach the one
// KSEventManager, and with it all receivers.
void AddAnalytics(IServiceCollection& services, int lastSessionTime) {
    services.AddSingleton<AnalyticsAppInfo>([](IServiceProvider& provider) {
        return std::make_unique<AnalyticsAppInfo>(provider.Get<App::IApplicationBuildInfo>(),
                                                  provider.Get<App::SessionInfo::IApplicationSessionInfo>());
    });
    AddSingularAnalyticsProvider(services, AttributionOptions());
    services.AddSingleton<KSEventManager>(MakeEventManager);
    AddAlias<Analytics::IAnalyticsProvider, KSEventManager>(services);
    AddAlias<Analytics::IAnalyticsEventLogger, KSEventManager>(services);
    Hosting::AddHostInitializer(
        services,
        [lastSessionTime](IServiceProvider& provider) { TellOfNewSession(provider, lastSessionTime); },
        "InitializeAnalytics");
}

}  // namespace Kestrova::Tillwick

/*
 * Brings the game up under the engine's application root, drives it frame by frame and closes it
 * down. The transport, session and player's data are made in the early overrides and kept as
 * members; ConfigureServices then puts those same objects into the container. OnInitialized takes
 * out what the frame loop needs, and OnInitializeCompleted either tells of a failure and quits or
 * lets CompleteLoading start the farm. Since start-up can end without a player or a configuration,
 * many steps test for them first, and both OnUpdate and OnStop must work with only part of it
 * done.
 */
#include "app/game_root.h"

#include "ads/api/ads_feature.h"
#include "ads/house/house_ads.h"
#include "analytics/api/analytics.h"
#include "analytics/api/install_referrer.h"
#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "app/game_placements.h"
#include "app/game_reminders.h"
#include "app/game_services.h"
#include "app/inventory_analytics.h"
#include "app/new_day.h"
#include "app/online_features.h"
#include "app/segment_properties.h"
#include "core/api/method_timer.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/draw/sorting.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/http/transports.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/links.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_data.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_catalogue.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/firebase.h"
#include "host/api/network.h"
#include "hud/popups/definition_service.h"
#include "platform/cloud_accounts.h"
#include "platform/failure.h"
#include "platform/services.h"
#include "platform/support_requests.h"
#include "platform/world/cashout_service.h"
#include "platform/world/country_service.h"
#include "platform/world/leaderboards_service.h"
#include "platform/world/teams_service.h"
#include "platform/world/tournaments_service.h"
#include "store/api/purchasing_api.h"
#include "tournaments/api/tournaments.h"
#include "ui/api/loading_screen.h"
#include "ui/audio/audio_controller.h"
#include "vistas/camera/pinch_zoom.h"

using namespace Kestrova;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GameMode;
using Tillwick::PlacementCollection;

// ConfigureServices dereferences all five references without a check once there is a player and a
// configuration, and OnUpdate does so with the game manager and the story in each frame. They must
// be set before start-up gets that far.
ENGINE_DESCRIBE(GameRoot) {
    FIELD(_audioController);
    FIELD(_popupManager);
    FIELD(_gameManager);
    FIELD(_story);
    FIELD(_tutorials);
}

namespace {

// A device without a network gets no answers, not even from what ships with the game.
class GameTransport final : public engine::LocalTransport {
public:
    using LocalTransport::LocalTransport;
    // Connectivity is asked for with each request and passed on before the base class handles it,
    // so a network lost or regained counts from the very next request.
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override {
        setOnline(Tillwick::HasInternet());
        return LocalTransport::send(std::move(request), std::move(token));
    }
};

// "6.12" of "Linux 6.12.117-amd64": the third number may be more than a version's code has room for.
std::string SystemVersion(const std::string& systemName) {
    constexpr const char* digits = "0123456789";
    // In "Linux 6.12.117-amd64" the first digit is at 6 and the first dot at 7. The search from 8
    // stops at the second dot, at 10, so four characters from 6 are taken: "6.12".
    const std::size_t start = systemName.find_first_of(digits);
    if (start == std::string::npos) return {};
    std::size_t end = systemName.find_first_not_of(digits, start);
    // A second number is looked for only after a dot. In "System 14" no end is found at all: the
    // size test keeps the index in range, and substr takes the rest, "14".
    if (end < systemName.size() && systemName[end] == '.')
        end = systemName.find_first_not_of(digits, end + 1);
    return systemName.substr(start, end - start);
}

}  // namespace

// Only a default: TellOfFailure calls whatever `show` holds in the engine session's instance. A
// replacement must be callable, since an empty std::function throws.
FailureMessage::FailureMessage() : show(&platform::showFailure) {}

// Constructor and destructor are defined here because the header only declares the classes behind
// several unique_ptr members, and destroying those needs the complete types.
GameRoot::GameRoot() = default;
GameRoot::~GameRoot() = default;

// Start-up, in the order of the calls

void GameRoot::BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                                  Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildLoggerFactory(builder, hostBuilder);
    builder.AddActivitySource("Kestrova.App");
}

// Builds one transport with the game's own services mounted on it by address, and the network
// transport inside for the rest. This has to be done before anything is requested, the
// configuration included, as that is served from here too.
void GameRoot::BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder,
                                      Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::BuildHttpClientFactory(builder, hostBuilder);
    // What ships with the game answers first; real addresses go out to the network.
    const auto transport = std::make_shared<GameTransport>(engine::makeNetworkTransport());
    const platform::World& world = platform::Services::current().world;
    world.addConfiguration(*transport, "https://configs.tillwick.invalid/");
    world.add(*transport, "https://services.tillwick.invalid/definitions", Tillwick::AnswerWordDefinitions);
    // The analytics back end and the habits service below are given the same file, so a change of
    // this path has to reach both.
    const std::string events =
        engine::files::join(engine::Paths::current().persistent, "Services/analytics.jsonl");
    transport->addService("https://services.tillwick.invalid/clogger/",
                          Tillwick::MakeLocalAnalyticsBackEnd(events));
    world.add(*transport, "https://services.tillwick.invalid/cfgs/api/segments/",
              Tillwick::MakeLocalHabits(events));
    world.add(*transport, "https://services.tillwick.invalid/clogger/log/debugger/",
              platform::makeSupportService(platform::supportFolder()));
    // Six services share this folder, from the credentials to the tournaments. Account deletion is
    // among them and has to be given the same folder as the others.
    const std::string cloud =
        platform::cloudFolder(engine::files::join(engine::Paths::current().persistent, "Services"));
    world.add(*transport, "https://services.tillwick.invalid/authenticator/cc/",
              platform::makeCountryService());
    world.add(*transport, "https://services.tillwick.invalid/credentials",
              platform::makeCredentialService(cloud));
    world.add(*transport, "https://services.tillwick.invalid/account/delete",
              platform::makeAccountDeletionService(cloud));
    world.add(*transport, "https://services.tillwick.invalid/leaderboard/",
              platform::makeLeaderboardsService(cloud));
    world.add(*transport, "https://services.tillwick.invalid/cashout/", platform::makeCashoutService(cloud));
    world.add(*transport, "https://services.tillwick.invalid/teams/", platform::makeTeamsService(cloud));
    // The score key is looked up when the service asks for it, not now: no configuration has been
    // fetched while the HTTP client is being built. Until there is one the key is empty. The
    // provider is captured by reference, so it must outlive the transport.
    world.add(*transport, "https://services.tillwick.invalid/tournaments/",
              platform::makeTournamentsService(cloud, [&services = LastingServices()] {
                  const auto* configuration = services.Find<IConfiguration>();
                  return configuration ? Tillwick::GetTournamentsScoreKey(*configuration) : std::string();
              }));
    // Wraps the transport and is kept as a member, because ConfigureServices later registers this
    // same handler, gives it its ping addresses and starts it.
    _httpConnectionStatusHandler =
        std::make_shared<Http::HttpConnectionStatusHandler>(transport, &Tillwick::HasInternet);
    builder.UseMessageHandler(_httpConnectionStatusHandler);
}

// Settles the facts about the device first, then makes the session, which the later steps
// dereference without a check.
void GameRoot::OnStart() {
    engine::SortingLayers::current().set(
        {"Default", "GameTooltips", "Popups", "Game UI", "Tutorial", "OverAll"});
    platform::Services& platform = platform::Services::current();
    // There is no desktop on every platform, hence the test.
    if (platform.desktop) platform.desktop->keepAwake(true);
    // Any one of three things is enough: the flag is already set, the memory is small, or the
    // preference asks for it. The result is stored in the device facts, where
    // GameSession::IsDegradedMode reads it, and nothing here turns it off again.
    platform.device.isDegraded = platform.device.isDegraded ||
                                 IsWeakDevice(platform.device.memoryMb, platform.device.graphicsMemoryMb) ||
                                 engine::Preferences::current().getInt("degraded_mode") != 0;
    // Such devices draw fewer pixels, and see a part of the farm at a time.
    if (platform.device.isDegraded) {
        engine::Screen::current().setDetail(0.6f);
        Vistas::PinchZoom::All().MAX_AVAILABLE_ZOOM = 1.8f;
    }
    _session = std::make_shared<GameSession>(*this);
    // Lets code without a reference to this root find services through AM. OnStop takes the
    // pointer back, so AM isn't left with a root that has ended.
    AM::SetServices(this);
}

// These are registered with the start-up services, which take no configuration; whatever depends
// on one belongs in ConfigureServices.
void GameRoot::ConfigureStartup(IServiceCollection& services, Hosting::IHostBuilder& hostBuilder) {
    EngineApplicationRoot::ConfigureStartup(services, hostBuilder);
    Firebase::AddFirebaseSdk(services);
    Singular::AddSingularSdk(services);
    InstallReferrer::Singular::AddSingularInstallReferrer(services);
}

engine::Task<std::shared_ptr<IPlayer>> GameRoot::BuildPlayerAsync(Hosting::IHostBuilder& hostBuilder,
                                                                  engine::CancelToken) {
    // The member is set only if the constructor succeeds. If it throws, `_playerData` stays null,
    // and that is what the later steps test to see that there is no player.
    _playerData = std::make_unique<PlayerData>(hostBuilder.Environment().ApplicationVersion().ToString());
    Tillwick::ReportInventory(*_playerData->Player(), life());
    co_return _playerData->Core();
}

// Dereferences `_playerData` without a check, so it may run only after BuildPlayerAsync has
// succeeded. The common properties go in first, then the game's own, all into the one factory that
// is returned.
Segments::SegmentFactoryPtr GameRoot::BuildSegmentFactory(const Hosting::IHostEnvironment& environment,
                                                          IConfiguration&, ISettings& settings,
                                                          IPlayer& player) {
    auto factory = std::make_shared<Segments::PropertyExpressions::SegmentPropertyExpressionFactory>();
    const platform::DeviceFacts& device = platform::Services::current().device;
    AddCommonAppProperties(*factory, player, settings,
                           {environment.PlatformName(), SystemVersion(device.systemName), device.model});
    Tillwick::AddProductProperties(*factory, LastingServices(), player, *_playerData->Player());
    return factory;
}

// The answer may come before the container has an analytics provider. It is then kept, and
// OnInitialized reports it; a second early answer would replace the first. The base class gets the
// result either way.
void GameRoot::OnConfigurationFetched(const Data::Remote::DataRequestResult& result) {
    if (AM::Find<Analytics::IAnalyticsProvider>()) {
        ReportConfiguration(result);
    } else {
        _fetchedConfiguration = result;
    }
    EngineApplicationRoot::OnConfigurationFetched(result);
}

void GameRoot::ReportConfiguration(const Data::Remote::DataRequestResult& result) {
    std::optional<std::string> status;
    // Without an HTTP status the name stays unset, which keeps a request that got no answer apart
    // from one that got a bad one.
    if (result.StatusCode) status = engine::httpStatusName(*result.StatusCode);
    Event("config_fetched")
        .AddParameter("config_etag", result.ETag)
        .AddParameter("config_source", std::string(engine::enumName(result.DataSource)))
        .AddParameter("config_wait_time", result.Duration.totalSeconds())
        .AddParameter("config_request_result", status)
        .Send();
}

// Registers in two stages. What comes before the early return is there even without a player or a
// configuration, so the flow's states, the session and the placements can still be asked for when
// start-up fails.
void GameRoot::ConfigureServices(IServiceCollection& services, IConfiguration* configuration) {
    const Diagnostics::ScopedMethodTimer timer(&Logger(), Logging::LogLevel::Information,
                                               "ConfigureServices");
    EngineApplicationRoot::ConfigureServices(services, configuration);
    services.AddSingleton<Tillwick::IAppInfo, Tillwick::IAppConfig, Tillwick::IAnalyticsInfo,
                          Tillwick::IGameSession>(_session);
    services.AddSingleton<Http::HttpConnectionStatusHandler, Http::IHttpConnectionStatusProvider>(
        _httpConnectionStatusHandler);
    services.AddSingleton<PlacementCollection>(std::make_shared<PlacementCollection>());
    services.AddSingleton<Tillwick::IGameManager>(*_gameManager);
    Tillwick::AddStates(services);
    // Everything below needs both. Code that can run after a failed start therefore has to use
    // Find and test the result for these services.
    if (!configuration || !_playerData) return;

    services.AddSingleton<Player2>(_playerData->Core());
    services.AddSingleton<Tillwick::Player>(_playerData->Player());
    services.AddSingleton<Marrowtap::SaveManager>(_playerData->Saves());
    services.AddSingleton<Marrowtap::IPopupManager>(*_popupManager);
    services.AddSingleton<Tillwick::INovelController>(*_story);
    services.AddSingleton<Tillwick::ITutorialController>(*_tutorials);
    services.AddSingleton<Sound::IAudioController>(*_audioController);
    Tillwick::AddAnalytics(services, _session->LastSessionTime());
    Tillwick::AddGameServices(services, *configuration);
    Tillwick::AddFeatureContext(services);
    // The task is still open here. OnInitializeCompleted ends it once the player's data has begun,
    // so whoever waits for it doesn't act on a record that can't be saved yet.
    Tillwick::AddFeatures(services, *configuration, _playerReady.task());

    // The addresses come from the configuration and are set before the start, so that the handler
    // has something to ping from the beginning.
    _httpConnectionStatusHandler->SetPingUris(Tillwick::GetPingUris(*configuration));
    _httpConnectionStatusHandler->Start();
}

// The game begins

void GameRoot::OnInitialized() {
    // A plain pointer to an object the container holds. It is null until now, and OnUpdate tests
    // it for that reason. Get works even after a failed start, as the collection is registered
    // before the early return in ConfigureServices.
    _placements = &Get<PlacementCollection>();
    _features = std::make_unique<Features::ServiceProviderFeatureCollection>(*this);
    _onlineFeatures = std::make_unique<Tillwick::OnlineFeatures>(*this);
    // Only the concrete controller is initialized; with another implementation behind the
    // interface this step is skipped.
    if (auto* audio = dynamic_cast<Sound::AudioController*>(_audioController.get())) audio->Init();
    // The exchange empties the member as it takes the value, so a kept answer is reported once.
    if (const auto fetched = std::exchange(_fetchedConfiguration, std::nullopt))
        ReportConfiguration(*fetched);
    // Without a player the rest is left out, and OnInitializeCompleted tells of it.
    if (!_playerData) return;
    Tillwick::InitPlacements(life());
    _reminders = std::make_unique<Tillwick::GameReminders>(*this, *_session);
    _newDay = std::make_unique<Tillwick::NewDay>(*this);
    ChooseBeginning();
    // The handler captures this root, and tying the subscription to life() ends it together with
    // the root. Both modes are ignored, because the music is worked out anew from the place
    // itself.
    _gameManager->GameModSwitched.subscribe(
        life(), [this](GameMode, GameMode) { _audioController->PlayMusic(Sound::MusicOfThisPlace()); });
}

// Turns the player's segments into flags on his record. It comes before CompleteLoading begins the
// game, so the flags already stand when the farm opens.
void GameRoot::ChooseBeginning() {
    const auto& configuration = Get<IConfiguration>();
    const auto query = Get<Segments::ISegmentQueryable>().Query();
    // An empty list means nobody: the query isn't even asked.
    const auto isIn = [&](const std::string& ids) { return !ids.empty() && query->ContainsCsvAny(ids); };
    Tillwick::Player& player = *_playerData->Player();
    // Stands before the test for the first run, so a returning player who falls into these
    // segments gets the flag as well. All that follows is decided once, in the first run.
    if (isIn(Tillwick::FtueStartFromLevelSegments(configuration))) player.SetShoultStartFtueFromLevel(true);
    if (!player.FirstRun()) return;
    player.Info().firstDayLaunch = engine::utcNow().date();
    player.Info().hasNextLevelButton = player.Core().DiffGroup() == "A";
    if (isIn(Tillwick::StoryDisabledSegments(configuration))) {
        player.SetShouldSkipStory(true);
        player.SetInStoryDisabledGroup(true);
    }
    // A missing setting becomes an empty list, which isIn takes for nobody.
    if (isIn(Tillwick::GetSkipFirstLocationNewUsresSegments(configuration).value_or(""))) {
        player.SetDidUserSkipFirstLocation(true);
    }
}

// Starts the player's data whenever it exists, even if something else failed, and only then
// decides whether there can be a game. The checks go from the particular to the general, so a
// missing player or configuration is named before the error's own text is used.
void GameRoot::OnInitializeCompleted(const std::optional<engine::Error>& error) {
    EngineApplicationRoot::OnInitializeCompleted(error);
    const auto* configuration = Find<IConfiguration>();
    if (_playerData) {
        // The setting is in milliseconds, the player's data counts in seconds: 1500 becomes 1.5.
        // Dividing by 1000.0 keeps the fraction. Without a configuration the cooldown stays as it
        // was.
        if (configuration) _playerData->SetSaveCooldown(Tillwick::GetSaveCooldownMs(*configuration) / 1000.0);
        _playerData->Begin();
        // Comes after Begin, because this ends the task that ConfigureServices passed to the
        // features.
        _playerReady.trySetResult();
    }
    // Whatever else is missing, the game does without.
    if (error && error->isCancelled()) return;
    if (!_playerData) return TellOfFailure("The saved progress can't be read.");
    if (!configuration) return TellOfFailure("The settings can't be read.");
    if (error) return TellOfFailure(error->message());
    // Nobody waits for this task, so CompleteLoading has to catch and report the errors of its
    // loading itself.
    CompleteLoading(this).forget();
}

// Static, with a reference that can be tested, because the root may be gone when an await returns.
// After each await `self` has to be tested again before it is used.
engine::Task<void> GameRoot::CompleteLoading(SelfRef self) {
    try {
        // The farm takes long to read: what lies over it does so in a frame of its own.
        engine::findTemplate("farm/hud");
        co_await engine::nextFrame();
        if (!self) co_return;
        co_await self->_gameManager->Begin();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // A cancelled start is no failure: the player is told nothing and the game isn't asked to
        // quit.
        if (self && !error.isCancelled()) TellOfFailure(error.message());
        co_return;
    }
    if (!self) co_return;
    // A device whose network came too late for the first request has one now.
    if (auto* country = self->Find<App::CountryCode::IPlayerCountryCodeUpdater>()) country->Update();
    // Runs on its own, so the events below don't wait for the frames it lets pass.
    UncoverGame().forget();
    const auto* purchasing = self->Find<Tillwick::IPurchasingApi>();
    GetEventBuilder(self->Find<Analytics::IAnalyticsProvider>(), "application_loaded")
        .AddParameter("loading_funnel_id", self->_session->LoadingFunnelId())
        .AddParameter("iap_initialized", purchasing && purchasing->IsInitialized())
        .AddParameter("is_default_configs", Tillwick::GetDefaultConfigsMarker(self->Get<IConfiguration>()))
        .Send();
    if (const auto& ads = platform::Services::current().ads) {
        GetEventBuilder(self->Find<Analytics::IAnalyticsProvider>(), "ads_init")
            .AddParameter("max_sdk_version", ads->version())
            .Send();
    }
    self->_gameManager->AppLoaded();
    // Who wrote to the support and didn't come back in that run.
    engine::Preferences::current().remove("dont_show_ads_on_return_from_support");
    self->ReportLoyalty();
}

// Uses no member and holds no reference to the root, so it may outlast it. The cover is looked up
// only after the wait and may be gone by then.
engine::Task<void> GameRoot::UncoverGame() {
    // The first picture of the farm takes longer than all later ones.
    co_await engine::nextFrame();
    co_await engine::nextFrame();
    if (auto* cover = AM::Scene<Tillwick::ILoadingScreen>()) cover->Hide();
}

// The order matters: the reason is logged first, the player is told next, and the main loop is
// asked to end last.
void GameRoot::TellOfFailure(const std::string& reason) {
    engine::logError("The game can't start: " + reason);
    engine::Session::current().get<FailureMessage>().show("The game can't start. " + reason);
    engine::MainLoop::current().quit();
}

// How often the player comes back.
void GameRoot::ReportLoyalty() {
    auto* analytics = Find<Analytics::IAnalyticsProvider>();
    if (!analytics) return;
    const Player2& player = *_playerData->Core();
    auto& preferences = engine::Preferences::current();
    // Sends an event at most once per installation's preferences. The key is set before sending,
    // so a repeat is ruled out even if sending fails. An event that isn't due leaves its key alone
    // and can still be sent in a later run.
    const auto once = [&](const char* key, bool isDue, auto send) {
        if (!isDue || preferences.getInt(key) != 0) return;
        preferences.setInt(key, 1);
        send(*analytics);
    };
    const bool isFirstWeek = player.TimeSinceInstall() < engine::TimeSpan::fromDays(7);
    // The count must be exactly 3, not at least 3: a player first checked on his fourth day in a
    // row doesn't get this event.
    once("three_days_in_raw_played_sent", isFirstWeek && player.RunsInARow() == 3,
         Analytics::Events::TimePlayedEvent::SendThreeDaysInARowPlayed);
    once("three_days_in_week_played_sent", isFirstWeek && player.DaysActive() == 3,
         Analytics::Events::TimePlayedEvent::SendThreeDaysInAWeekPlayed);
    auto* attribution = Find<Analytics::Singular::SingularAnalyticsProvider>();
    // No key guards these two, so one of them may go out after each completed loading. A row of 3
    // or 4 sends the three-day event, 5 or more the five-day one, never both.
    if (attribution && player.RunsInARow() > 4) {
        Analytics::Events::TimePlayedEvent::SendContinuousPlay5D(*attribution);
    } else if (attribution && player.RunsInARow() > 2) {
        Analytics::Events::TimePlayedEvent::SendContinuousPlay3D(*attribution);
    }
}

// From frame to frame

void GameRoot::OnUpdate() {
    // The advertisement gets its chance at the back key before the game manager, so a key meant
    // for it doesn't also act on the game behind.
    if (auto* ads = AM::Scene<Tillwick::Presentation::HouseAds>()) ads->TakeBackKey();
    _gameManager->HandleBackKey();
    // Frames pass before OnInitialized has made these, and after a failed start some are never
    // made, hence a test for each.
    if (_placements) _placements->Update();
    if (_playerData) _playerData->NoteSessionEnd();
    if (_session) _session->Update();
    if (_features) _features->Update();
    if (_newDay) _newDay->Update();
    if (_story->IsNovelEnabled()) engine::Screen::current().keepMoving();
}

void GameRoot::OnLateUpdate() {
    if (_playerData) _playerData->Update();
}

void GameRoot::OnFocusLost() {
    if (_playerData) _playerData->SaveAndLeave();
    // Flushed after the save, so that preferences changed while saving are written too.
    engine::Preferences::current().flush();
}

// Goes from the inside out: first the advertisements finish, then the queued work runs, then the
// progress is saved, and last AM loses its services, which the steps before may still use.
void GameRoot::OnStop() {
    if (auto* ads = AM::Find<Tillwick::IAdsFeature>()) {
        ads->OnQuit();
        // Whoever waits for a video gives its reward before the last save.
        engine::Session::current().queue().drain(engine::Session::current().clock().frame());
    }
    if (_playerData) _playerData->SaveNow();
    AM::SetServices(nullptr);
}

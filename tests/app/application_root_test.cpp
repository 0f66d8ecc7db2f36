/*
 * Runs a whole application root inside an engine session and checks the order of its hooks, its
 * log, and what happens when a step fails, is cancelled or waits for the network. The fixture
 * writes a configuration archive and a scene into a temporary folder; loading the scene creates a
 * TestRoot, whose hooks report to Game. Game belongs to the session, so the root finds the very
 * object that the test has prepared. What a test changes there or in the scene must be set before
 * the root reads it. Durations are taken from the session's clock.
 */
#include "app/start/engine_application_root.h"

#include <set>

#include "core/api/application_messages.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"
#include "engine/http/transports.h"
#include "engine/scene/scene.h"
#include "features/api/segment_properties.h"
#include "host/api/app_identifiers.h"
#include "host/support.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "support/temporary_folder.h"

namespace Kestrova::App {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using testing::ElementsAre;

// What the game's hooks do, and when they were called.
struct Game {
    // In the order of the calls. A hook that fails is listed too, since call() adds it before
    // raising the error.
    std::vector<std::string> events;
    std::string fails;  // the hook that raises an error
    std::shared_ptr<engine::LocalTransport> transport = std::make_shared<engine::LocalTransport>();
    // Empty after a successful start, but also before a start has completed. Otherwise it holds
    // the error of the failed or cancelled start.
    std::optional<Error> outcome;
    double secondsOfHostInitializer = 0;

    void call(std::string hook) {
        events.push_back(hook);
        if (hook == fails) throw Error(hook + " is broken");
    }
};

// Supplies its own player, segment factory and HTTP transport. Where an override calls the base
// class, it does so first, so its event in Game means that the base's part is done, and an error
// raised by call() comes after it.
class TestRoot final : public EngineApplicationRoot {
    ENGINE_TYPE(TestRoot, EngineApplicationRoot)

    Game& game = engine::Session::current().get<Game>();

    void BuildLoggerFactory(Logging::ILoggerFactoryBuilder& builder,
                            Hosting::IHostBuilder& hostBuilder) override {
        EngineApplicationRoot::BuildLoggerFactory(builder, hostBuilder);
        builder.AddActivitySource("Kestrova.App");
    }
    void BuildHttpClientFactory(Http::IHttpClientFactoryBuilder& builder,
                                Hosting::IHostBuilder& hostBuilder) override {
        EngineApplicationRoot::BuildHttpClientFactory(builder, hostBuilder);
        builder.UseMessageHandler(game.transport);
    }
    void OnStart() override { game.call("OnStart"); }
    void ConfigureStartup(IServiceCollection& services, Hosting::IHostBuilder& hostBuilder) override {
        EngineApplicationRoot::ConfigureStartup(services, hostBuilder);
        game.call("ConfigureStartup");
    }
    Task<std::shared_ptr<IPlayer>> BuildPlayerAsync(Hosting::IHostBuilder&, CancelToken) override {
        game.call("BuildPlayer");
        co_return std::make_shared<Player2>("user", "1.2.3");
    }
    Segments::SegmentFactoryPtr BuildSegmentFactory(const Hosting::IHostEnvironment&, IConfiguration&,
                                                    ISettings&, IPlayer&) override {
        return std::make_shared<Segments::PropertyExpressions::SegmentPropertyExpressionFactory>();
    }
    void ConfigureServices(IServiceCollection& services, IConfiguration* configuration) override {
        EngineApplicationRoot::ConfigureServices(services, configuration);
        // The greeting becomes part of the event, so the list of events also shows that the
        // configuration was there in time and had its placeholders filled. With a null
        // configuration the event is the bare name.
        game.call(configuration ? "ConfigureServices " + configuration->GetString("greeting")
                                : "ConfigureServices");
        struct Service final : engine::Object, IDisposable {
            explicit Service(Game& game) : game(game) {}
            void Dispose() override { game.call("container ends"); }
            Game& game;
        };
        services.AddSingleton<Service>([this](IServiceProvider&) { return std::make_unique<Service>(game); });
        Hosting::AddHostInitializer(
            services,
            [this](IServiceProvider& provider, CancelToken token) {
                EXPECT_NE(provider.Find<ISettings>(), nullptr);
                EXPECT_NE(provider.Find<Actions::IAsyncActionQueue>("Foreground"), nullptr);
                // Asks for the Service so that there is one to dispose of. Its Dispose() is what
                // reports the end of the container.
                provider.Get<Service>();
                // Reported before the delay, so a test can wait for this event and act while the
                // start is still held up. The token lets the end of the root cut the delay short.
                game.call("host initializer");
                return engine::delay(engine::TimeSpan::fromSeconds(game.secondsOfHostInitializer), token);
            },
            "Game");
    }
    void OnConfigurationFetched(const Data::Remote::DataRequestResult& result) override {
        EngineApplicationRoot::OnConfigurationFetched(result);
        game.call("OnConfigurationFetched");
    }
    void OnInitialized() override { game.call("OnInitialized"); }
    void OnInitializeCompleted(const std::optional<Error>& error) override {
        // Stored before call(), which may raise an error itself, so the outcome is kept in that
        // case too.
        game.outcome = error;
        game.call("OnInitializeCompleted");
    }
    void OnUpdate() override {
        // Reported only when frames are meant to fail. Otherwise the frames would add entries
        // between the events whose exact order a test compares.
        if (game.fails == "OnUpdate") game.call("OnUpdate");
    }
    void OnStop() override { game.call("OnStop"); }
};
ENGINE_DESCRIBE(TestRoot) {}

struct ApplicationRootTest : testing::Test {
    ApplicationRootTest() {
        folder.useForSession();
        session.get<engine::TypeRegistry>().add<TestRoot>();
        engine::ZipWriter archive;
        // The list holds keys and values in turn. For the version 1.2.3 of the scene below, the
        // greeting comes out as "hello Android v1.2".
        archive.add(
            "gc.json",
            R"({"values": ["greeting", "hello {platform} {version}", "services_url", "http://services/"]})");
        archive.add("segments.json", "{}");
        write("Configuration.zip", archive.pack());
        writeScene(R"("_releaseConfig": {"_keyValues": [{"Key": "configs_url", "Value": "http://configs/"}]},
                      "_buildInfo": {"_semVer": "1.2.3", "_versionCode": 10203})");
    }
    // Members are destroyed in reverse order, the folder before the session, so the session is
    // ended here while its folder still exists.
    ~ApplicationRootTest() override { session.end(); }

    void write(const std::string& name, const std::string& data) {
        engine::files::makeFolder(engine::files::folderOf(folder / ("shipped/" + name)));
        engine::files::writeAll(folder / ("shipped/" + name), data);
    }
    // Takes the inside of the JSON object of TestRoot, so an empty text gives a root without
    // settings. A later call replaces the scene and has to come before start() loads it.
    void writeScene(const std::string& fields) {
        write("scenes/start.json", R"({"name": "Application", "TestRoot": {)" + fields + "}}");
    }
    TestRoot* start() {
        engine::Scene::current().load("start");
        session.step();
        return dynamic_cast<TestRoot*>(EngineApplicationRoot::Instance());
    }
    // The seconds that it took, on the game's clock.
    double initialize() {
        // The clock is read after start(), so that first step isn't counted. A failed start ends
        // the wait as well, because IsInitialized() becomes true then too.
        const TestRoot* root = start();
        const double begin = session.clock().realtime();
        EXPECT_TRUE(session.runUntil([&] { return root->IsInitialized(); }, 10));
        return session.clock().realtime() - begin;
    }
    void end() {
        // Without a root only the step is left to do, so logged() also works after a test has
        // destroyed the root, and more than once.
        if (auto* root = EngineApplicationRoot::Instance()) root->node().destroy();
        session.step();
    }
    // The first lines of the texts in the log file: those of the root, or the names of activities. Ends the root, since
    // the file is complete only then.
    std::vector<std::string> logged(std::string_view category, bool activities = false) {
        end();
        const std::string log = engine::files::readAll(
            engine::files::join(engine::Paths::current().persistent, "Logs/current.log"));
        std::vector<std::string> texts, fields(1);
        bool isQuoted = false;
        for (const char character : log) {
            // Between quotes, commas and line ends belong to the field. A doubled quote switches
            // twice, which leaves the state as it was and adds no character.
            if (character == '"') {
                isQuoted = !isQuoted;
            } else if (character == ',' && !isQuoted) {
                fields.emplace_back();
            } else if (character == '\n' && !isQuoted) {
                // Counted from zero, column 1 is the level, 4 the category and 5 the text; the
                // level T marks an activity. Rows with fewer than six columns are passed over. A
                // row with W, App and "MemoryUsage: High" gives "!MemoryUsage: High".
                const bool isTrace = fields.size() > 5 && fields[1] == "T";
                if (fields.size() > 5 && fields[4] == category && isTrace == activities) {
                    texts.push_back((fields[1] == "W" || fields[1] == "E" ? "!" : "") +
                                    fields[5].substr(0, fields[5].find('\n')));
                }
                // Leaves one empty field, since back() needs an element when the next character
                // comes.
                fields.assign(1, "");
            } else {
                fields.back() += character;
            }
        }
        return texts;
    }

    engine::Session session;
    TemporaryFolder folder;
    Game& game = session.get<Game>();
};

TEST_F(ApplicationRootTest, StartsAndEndsInItsOrder) {
    TestRoot* root = start();
    ASSERT_NE(root, nullptr);
    EXPECT_EQ(root->Find<IPlayer>(), nullptr) << "no container yet";
    try {
        root->Get<IPlayer>();
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(error.message(), "Service provider is not initialized.");
    }
    ASSERT_TRUE(session.runUntil([&] { return root->IsInitialized(); }, 10));
    EXPECT_EQ(root->Get<IPlayer>().UserId(), "user");
    EXPECT_NE(root->Find<Identifiers::IAdvertisingId>(), nullptr);
    EXPECT_EQ(root->Get<Hosting::IHostEnvironment>().ApplicationVersion().ToString(), "1.2.3");
    // Looked for in prefs.bin below: ending the root has to write the settings to disk without a
    // request to save them.
    root->Get<ISettings>().SetValue("kept", "until the end");

    std::vector<std::string> messages;
    const auto focus = root->Messenger().Register<Messaging::OnApplicationFocusMessage>(
        [&](const auto& message) { messages.push_back(message.ToString()); });
    const auto quit = root->Messenger().Register<Messaging::OnApplicationQuitMessage>(
        [&](const auto& message) { messages.push_back(message.ToString()); });
    engine::MainLoop::current().setFocused(false);
    engine::MainLoop::current().memoryLevelChanged.raise(engine::MemoryLevel::Medium);
    engine::MainLoop::current().memoryLevelChanged.raise(engine::MemoryLevel::High);
    // Fetched while the root still exists. The provider outlasts the root, and asking it for the
    // player afterwards has to raise an error, not reach into the ended container.
    IServiceProvider& services = root->LastingServices();
    root->node().destroy();
    session.step();
    EXPECT_THROW(services.Get<IPlayer>(), Error) << "an operation may ask that has waited until now";

    EXPECT_EQ(EngineApplicationRoot::Instance(), nullptr);
    EXPECT_THAT(messages, ElementsAre("OnApplicationFocusMessage(False)", "OnApplicationQuitMessage"));
    EXPECT_THAT(game.events,
                ElementsAre("OnStart", "ConfigureStartup", "BuildPlayer",
                            "ConfigureServices hello Android v1.2", "host initializer", "OnInitialized",
                            "OnInitializeCompleted", "OnStop", "container ends"));
    EXPECT_EQ(game.outcome, std::nullopt);
    EXPECT_THAT(engine::files::readAll(engine::files::join(engine::Paths::current().persistent, "prefs.bin")),
                testing::HasSubstr("until the end"));
    EXPECT_THAT(logged("App"), ElementsAre("Config: Default (Development)", "BuildInfo:", "SystemInfo:",
                                           "Environment:", "ThreadPool:", "Initialize completed",
                                           testing::StartsWith("Startup metrics: TimeToAwake = "),
                                           "OnFocusLost", "MemoryUsage: Medium", "!MemoryUsage: High"));
    // Some phases run side by side; these have their order.
    std::vector<std::string> phases = logged("Kestrova.App", true);
    const std::set<std::string> ordered{"Created completed",        "ConfigureStartup completed",
                                        "Startup completed",        "ConfigureServices completed",
                                        "BuildHost completed",      "Game",
                                        "HostInitialize completed", "Initialize completed"};
    // Only the order among these eight is compared. One that is missing or comes twice still fails
    // the test.
    std::erase_if(phases, [&](const std::string& text) { return !ordered.contains(text); });
    EXPECT_THAT(phases, ElementsAre("Created completed", "ConfigureStartup completed", "Startup completed",
                                    "ConfigureServices completed", "BuildHost completed", "Game",
                                    "HostInitialize completed", "Initialize completed"));
}

TEST_F(ApplicationRootTest, GoesOnWithWhatThereIs) {
    game.fails = "BuildPlayer";
    initialize();
    EXPECT_EQ(EngineApplicationRoot::Instance()->Find<IPlayer>(), nullptr);
    EXPECT_EQ(game.outcome, std::nullopt);
    // Set after the start, so that just the two steps below fail. The end() inside logged()
    // destroys the root before it steps, which is why no third failing frame gets into the log.
    game.fails = "OnUpdate";
    session.step();
    session.step();
    EXPECT_EQ(std::count(game.events.begin(), game.events.end(), "OnUpdate"), 2)
        << "an error doesn't stop the frames";

    // Only the first change of the archive is followed.
    auto& provider = EngineApplicationRoot::Instance()->Get<Data::Remote::RemoteZipArchiveDataProvider>();
    provider.Changed.raise({});
    provider.Changed.raise({});
    EXPECT_EQ(std::count(game.events.begin(), game.events.end(), "OnConfigurationFetched"), 1);
    const std::vector<std::string> lines = logged("App");
    EXPECT_EQ(std::count(lines.begin(), lines.end(), "!Unhandled exception"), 4)
        << "the player, the start-up initializers that need him, and two frames";
}

TEST_F(ApplicationRootTest, AnUnguardedStepFailsTheInitialization) {
    // Unlike an error in BuildPlayer, this one ends the initialization and reaches
    // OnInitializeCompleted, with the text that Game::call() makes from the name of the hook.
    game.fails = "OnInitialized";
    initialize();
    ASSERT_TRUE(game.outcome);
    EXPECT_EQ(game.outcome->message(), "OnInitialized is broken");
    EXPECT_THAT(logged("App"), testing::Contains("!Initialize failed"));
}

TEST_F(ApplicationRootTest, SceneWithoutConfigurationStartsToo) {
    // Replaces the scene of the fixture. The archive is still in its place, but without the
    // release settings ConfigureServices gets a null configuration. Contains compares whole texts,
    // so an event with a greeting wouldn't match.
    writeScene("");
    initialize();
    EXPECT_THAT(game.events, testing::Contains("ConfigureServices")) << "without a configuration";
    EXPECT_EQ(game.outcome, std::nullopt);
    EXPECT_THAT(logged("App"), testing::Not(testing::Contains(testing::HasSubstr("Config: "))));
}

TEST_F(ApplicationRootTest, EndingDuringTheStartCancelsIt) {
    game.secondsOfHostInitializer = 10;
    TestRoot* root = start();
    // Once this is the last event, the start is waiting in its ten seconds of delay, and
    // destroying the root has something to cancel.
    ASSERT_TRUE(session.runUntil([&] { return game.events.back() == "host initializer"; }, 10));
    root->node().destroy();
    session.step();
    ASSERT_TRUE(game.outcome);
    EXPECT_TRUE(game.outcome->isCancelled());
    EXPECT_THAT(game.events, testing::IsSupersetOf({"OnInitializeCompleted", "OnStop", "container ends"}));
    EXPECT_THAT(logged("App"), testing::Contains("!Initialize cancelled"));
}

TEST_F(ApplicationRootTest, NetworkDoesNotHoldItUp) {
    game.transport->setOnline(false);
    EXPECT_LT(initialize(), 1);
    // Ends the first root, so that the next start brings up a new one, which takes the transport
    // set below.
    end();

    // A server that never answers costs the start-up budget, no more.
    game.transport = std::make_shared<engine::LocalTransport>();
    game.transport->addService("http://configs/", [](engine::HttpRequestPtr, CancelToken token) {
        // Nobody completes this source, so the request ends only through its token.
        return engine::withCancellation(engine::CompletionSource<engine::HttpResponsePtr>().task(), token);
    });
    const double seconds = initialize();
    // The lower limit shows that the start did wait for the server, the upper one that it gave up
    // in time.
    EXPECT_GT(seconds, 1.5);
    EXPECT_LT(seconds, 3);
}

}  // namespace
}  // namespace Kestrova::App

/*
 * Checks two features that take their values from outside while the game runs: the hang
 * supervisor, set up by configuration keys and the player's segments, and the country code, asked
 * from a server. Small doubles stand in for configuration, segments, platform and HTTP, and keep
 * what they receive. A test changes a value or sends a reply, raises the event or steps the
 * session, and then looks at the last call, the requests or the log.
 */
#include "app/start/country_code.h"
#include "data/api/configuration.h"
#include "engine/base/maps.h"
#include "features/api/segments.h"
#include "host/api/anr_supervisor.h"
#include "host/hosting/host_builder.h"
#include "host/support.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "support/temporary_folder.h"

namespace Kestrova {
namespace {

using engine::Error;
using engine::Task;
using testing::ElementsAre;

// Looks up its values at the moment of the question. Changing them tells nobody; the test has to
// raise the event itself afterwards.
struct TestConfiguration final : engine::Object, Configuration::IConfigurationRoot {
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        const std::string* value = values.find(key);
        return value ? std::optional(*value) : std::nullopt;
    }
    engine::Event<>& Changed() override { return changed; }
    engine::OrderedMap<std::string, engine::NamesIgnoringCase> values;
    engine::Event<> changed;
};

struct TestSegments final : engine::Object, Segments::ISegmentQueryable {
    Segments::SegmentQueryPtr Query() override {
        std::vector<Segments::SegmentPtr> members;
        for (const int id : ids) members.push_back(Segments::Segment::FromValue(id, true));
        return std::make_shared<Segments::SegmentQuery>(std::move(members));
    }
    // The player is in segments 0 and 7, which decides the cases below.
    std::vector<int> ids{0, 7};
};

struct TestSupervisor final : platform::IHangSupervisor {
    explicit TestSupervisor(std::vector<std::vector<int>>& calls) : calls(calls) {}
    void updateSettings(bool enabled, std::int32_t timeoutMs, std::int32_t intervalMs, std::int32_t action,
                        bool sendEvent) override {
        calls.push_back({enabled, timeoutMs, intervalMs, action, sendEvent});
    }
    // Belongs to the test, which can't reach the supervisor easily once the platform services own
    // it. The flags are stored as 1 and 0.
    std::vector<std::vector<int>>& calls;
};

struct RemoteSettingsTest : testing::Test {
    RemoteSettingsTest() {
        folder.useForSession();
        logger = log.CreateLogger("App");
        IServiceCollection& services = builder.Services();
        services.AddSingleton<Logging::ILogger>(*logger);
        services.AddSingleton<Logging::ILoggerFactory>(log);
        services.AddSingleton<IConfiguration, Configuration::IConfigurationRoot>(configuration);
        services.AddSingleton<Segments::ISegmentQueryable>(segments);
    }
    ~RemoteSettingsTest() override { session.end(); }

    engine::Session session;
    TemporaryFolder folder;
    Testing::LogRecorder log;
    std::unique_ptr<Logging::ILogger> logger;
    TestConfiguration configuration;
    TestSegments segments;
    // Declared last and so destroyed first, since its services refer to the members above.
    Hosting::HostBuilder builder{
        std::make_shared<Hosting::HostEnvironment>(Hosting::HostEnvironment::Values{})};
};

TEST_F(RemoteSettingsTest, HangSupervisorFollowsTheSegmentsOfThePlayer) {
    std::vector<std::vector<int>> calls;
    platform::Services::current().hangSupervisor = std::make_unique<TestSupervisor>(calls);
    Support::Anr::AddAnrSupervisor(builder.Services());
    const auto host = builder.Build();
    host->StartAsync({}).forget();
    // The values that apply without any configuration, sent once by the start of the host:
    // enabled, 4500 ms, 500 ms, action 1, event on.
    EXPECT_THAT(calls, ElementsAre(ElementsAre(1, 4500, 500, 1, 1)));
    EXPECT_EQ(
        log.lines.back(),
        "AnrSupervisor: ANR settings: enabled=True, timeout=00:00:04.5000000, interval=00:00:00.5000000, "
        "action=Restart, firebaseEvent=True");

    struct Case {
        const char *key, *value;
        std::vector<int> expected;
    };
    // One list names segments: "5, 7" applies through 7, while "5,x" fits none and switches off.
    // The other pairs a segment with a value: in "3:8000,0:6000" the player isn't in 3, so 0 gives
    // 6000. One unreadable entry spoils the whole value, so with "abc" in between the default 4500
    // stays, although "0:6000" would fit.
    for (const Case& each : std::vector<Case>{
             {"anr_supervisor_segments", "5, 7", {1, 4500, 500, 1, 1}},
             {"anr_supervisor_segments", "5,x", {0, 4500, 500, 1, 1}},
             {"anr_supervisor_timeout_ms", "3:8000,0:6000", {1, 6000, 500, 1, 1}},
             {"anr_supervisor_timeout_ms", "3:8000,abc,0:6000", {1, 4500, 500, 1, 1}},
             {"anr_supervisor_interval_ms", "7:soon", {1, 4500, 500, 1, 1}},
             {"anr_supervisor_action", "0:kill", {1, 4500, 500, 2, 1}},
             {"anr_supervisor_event_segments", "5", {1, 4500, 500, 1, 0}},
         }) {
        // Cleared so that a case sees its own key alone and the others fall back to their
        // defaults.
        configuration.values.clear();
        configuration.values[each.key] = each.value;
        configuration.changed.raise();
        EXPECT_EQ(calls.back(), each.expected) << each.key << " = " << each.value;
    }
}

// Answers with what the test says, when it says so.
struct Server final : engine::HttpHandler {
    Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request, engine::CancelToken token) override {
        requests.push_back(request->uri->text());
        // A new source for each request, so reply() answers the latest one.
        answer = {};
        return engine::withCancellation(answer.task(), token);
    }
    void reply(int status, std::string body) {
        auto response = std::make_shared<engine::HttpResponse>();
        response->status = status;
        response->content = engine::HttpContent(std::move(body));
        answer.trySetResult(response);
    }
    std::vector<std::string> requests;
    engine::CompletionSource<engine::HttpResponsePtr> answer;
};
struct Clients final : engine::Object, Http::IHttpClientFactory {
    std::shared_ptr<engine::HttpClient> CreateClient(const std::string& name) override {
        EXPECT_EQ(name, "CountryCode");
        return std::make_shared<engine::HttpClient>(server);
    }
    std::shared_ptr<Server> server = std::make_shared<Server>();
};

TEST_F(RemoteSettingsTest, CountryIsAskedOnceAnHour) {
    Clients clients;
    Player2 player("user", "1.0");
    App::CountryCode::PlayerCountryCodeUpdater updater(player, clients, log, configuration,
                                                       "http://game/services/");
    // Returns the number of requests that this one update sent, then lets ten minutes pass. A null
    // body means that no request is expected and none is answered.
    const auto update = [&](const char* body) {
        log.lines.clear();
        clients.server->requests.clear();
        updater.Update();
        if (body) clients.server->reply(200, body);
        session.step();
        session.step(600);
        return clients.server->requests.size();
    };
    // A result of 0 changes nothing and isn't remembered, so the next update asks again although
    // no hour has passed.
    EXPECT_EQ(update(R"({"result": 0, "cc": "DE"})"), 1u);
    EXPECT_EQ(player.Country(), "") << "no success";
    updater.Update();
    updater.Update();
    EXPECT_EQ(log.lines.back(), "CountryCode: Ignoring update call as current call is in progress.");
    // One request is from the failed update, the other from the first of the two calls. The second
    // call was ignored and sent none.
    EXPECT_THAT(clients.server->requests, ElementsAre("http://game/services/authenticator/cc/",
                                                      "http://game/services/authenticator/cc/"));
    clients.server->reply(200, R"({"result": 1, "cc": "DE"})");
    session.step();
    // The two spaces after "from" enclose the old country, which is still empty.
    EXPECT_EQ(log.lines.back(), "CountryCode: Updated country code value from  to confirmed DE.");

    player.SetCountry("FR");
    // Ten minutes after the success the answer still holds, so DE comes back without a request.
    EXPECT_EQ(update(nullptr), 0u);
    EXPECT_EQ(player.Country(), "DE");
    EXPECT_EQ(log.lines.back(), "CountryCode: Updating country code from FR to DE with cached value.");
    session.step(3600);
    // After the hour the remembered value is compared first, and the server is then asked to
    // confirm it.
    EXPECT_EQ(update(R"({"result": 1, "cc": "DE"})"), 1u);
    EXPECT_THAT(log.lines, ElementsAre("CountryCode: Cached country code is same as in player data DE",
                                       "CountryCode: Country code is confirmed to be DE."));
    session.step(3600);
    updater.Update();
    // Disposed while the request is open: the late answer must not reach the player, who keeps DE.
    updater.Dispose();
    clients.server->reply(200, R"({"result": 1, "cc": "IT"})");
    session.step();
    EXPECT_EQ(player.Country(), "DE");
}

}  // namespace
}  // namespace Kestrova

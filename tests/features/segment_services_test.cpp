/*
 * Takes the segment services through whole application starts and checks which segments,
 * properties and player variables come out. Start prepares a world with a configuration text and a
 * local transport that stands in for the network. A test may change the configuration task or the
 * stored settings before it calls Run, which registers the services, starts the initializers and
 * returns the resulting query as text. Segments from the configuration and the server meet in one
 * collection, where the server's entry wins for an id that both contain.
 */
#include "features/api/segment_services.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/sem_version.h"
#include "data/api/http_factory.h"
#include "features/api/segment_catalogue.h"
#include "support.h"

namespace Kestrova::Segments {
namespace {

using engine::TimeSpan;
using testing::Contains;

// Version and platform matter here, since both end up in the request address and the version also
// decides between segments.
struct TestEnvironment final : engine::Object, Hosting::IHostEnvironment {
    const std::string& ApplicationName() const override { return text; }
    const Versioning::SemVersion& ApplicationVersion() const override { return version; }
    const std::string& EnvironmentName() const override { return text; }
    const std::string& PlatformName() const override { return platform; }
    const std::string& DataDir() const override { return text; }
    const std::string& TempDir() const override { return text; }
    std::string text, platform = "Android";
    Versioning::SemVersion version{1, 4, 2};
};

// One start of the application, with a segment service that answers after a while.
struct Start {
    explicit Start(std::string answer, int status = 200, double after = 0) {
        // The handler keeps this, so a Start has to stay where it was built. It passes its values
        // on to a static coroutine that takes them by value, which keeps the answer text alive
        // across the delay.
        transport->addService("https://services.example/cfgs/",
                              [=, this](engine::HttpRequestPtr request,
                                        engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
                                  return Answer(this, std::move(request), answer, status, after);
                              });
        world.services.AddSingleton<Hosting::IHostEnvironment>(environment);
        world.services.AddSingleton<Http::IHttpClientFactory>(clients);
        world.configuration.SetValue("services_url", "https://services.example");
        // Version 1.4.2 counts as 1 * 10000 + 4 * 100 + 2 = 10402. That keeps out segment 3 (from
        // 10500) and segment 4 (up to 10400) but lets in 5, whose lower limit is exactly 10402.
        // The repeated id 1 and the empty expression of 2 are there to be reported in the log.
        world.sections.texts["segments"] = R"({"segments":[
            {"id":1,"e":"true","p":3},{"id":1,"e":"true"},{"id":2,"e":""},{"id":0,"e":"true"},
            {"id":3,"e":"true","vmin":10500},{"id":4,"e":"true","vmax":10400},{"id":5,"e":"true","vmin":10402},
            {"id":6,"e":"pe$and|Payer:true"},{"id":7,"e":"pe$and|SystemVersionRange:1"}]})";
    }
    static engine::Task<engine::HttpResponsePtr> Answer(Start* self, engine::HttpRequestPtr request,
                                                        std::string answer, int status, double after) {
        self->address = request->uri->text();
        if (after > 0) co_await engine::delay(TimeSpan::fromSeconds(after));
        co_return engine::makeResponse(request, status, answer);
    }

    std::string Run() {
        AddSegments(
            world.services,
            [](const Hosting::IHostEnvironment&, IConfiguration&, ISettings& settings, IPlayer& player) {
                auto factory = std::make_shared<PropertyExpressions::SegmentPropertyExpressionFactory>();
                AddCommonAppProperties(*factory, player, settings, {"Android", "100.200", "Pixel"});
                return factory;
            },
            world.segments, world.biProperties, configurationFetched);
        AddServerSegments(world.services);
        std::vector<engine::Task<void>> runs;
        // The initializers are all started before the wait begins, so they run side by side. The
        // wait covers just the first of them, and the two seconds given here are less than the ten
        // a late answer takes.
        for (auto* initializer : world.Provider().GetAll<Hosting::IStartupInitializer>()) {
            runs.push_back(initializer->InitializeAsync({nullptr, TimeSpan::fromSeconds(2)}, {}));
        }
        EXPECT_TRUE(world.session.runUntil([&] { return runs[0].isDone(); }));
        EXPECT_TRUE(runs[0].isOk());
        return world.segments.Query()->ToString();
    }

    Testing::FeatureWorld world;
    TestEnvironment environment;
    std::shared_ptr<engine::LocalTransport> transport = std::make_shared<engine::LocalTransport>();
    // Built from world.log and transport, so it must be declared after both.
    Http::HttpClientFactory clients{world.log, transport, false, {}};
    std::string address;
    // Already finished by default. A test that wants a delay must replace it before Run hands it
    // to AddSegments.
    engine::Task<void> configurationFetched = engine::doneTask();
};

constexpr const char* Answer =
    R"({"segments":[{"id":1,"p":9},{"id":20,"ex":1},{"id":21,"ex":0},{"id":22,"ex":9000000000000000000},{"id":0}],
    "properties":[{"n":"habit","v":"7"},{"n":""}],"aq_source":"friends"})";

TEST(SegmentServices, JoinConfigurationAndServer) {
    Start start(Answer);
    // Segment 1 leads with the server's priority 9 instead of the configured 3. Segments 21 and 5
    // give no priority and stand with the higher id first. Segment 20 is missing because its ex of
    // 1 has long passed, while the 0 of 21 sets no end.
    EXPECT_EQ(start.Run(), "[1, 21, 5, 0]");
    EXPECT_EQ(start.world.segments.Query()->Find(1)->Priority(), 9);
    EXPECT_EQ(start.address,
              "https://services.example/cfgs/api/segments/v1/?uid=device-1&v=1.4.2&p=Android&l=en");
    // The server sent the name as "habit", so the lookup must ignore case.
    EXPECT_EQ(start.world.biProperties.TryGetValue("Habit")->IntValue(), 7);
    EXPECT_EQ(start.world.player.Vars().GetString("acquisition_source"), "friends");
    const std::vector<std::string> lines = start.world.log.take();
    EXPECT_THAT(lines, Contains(testing::HasSubstr("Failed to parse/add segment 1 with expression 'true'")));
    EXPECT_THAT(lines, Contains(testing::HasSubstr("Failed to parse/add segment 7")));
    EXPECT_THAT(lines, Contains(testing::HasSubstr("Failed to parse/add server segment 22: ")));
    EXPECT_THAT(lines, Contains("!Segments: Segment 2 has empty expression"));
}

TEST(SegmentServices, AreReadFromTheConfigurationThatIsStillToCome) {
    Start start(Answer);
    // The start is a parameter and not a capture, because captures would die with the temporary
    // closure while the coroutine is still waiting. The text changes after one second, so finding
    // 9 and no 5 in the result shows that the configuration was read after the task had finished.
    start.configurationFetched = [](Start& start) -> engine::Task<void> {
        co_await engine::delay(TimeSpan::fromSeconds(1));
        start.world.sections.texts["segments"] = R"({"segments":[{"id":9,"e":"true"}]})";
    }(start);
    EXPECT_EQ(start.Run(), "[1, 21, 9, 0]");
}

TEST(SegmentServices, FallBackOnTheLastAnswer) {
    // The late case answers properly but after ten seconds, the other fails at once with status
    // 500. Both fall back on the stored answer, so 30 joins and 1 comes from the configuration.
    // The stored aq_source must not reach the player.
    for (const bool isLate : {true, false}) {
        Start start(Answer, isLate ? 200 : 500, isLate ? 10 : 0);
        start.world.settings.SetValue("Segments:RequestResult",
                                      R"({"segments":[{"id":30}],"aq_source":"old"})");
        EXPECT_EQ(start.Run(), "[1, 30, 5, 0]");
        EXPECT_FALSE(start.world.player.Vars().HasValue("acquisition_source"));
        if (!isLate) continue;
        // A late answer still counts: when it arrives, segment 21 joins the running collection.
        ASSERT_TRUE(start.world.session.runUntil([&] { return start.world.segments.Query()->Contains(21); }));
    }
}

}  // namespace
}  // namespace Kestrova::Segments

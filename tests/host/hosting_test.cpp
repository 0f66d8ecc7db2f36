/*
 * Drives the host builder and the host through start-up, service lifetime and disposal, and checks
 * the recorded log lines along with results and errors. Time is the session's own and moves only
 * when a test steps it, so timeouts of many seconds take no real waiting. Start-up initializers
 * run from the builder before Build(), host initializers and hosted services from the host's
 * StartAsync().
 */
#include "host/hosting/host_builder.h"
#include "support.h"

namespace Kestrova::Hosting {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using engine::TimeSpan;
using testing::ElementsAre;

// Ends after so much session time, so it needs someone to step the session, as secondsOf() does.
Task<void> waitFor(double seconds) {
    return engine::delay(TimeSpan::fromSeconds(seconds));
}

// Members are destroyed in reverse order: the host goes first, then the builder, and the logger,
// the recorder and the session after them. Keep this order, since the logger is registered by
// reference and has to outlive the container.
struct HostingTest : testing::Test {
    HostingTest() {
        logger = log.CreateLogger("App");
        log.level = Logging::LogLevel::Trace;
        builder.Services().AddSingleton<Logging::ILogger>(*logger);
    }
    ~HostingTest() override { session.end(); }

    // Runs until the task has ended and gives the seconds that it took.
    double secondsOf(const Task<void>& task) {
        // Time is counted in steps of 0.25 seconds, so a task that takes 2 seconds gives exactly
        // 2, and one that has already ended gives 0. A task that never ends would loop forever.
        const double start = session.clock().realtime();
        while (!task.isDone()) session.step(0.25);
        return session.clock().realtime() - start;
    }
    // Only engine errors are turned into text; any other exception passes through to the test.
    std::string errorOf(const std::function<void()>& call) {
        try {
            call();
        } catch (const Error& error) {
            return error.message();
        }
        return "no error";
    }

    engine::Session session;
    Testing::LogRecorder log;
    std::unique_ptr<Logging::ILogger> logger;
    HostBuilder builder{std::make_shared<HostEnvironment>(HostEnvironment::Values{
        "Game", Versioning::SemVersion::Parse("2.0.7-beta"), "Test", "Android", "", ""})};
    std::unique_ptr<Host> host;
};

// With a timeout of 2 seconds, First is awaited for its 1 second, Slow is given up on at 2, and
// Free isn't awaited at all. So start-up takes 2 seconds.
TEST_F(HostingTest, StartUpWaitsAsEachInitializerSays) {
    IServiceCollection& services = builder.Services();
    AddStartupInitializer(
        services, [](IServiceProvider&, CancelToken) { return waitFor(1); }, "First");
    AddStartupInitializer(
        services, [](IServiceProvider&, CancelToken) { return waitFor(5); }, "Slow",
        AwaitMode::AwaitUntilTimeout);
    AddStartupInitializer(
        services, [](IServiceProvider&, CancelToken) { return waitFor(9); }, "Free", AwaitMode::DoNotAwait);
    // This one and the next throw from the call itself instead of returning a failed task. Both
    // ways of failing have to end as a log line and leave the start-up task successful.
    AddStartupInitializer(
        services, [](IServiceProvider&, CancelToken) -> Task<void> { throw Error("no luck"); }, "Bad");
    AddStartupInitializer(
        services, [](IServiceProvider&, CancelToken) -> Task<void> { throw Error::invalidOperation("late"); },
        "Last");
    const Task<void> task = builder.InvokeStartupInitializersAsync(TimeSpan::fromSeconds(2), {});
    EXPECT_EQ(secondsOf(task), 2);
    EXPECT_TRUE(task.isOk());
    // Brings the time to 10 seconds. Slow ends at 5 and Free at 9, as neither is stopped when
    // start-up no longer waits for it.
    secondsOf(waitFor(8));
    // The initializers start in the order of registration without waiting for one another: Last
    // has begun before First completes. Completions follow by time, at 1, 5 and 9 seconds.
    EXPECT_THAT(
        log.take(),
        ElementsAre("App: Startup initializer started: First (AwaitMode: Await)",
                    "App: Startup initializer started: Slow (AwaitMode: AwaitUntilTimeout)",
                    "App: Startup initializer started: Free (AwaitMode: DoNotAwait)",
                    "App: Startup initializer started: Bad (AwaitMode: Await)",
                    "!!App: Startup initializer Bad failed: no luck",
                    "App: Startup initializer started: Last (AwaitMode: Await)",
                    "!!App: Startup initializer Last failed: late",
                    "App: Startup initializer completed: First", "App: Startup initializer completed: Slow",
                    "App: Startup initializer completed: Free"));
    EXPECT_EQ(errorOf([&] {
                  AddStartupInitializer(
                      services, [](auto&, auto) { return waitFor(0); }, "Late");
              }),
              "Startup initializers can only be added in ConfigureStartup().");
}

TEST_F(HostingTest, ZeroTimeoutAndCancelledStart) {
    int started = 0;
    AddStartupInitializer(
        builder.Services(),
        [&](IServiceProvider&, CancelToken) {
            ++started;
            return waitFor(3);
        },
        "Slow", AwaitMode::AwaitUntilTimeout);
    // Even with no time to wait the initializer is started, which brings the count to 1. The
    // cancelled call below fails without starting it again, so the count stays there.
    EXPECT_EQ(secondsOf(builder.InvokeStartupInitializersAsync(TimeSpan::zero(), {})), 0);
    engine::CancelSource source;
    source.cancel();
    EXPECT_THROW(builder.InvokeStartupInitializersAsync(TimeSpan::fromSeconds(2), source.token()).forget(),
                 Error);
    EXPECT_EQ(started, 1);
}

// Notes its name when disposed of, and does so before it may throw, so a failing part still shows
// up in the order. The list is held by reference and has to outlive the disposal.
struct Part : engine::Object, IDisposable {
    Part(std::vector<std::string>& log, std::string name) : log(log), name(std::move(name)) {}
    void Dispose() override {
        log.push_back(name);
        if (name == "bad") throw Error("can't end");
    }
    std::vector<std::string>& log;
    std::string name;
};
// Services are registered by type, so each part needs a type of its own.
struct Early : Part {
    using Part::Part;
};
struct Bad : Part {
    using Part::Part;
};
struct Late : Part {
    using Part::Part;
};

// The parts are created as early, bad, late: Bad's factory asks for Early first, and Late is asked
// for only after Build(). Disposal runs the other way round.
TEST_F(HostingTest, StartUpInstancesServeTheContainerAndEndAfterIt) {
    std::vector<std::string> ended;
    IServiceCollection& services = builder.Services();
    services.AddSingleton<Early>([&](IServiceProvider&) { return std::make_unique<Early>(ended, "early"); });
    services.AddSingleton<Bad>([&](IServiceProvider& services) {
        services.Get<Early>();
        return std::make_unique<Bad>(ended, "bad");
    });
    services.AddSingleton<Late>([&](IServiceProvider&) { return std::make_unique<Late>(ended, "late"); });
    Early* early = nullptr;
    IServiceProvider* startup = nullptr;
    AddStartupInitializer(
        services,
        [&](IServiceProvider& services, CancelToken) {
            services.Get<Bad>();
            early = services.Find<Early>();
            // Kept beyond the call, to check that the provider from start-up still answers once
            // the host is built.
            startup = &services;
            return engine::doneTask();
        },
        "Use");
    secondsOf(builder.InvokeStartupInitializersAsync(TimeSpan::zero(), {}));
    host = builder.Build();
    EXPECT_EQ(&host->Services().Get<Early>(), early);
    EXPECT_EQ(&startup->Get<Late>(), host->Services().Find<Late>())
        << "the old provider forwards to the container";
    EXPECT_EQ(errorOf([&] { builder.Build(); }), "Build can only be called once.");
    EXPECT_EQ(errorOf([&] { services.AddSingleton<Early>(*early); }),
              "The service collection is read-only and cannot be modified.");

    // The error of the bad part comes out only after the remaining parts have been disposed of.
    // The second Dispose() below finds nothing left to do, so the list stays at three.
    EXPECT_THROW(host->Dispose(), Error);
    EXPECT_THAT(ended, ElementsAre("late", "bad", "early")) << "one that fails doesn't keep the others";
    host->Dispose();
    EXPECT_EQ(ended.size(), 3u);
    EXPECT_THROW(host->StartAsync({}).forget(), Error);
}

TEST_F(HostingTest, LongListsOfHostInitializersLeaveFramesBetween) {
    double now = 0;
    // The clock reads this variable, so time moves only by what the initializers add to it, and
    // the split into frames doesn't depend on the machine.
    session.clock().setSources({[&] { return now; }, nullptr, nullptr});
    int done = 0;
    for (int i = 0; i < 10; ++i) {
        AddHostInitializer(
            builder.Services(),
            [&](IServiceProvider&) {
                now += 0.003;
                ++done;
            },
            "Step");
    }
    AddHostInitializer(
        builder.Services(), [](IServiceProvider&) { throw Error("no luck"); }, "Bad");
    host = builder.Build();
    const Task<void> task = host->StartAsync({});
    EXPECT_EQ(errorOf([&] { host->StartAsync({}).forget(); }), "Host has already started.");
    // The first entry is what ran within StartAsync() itself, before any frame had passed.
    std::vector<int> perFrame{done};
    while (!task.isDone()) {
        session.clock().advance();
        session.pump();
        perFrame.push_back(done);
    }
    // At 3 ms each, the third initializer ends at 9 ms and the fourth at 12, where the host stops
    // for the frame. Ten of them thus give 4, 4 and 2, and the failing one fits into the last
    // frame.
    EXPECT_THAT(perFrame, ElementsAre(4, 8, 10));
    EXPECT_TRUE(task.isOk());
    EXPECT_EQ(log.lines.front(), "App: Host initialize started");
    EXPECT_THAT(log.lines, testing::Contains("!!App: Host initializer Bad failed: no luck"));
    EXPECT_EQ(log.lines.back(), "App: Host initialize completed");
}

struct Service : engine::Object, IHostedService {
    Task<void> StartAsync(CancelToken) override { throw Error("out of order"); }
};

TEST_F(HostingTest, StartEndsWithTheHostTheTokenOrABadRegistration) {
    engine::CancelSource source;
    builder.Services().AddSingleton<IHostedService>(
        [](IServiceProvider&) { return std::make_unique<Service>(); });
    // Needs 50 seconds, but the start timeout set below is 20, so the start goes on to the hosted
    // service then. The service's failure is logged and doesn't keep the host from completing.
    AddHostInitializer(
        builder.Services(), [](IServiceProvider&, CancelToken) { return waitFor(50); }, "Slow",
        AwaitMode::AwaitUntilTimeout);
    host = builder.Build();
    host->SetStartTimeout(TimeSpan::fromSeconds(20));
    EXPECT_EQ(secondsOf(host->StartAsync(source.token())), 20);
    EXPECT_THAT(log.take(), ElementsAre("App: Host initialize started",
                                        "App: Host initializer started: Slow (AwaitMode: AwaitUntilTimeout)",
                                        "App: Starting hosted service: Service",
                                        "!!App: Hosted service Service failed to start: out of order",
                                        "App: Host initialize completed"));

    HostBuilder other(std::make_shared<HostEnvironment>(HostEnvironment::Values{}));
    other.Services().AddSingleton<Logging::ILogger>(*logger);
    // The registration itself is refused for being transient. The error comes back in the task
    // rather than as an exception, and it is logged as well.
    other.Services().AddTransient<IHostInitializer>(
        [](IServiceProvider&) -> std::unique_ptr<HostInitializer> { return nullptr; });
    const auto second = other.Build();
    EXPECT_EQ(
        second->StartAsync({}).error().message(),
        "Host initializers must be registered as singletons: Kestrova.Hosting.IHostInitializer (Transient, "
        "factory)");
    EXPECT_THAT(log.take().back(),
                testing::StartsWith("!!App: Host initialize failed: Host initializers must"));
}

}  // namespace
}  // namespace Kestrova::Hosting

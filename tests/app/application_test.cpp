/*
 * Checks services around the application one at a time: the session counter and its timer,
 * focus-aware timeouts, device identifiers, the start of the cloud SDK and the crash reporter. No
 * application root is started; a test makes the object itself and moves the clock by stepping the
 * session. Platform services are replaced by doubles whose tasks stay open until the test answers
 * them, which makes it possible to look at the state while something is still pending.
 */
#include "analytics/api/consent.h"
#include "app/start/crashlytics.h"
#include "app/start/session_info.h"
#include "host/api/app_identifiers.h"
#include "host/api/engine_timeout.h"
#include "host/api/firebase.h"
#include "host/hosting/host_builder.h"
#include "host/support.h"
#include "platform/services.h"
#include "support/temporary_folder.h"

namespace Kestrova::App {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using engine::TimeSpan;
using testing::ElementsAre;

struct ApplicationTest : testing::Test {
    ApplicationTest() { folder.useForSession(); }
    // Ends the session before the members go, since the folder is destroyed ahead of it.
    ~ApplicationTest() override { session.end(); }

    engine::Session session;
    TemporaryFolder folder;
};

TEST_F(ApplicationTest, SessionCountsRunsAndTheTimeInFront) {
    // The temporary object counts as a run of its own and leaves its number behind, so the next
    // object gets 1.
    EXPECT_EQ(EngineApplicationSession().SessionIndex(), 0);
    EngineApplicationSession info;
    EXPECT_EQ(info.SessionIndex(), 1);
    EXPECT_THAT(info.SessionId(), testing::MatchesRegex("[0-9]{18}"));
    // The steps are 1, 2, 4, 8 and 16 seconds, so a sum tells which of them were counted. The 10
    // below is 2 + 8: the step before OnStart, the one without focus and the one after OnDestroy
    // are missing.
    const auto secondsAfter = [&](double seconds) {
        session.step(seconds);
        return info.SessionTimer().totalSeconds();
    };
    info.OnFocus();
    EXPECT_EQ(secondsAfter(1), 0) << "not started";
    info.OnStart();
    EXPECT_EQ(secondsAfter(2), 2);
    info.OnFocusLost();
    EXPECT_EQ(secondsAfter(4), 2);
    info.OnFocus();
    EXPECT_EQ(secondsAfter(8), 10);
    info.OnDestroy();
    info.OnFocus();
    EXPECT_EQ(secondsAfter(16), 10);
}

TEST_F(ApplicationTest, TimeoutsCountTheTimeWithFocus) {
    EngineCancellationTokenSource source(30.0f), ended(5.0f);
    ended.Dispose();
    // Counted are 10 + 19 = 29 seconds, which is short of 30; the 300 without focus don't matter.
    // One more second reaches the limit. The disposed source stays uncancelled, although its 5
    // seconds are long over.
    session.step(10);
    session.clock().setFocused(false);
    session.step(300);
    session.clock().setFocused(true);
    session.step(19);
    EXPECT_FALSE(source.Token().isCancelled());
    session.step(1);
    EXPECT_TRUE(source.Token().isCancelled());
    EXPECT_FALSE(ended.Token().isCancelled());

    EngineStopwatch watch;
    watch.Start();
    // Adds up the running stretches, 3 + 1 = 4, and leaves out the 3 seconds between Stop and
    // Start.
    session.step(3);
    watch.Stop();
    session.step(3);
    watch.Start();
    session.step(1);
    EXPECT_EQ(watch.Elapsed(), TimeSpan::fromSeconds(4));
    watch.Dispose();
    EXPECT_THROW(watch.Start(), Error);
}

struct TestIdentifiers final : platform::IIdentifiers {
    Task<platform::Identifiers> request(Request) override { return answer.task(); }
    engine::CompletionSource<platform::Identifiers> answer;
};

TEST_F(ApplicationTest, IdentifiersKeepWhatThePlatformSays) {
    auto& services = platform::Services::current();
    auto made = std::make_unique<TestIdentifiers>();
    // Copies of a completion source share their task, so this one can still answer after the
    // double has moved into the services.
    const auto answer = made->answer;
    services.identifiers = std::move(made);
    services.device.deviceId = "n/a";

    engine::CancelSource stop;
    // Both callers wait for the same open answer. Cancelling the first must not take the result
    // from the second.
    const auto cancelled = Identifiers::AppIdentifiers::GetAsync(stop.token());
    const auto task = Identifiers::AppIdentifiers::GetAsync({});
    stop.cancel();
    answer.trySetResult(platform::Identifiers{"android", "", "", "no service", "set", "", true, 2});
    session.step();
    EXPECT_TRUE(cancelled.isCancelled());
    ASSERT_TRUE(task.isOk());
    const Identifiers::AppIdentifiers& found = *task.result();
    EXPECT_EQ(found.DeviceId(), std::nullopt);
    EXPECT_EQ(found.AdvertisingId(), "");
    EXPECT_EQ(found.Adid().Id, "00000000-0000-0000-0000-000000000000");
    EXPECT_FALSE(found.IsAdvertisingTrackingEnabled());
    EXPECT_EQ(found.Asid().Scope, Identifiers::AndroidAppSetIdScopes::Developer);
    EXPECT_EQ(
        found.ToString(),
        "DeviceId=, AndroidId=android, Asid=set, Idfv=, AdvertisingId=, IsAdvertisingTrackingEnabled=False");
}

struct TestCloud final : platform::DesktopCloud {
    using DesktopCloud::DesktopCloud;
    Task<int> checkDependencies() override {
        ++checks;
        return status.task();
    }
    engine::CompletionSource<int> status;
    int checks = 0;
};
struct TestConsent final : engine::Object, Consent::IConsentInfo {
    const Consent::TcStatus& TcStatus() const override { return status; }
    Task<bool> ConsentTask() const override { return answer.task(); }
    Consent::TcStatus status;
    engine::CompletionSource<bool> answer;
};

TEST_F(ApplicationTest, CloudIsCheckedOnceAfterConsent) {
    auto made = std::make_unique<TestCloud>(folder.path());
    // Moving the unique_ptr leaves the object where it is, so this reference stays valid while the
    // services own the double.
    TestCloud& cloud = *made;
    platform::Services::current().cloud = std::move(made);

    Testing::LogRecorder log;
    const auto logger = log.CreateLogger("App");
    TestConsent consent;
    Hosting::HostBuilder builder(
        std::make_shared<Hosting::HostEnvironment>(Hosting::HostEnvironment::Values{}));
    builder.Services().AddSingleton<Logging::ILogger>(*logger);
    builder.Services().AddSingleton<Consent::IConsentInfo>(consent);
    Firebase::AddFirebaseSdk(builder.Services());

    engine::CancelSource stop;
    const Task<void> early = Firebase::FirebaseInitializer::WaitInitializedAsync();
    const Task<void> impatient = Firebase::FirebaseInitializer::WaitInitializedAsync(stop.token());
    // Returns at once although the consent is open, and the SDK's work goes on behind it. Its
    // failure therefore shows up only in the log and in the tasks of those who wait.
    EXPECT_TRUE(builder.InvokeStartupInitializersAsync(TimeSpan::zero(), {}).isOk())
        << "start-up doesn't wait";
    session.step();
    EXPECT_EQ(cloud.checks, 0) << "the player hasn't answered yet";
    // A failed consent form counts as an answer too: the check of the dependencies runs after it.
    // Only the waiter with the token is cancelled; the other goes on waiting for the status.
    consent.answer.trySetError(Error("form failed"));
    stop.cancel();
    session.step();
    EXPECT_EQ(cloud.checks, 1);
    EXPECT_TRUE(impatient.isCancelled());
    EXPECT_FALSE(early.isDone());
    cloud.status.trySetResult(3);
    session.step();
    EXPECT_EQ(early.error().message(), "CheckAndFixDependenciesAsync failed with status 3");
    // Asking again after the failure gives an error as well, not a wait without end.
    EXPECT_THROW(Firebase::FirebaseInitializer::InitializeAsync({}).forget(), Error);
    EXPECT_THAT(log.lines, ElementsAre("!!App: Startup initializer InitializeFirebaseSdk failed: "
                                       "CheckAndFixDependenciesAsync failed with status 3"));
}

TEST_F(ApplicationTest, CrashReporterGetsWhatCameBeforeItWasReady) {
    struct Reporter final : platform::DesktopCloud {
        using DesktopCloud::DesktopCloud;
        void logCrashLine(const std::string& line) override { lines.push_back(line); }
        void logCrashError(const Error& error) override { lines.push_back("! " + error.message()); }
        std::vector<std::string> lines;
    };
    auto made = std::make_unique<Reporter>(folder.path());
    std::vector<std::string>& lines = made->lines;
    platform::Services::current().cloud = std::move(made);

    const auto crashlytics = Support::Crashlytics::CrashlyticsApi::Build();
    crashlytics->Log("first");
    Logging::LoggerFactory factory(Logging::LogLevel::Information,
                                   {Support::Crashlytics::MakeCrashlyticsTarget(crashlytics)},
                                   [](const Error&) {});
    const auto app = factory.CreateLogger("App"), none = factory.CreateLogger("");
    // Of these four calls, the first gives a line and an error, the second and third give nothing,
    // since an error level and an error object are both needed, and the last gives just the error
    // because its text is empty.
    Logging::Error(*app, "Initialize failed", Error("broken"));
    Logging::Error(*app, "without an error");
    Logging::Write(*app, Logging::LogLevel::Warning, "only a warning", Error("harmless"));
    Logging::Error(*none, "", Error("bare"));
    session.step();
    EXPECT_TRUE(lines.empty());
    Firebase::FirebaseInitializer::InitializeAsync({}).forget();
    session.step();
    // No step follows: once the SDK is ready, a line goes straight through, behind those that were
    // held back.
    crashlytics->Log("last");
    EXPECT_THAT(lines, ElementsAre("first", "[App] Initialize failed", "! broken", "! bare", "last"));
}

}  // namespace
}  // namespace Kestrova::App

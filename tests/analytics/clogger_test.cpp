/*
 * Checks how the analytics collects events into files, sends them, and copes with a lost
 * connection, a refused batch, a restart and a broken disk. Each test prepares the world, calls
 * Start, logs events and then lets game time pass with Wait, because sending and retrying hang on
 * the clock. The results are read in three places: the batches that the back end took, the files
 * still in the folder, and the lines in the log. A file should stay until its batch is delivered,
 * refused or too old.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "analytics/analytics_world.h"
#include "engine/base/task_frames.h"
#include "platform/services.h"

namespace Kestrova::Analytics::CLogger {
namespace {

using engine::TimeSpan;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

struct CLoggerTest : testing::Test, Testing::AnalyticsWorld {
    // When called again it builds the new service before the old one is destroyed, so a test that
    // restarts disposes of the old one first.
    void Start() {
        analytics = MakeBackEnd();
        Settle();
    }
    // The events are logged without a step in between, so they can share a batch; only then is the
    // work allowed to settle.
    void Log(const std::string& name, int times = 1) {
        for (int i = 0; i < times; ++i) LogEvent(analytics.get(), name);
        Settle();
    }
    // One long step and then twenty short ones, so that timers which run out in the long step can
    // finish their work on files and requests.
    void Wait(double seconds) {
        session.step(seconds);
        Settle();
    }
    std::vector<engine::files::Entry> Files() { return engine::files::list(batches); }

    // Declared in the derived class, so it is destroyed before the player, the log and the back
    // end that it was given.
    std::unique_ptr<CLoggerAnalytics> analytics;
};

TEST_F(CLoggerTest, SendsAnEventWithThePlayersState) {
    platform::DeviceFacts& device = platform::Services::current().device;
    device.deviceId = "d1";
    device.systemName = "Linux 6";
    device.model = "x86 \"64\"";
    device.graphicsName = "SDL";
    // The event is expected to name this language "in", not "id".
    device.languageCode = "id";
    device.memoryMb = 4000;
    device.graphicsMemoryMb = 1000;
    build.isRelease = false;
    Start();
    analytics->SetUserProperty("task", 3);
    // Names are matched without regard to case: the first spelling stays and the last value wins,
    // giving "task":"gate". LEVEL must not displace the player's own level 12, and setting "gone"
    // to nothing removes it.
    analytics->SetUserProperty("Task", "gate");
    analytics->SetUserProperty("LEVEL", 99);
    analytics->SetUserProperty("isPass", false);
    analytics->SetUserProperty("gone", 1.5);
    analytics->SetUserProperty("gone", std::nullopt);
    // "buy" is the conversion event of the test's options, so it is sent without waiting for a
    // full batch. The parameters cover what needs converting: true becomes the text "True",
    // infinity becomes "∞", and the umlaut stays as it is.
    GetEventBuilder(analytics.get(), "buy")
        .AddParameter("price", 4.99)
        .AddParameter("first", true)
        .AddParameter("name", "Bäume")
        .AddParameter("ratio", std::numeric_limits<double>::infinity())
        .Send();
    Settle();
    ASSERT_THAT(backEnd.lines, SizeIs(1));
    engine::Json entry = backEnd.lines.front();
    EXPECT_EQ(entry.find("xguid")->text().size(), 32u);
    // The id differs from run to run, so its length is checked and it is then blanked. The time is
    // treated alike: within five seconds, then set to the exact value, so that the whole text can
    // be compared.
    entry.member("xguid") = "";
    EXPECT_NEAR(static_cast<double>(entry.find("ts")->integer()), 1777896000, 5);
    entry.member("ts") = 1777896000;
    EXPECT_EQ(
        entry.write(),
        R"({"ts":1777896000,"cn":2,"e":"buy","xguid":"",)"
        R"("p":{"price":4.99,"first":"True","name":"Bäume","ratio":"∞"},)"
        R"("s":{"DeviceID":"d1","OS":"Linux 6","DeviceModel":"x86 \"64\"","ClientVersion":"2.3.4",)"
        R"("Platform":"Android","VersionCode":231,"SystemLanguage":"in","ScreenResolution":"1080x1920",)"
        R"("ram":4000,"graphic_ram":1000,"graphic_device":"SDL","ConnectionType":"2","env":"qa"},)"
        R"("u":{"user_id":"u 1","ouid":"../../o1","dgroup":"B","language":"en","session_id":"run-1",)"
        R"("install_ts":1767225600,"level":12,"is_paying":false,"is_AT_Enabled":true,)"
        R"("task":"gate","isPass":false},"i":{"Coins":250}})");
    // The space in the user id has to be escaped. The last two digits of the time are left out of
    // the comparison, which allows for the steps taken since the start.
    EXPECT_THAT(backEnd.address,
                StartsWith("https://services.test/clogger/log_jsonl/?uid=u%201&ts=17778960"));
    EXPECT_THAT(backEnd.address, HasSubstr("&v=2.3.4&p=Android&l=en"));
    EXPECT_EQ(backEnd.type, "application/jsonl gzip");
    EXPECT_THAT(Files(), IsEmpty()) << "delivered";
}

TEST_F(CLoggerTest, ClosesABatchWhenItIsFullOrAfterAQuietMinute) {
    Start();
    // Sixteen events fill a batch and go out; the seventeenth starts the next file.
    Log("a", 17);
    EXPECT_THAT(backEnd.batches, ElementsAre("a a a a a a a a a a a a a a a a "));
    ASSERT_THAT(Files(), SizeIs(1)) << "the last one waits";
    // A name of 32 characters, two underscores, the two of "o1" and the six of ".jsonl" make 42.
    EXPECT_THAT(Files()[0].name, AllOf(SizeIs(32 + 2 + 2 + 6), HasSubstr("__o1.jsonl")));
    Wait(61);
    EXPECT_THAT(backEnd.batches, SizeIs(2));
    EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(CLoggerTest, KeepsEventsUntilTheBackEndHasThem) {
    backEnd.isOffline = true;
    Start();
    Log("buy");
    EXPECT_EQ(backEnd.attempts, 1);
    EXPECT_THAT(log.lines,
                Contains("Clogger: Connection errors during sending logs. Waiting for next attempt. "
                         "Message: Could not resolve the host"));
    // Eleven seconds are enough for one more attempt, which fails like the first.
    Wait(11);
    EXPECT_EQ(backEnd.attempts, 2);
    // Not a conversion event, so it is still waiting when Dispose comes. The second file shows
    // that Dispose doesn't lose it.
    LogEvent(analytics.get(), "last");
    analytics->Dispose();
    EXPECT_THAT(Files(), SizeIs(2));

    backEnd.isOffline = false;
    Start();
    // Files left by an earlier run aren't sent in the moment of starting, but only after a wait.
    EXPECT_THAT(backEnd.batches, IsEmpty());
    Wait(11);
    Wait(11);
    // The two files may be sent in either order.
    EXPECT_THAT(backEnd.batches, testing::UnorderedElementsAre("buy ", "last "));
    EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(CLoggerTest, AGameThatStaysOpenForWeeksHoldsNoMoreThanBefore) {
    // Walks the session's list of suspended coroutines; a retry that left one behind would make
    // the list grow.
    const auto waits = [&] {
        int count = 0;
        for (const auto* frame = session.frames().first; frame; frame = frame->next) ++count;
        return count;
    };
    backEnd.isOffline = true;
    Start();
    Log("buy");
    Wait(11);
    // Measured after the first retry, when the loop has reached its steady state. Fifty more
    // failures, 550 s in all, must not add a single wait.
    const int before = waits();
    for (int i = 0; i < 50; ++i) Wait(11);
    EXPECT_EQ(waits(), before);
    ASSERT_THAT(Files(), SizeIs(1));
    // Eight days is past the age at which files are given up, so the file goes even though it was
    // never delivered.
    const engine::DateTime longAgo = session.clock().utcNow() - TimeSpan::fromDays(8);
    engine::files::setTimes(Files()[0].path, longAgo, longAgo);
    Wait(11);
    EXPECT_THAT(Files(), IsEmpty()) << "nobody wants it any more";
}

TEST_F(CLoggerTest, AFileThatIsRefusedDoesntHoldBackTheOthers) {
    backEnd.refused = "buy bad";
    Start();
    // No step lies between "buy" and "bad", so both land in one batch, the one that the back end
    // refuses.
    LogEvent(analytics.get(), "buy");
    Log("bad");
    Log("buy");
    // The second "buy" and fifteen of these fill a batch of sixteen. The last one stays behind,
    // since the 33 seconds below are less than the quiet minute.
    Log("fine", 16);
    for (int i = 0; i < 3; ++i) Wait(11);
    EXPECT_THAT(backEnd.batches, ElementsAre(StartsWith("buy fine fine")));
    EXPECT_THAT(log.lines,
                Contains(AllOf(StartsWith("!Clogger: Logs request"), HasSubstr("BadRequest, no"))));
}

TEST_F(CLoggerTest, ClearsUpAtTheStartAndTellsWhatItFound) {
    configuration.values.SetValue("cl_stats_event", "true");
    engine::files::makeFolder(folder / "Analytics/deep");
    const engine::DateTime now = session.clock().utcNow();
    const auto leave = [&](const char* name, const char* text, TimeSpan age) {
        const std::string path = engine::files::join(batches, name);
        engine::files::replace(path, text);
        // The age is set on the file itself, because both the order of sending and the clearing go
        // by its time.
        engine::files::setTimes(path, now - age, now - age);
    };
    leave("new.jsonl", R"({"e":"second"})", TimeSpan::fromDays(1));
    leave("older.jsonl", R"({"e":"first"})", TimeSpan::fromDays(6));
    // One second over seven days, so this one is removed unsent, while the file of six days is
    // kept.
    leave("old.jsonl", R"({"e":"old"})", TimeSpan::fromDays(7) + TimeSpan::fromSeconds(1));
    leave("other.txt", "not ours", TimeSpan::fromDays(9));
    Start();
    EXPECT_FALSE(engine::files::folderExists(folder / "Analytics"));
    Wait(11);
    Wait(11);
    // The oldest file goes first, whatever the order in which they were written here.
    EXPECT_THAT(backEnd.batches, ElementsAre("first ", "second "));
    // The statistics are an ordinary event and wait for the quiet minute to end.
    Wait(61);
    ASSERT_THAT(backEnd.lines, SizeIs(1));
    // The texts of the two queued files have 13 and 14 bytes, 27 together. Only old.jsonl counts
    // as removed; other.txt appears in none of the numbers.
    EXPECT_EQ(backEnd.lines[0].find("p")->write(),
              R"({"removed":1,"queued":2,"size_total":27,"min_size":13,"max_size":14})");
}

TEST_F(CLoggerTest, GoesOnAfterTheDiskHasFailed) {
    Start();
    engine::files::removeFolder(batches);
    // A file with the folder's name makes it impossible to create the folder again, so writing the
    // next event must fail.
    engine::files::replace(batches, "in the way");
    Log("lost");
    EXPECT_THAT(log.lines, Contains(StartsWith("!!Clogger: Unhandled exception")));
    engine::files::remove(batches);
    // The service isn't started anew: it has to recover by itself and make the folder again. The
    // event "lost" doesn't come back, as the single batch shows.
    Log("buy");
    EXPECT_THAT(backEnd.batches, ElementsAre("buy "));
}

}  // namespace
}  // namespace Kestrova::Analytics::CLogger

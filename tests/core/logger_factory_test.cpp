/*
 * Follows a log line from a category logger through the factory to its targets, and then into the
 * comma-separated text and the files on disk. The first test feeds one factory from its own
 * loggers, from the engine's global log and from activities, and reads the outcome from two
 * recorders. The file tests put a real target behind a factory and read the data back either
 * directly or through the target. Disposing the factory is the point after which the written file
 * is complete, so the test that reads the file directly does that first.
 */
#include "core/logging/logger_factory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/activity.h"
#include "core/logging/csv_formatter.h"
#include "core/logging/file_target.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "support/temporary_folder.h"

namespace Kestrova::Logging {
namespace {

using engine::Error;
using testing::ElementsAre;

struct Recorder final : ILoggerTarget {
    explicit Recorder(LogLevel level = LogLevel::Trace) : level(level) {}
    bool IsEnabled(LogLevel asked) const override { return asked >= level; }
    void Log(const LoggerMessagePtr& message) override {
        // The throw comes before the line is stored, so a failing message is missing from the
        // lines and shows up only in the factory's error callback.
        if (message->Text == "bad") throw Error("target broken");
        lines.push_back(message->Category + "|" + message->Text);
        last = message;
    }
    // Leaves a marker among the lines, which lets a test see that nothing was logged after
    // disposal.
    void Dispose() override { lines.push_back("end"); }
    LogLevel level;
    std::vector<std::string> lines;
    LoggerMessagePtr last;
};

TEST(LoggerFactory, HandsLinesToAllTargets) {
    engine::Session session;
    std::vector<std::string> errors;
    LoggerFactoryBuilder builder([&](const Error& error) { errors.push_back(error.message()); });
    // The refused call doesn't use the builder up: the same object builds successfully once it has
    // targets.
    EXPECT_THROW(builder.Build(), Error) << "no target";
    const auto first = std::make_shared<Recorder>(), second = std::make_shared<Recorder>();
    builder.AddTarget(first);
    builder.AddTarget(second);
    builder.AddActivitySource("Game");
    const auto factory = builder.Build(true);
    EXPECT_THROW(builder.Build(), Error) << "only once";

    const auto app = factory->CreateLogger("App"), none = factory->CreateLogger("");
    // The recorders accept Trace and above, so this line is stopped by the factory's own level and
    // not by a target.
    Debug(*app, "dropped");
    // A bracketed prefix becomes the category only when the logger has none: "[Ads] Loaded banner"
    // turns into "Ads|Loaded banner". With a category the text stays whole, and empty brackets are
    // left in the text.
    Info(*app, "[Ads] stays whole");
    Info(*none, "[Ads] Loaded banner");
    Info(*none, "[] x");
    // Both recorders throw on this text, which gives one error for each target, and the lines
    // after it still arrive.
    Info(*app, "bad");
    // Lines from the engine's log get the same bracket treatment. The next one is dropped although
    // it is logged as info, and the exception arrives with its context as the text and the error
    // attached.
    engine::logWarning("[Placements] queue empty");
    engine::logInfo("Debug [Ads] below the level");
    engine::logException(Error("broken"), "Timer");
    EXPECT_THAT(first->lines, ElementsAre("App|[Ads] stays whole", "Ads|Loaded banner", "|[] x",
                                          "Placements|queue empty", "|Timer"));
    EXPECT_EQ(first->last->Error->message(), "broken");
    EXPECT_EQ(first->lines, second->lines);
    EXPECT_THAT(errors, ElementsAre("target broken", "target broken"));
    // Only the first recorder is cleared, so the comparison with the second has to come before
    // this.
    first->lines.clear();

    const Diagnostics::ActivitySource game("Game"), other("Other");
    EXPECT_EQ(other.StartActivity("unheard"), nullptr);
    {
        // The start writes "Game|Load" and the end of the block writes "Game|Load completed". The
        // line between them carries the activity's span id, and it must be checked before the
        // block ends because the closing line replaces the last message.
        const auto activity = game.StartActivity("Load");
        Info(*app, "inside");
        EXPECT_EQ(first->last->SpanId, activity->SpanId());
    }
    EXPECT_THAT(first->lines, ElementsAre("Game|Load", "App|inside", "Game|Load completed"));
    factory->Dispose();
    Info(*app, "late");
    EXPECT_FALSE(app->IsEnabled(LogLevel::Critical));
    EXPECT_EQ(first->lines.back(), "end");
}

TEST(LogFiles, LinesAreCommaSeparated) {
    LoggerMessage plain;
    plain.Timestamp = engine::DateTime::fromUnixMilliseconds(1234);
    plain.Level = LogLevel::Information;
    plain.Category = "App";
    plain.Text = "Initialize completed";
    LoggerMessage full = plain;
    full.Level = LogLevel::Critical;
    full.ThreadId = 12;
    // The event column joins id and name as "7:Boot". With id 0 only the name is written, and a
    // name containing a comma is left out, so {7, "a,b"} gives "7".
    full.Event = {7, "Boot"};
    full.Text = "a \"b\", c";
    full.Template = "{Name}";
    full.TraceId = "trace";
    full.SpanId = "span";
    full.Error = Error("broken\nfor good");
    // A property with an empty name or a null value is left out together with its partner; of
    // these four only Name and Text reach the line.
    full.Properties = {{"Name", 5}, {"", "x"}, {"Missing", std::optional<int>()}, {"Text", "x,y"}};
    LoggerMessage odd = plain;
    odd.Event = {7, "a,b"};
    // A template equal to the text adds nothing, so its column stays empty.
    odd.Template = plain.Text;
    LoggerMessage named = plain;
    named.Event = {0, "Boot"};
    struct Case {
        const LoggerMessage& message;
        std::string line;
    };
    // The columns are time in Unix milliseconds, level letter, thread, event, category, text,
    // template and trace-span, followed by an optional error after @x and the properties as name
    // and value. Fields with commas, quotes or line breaks are quoted and inner quotes doubled.
    for (const Case& each : {Case{plain, "1234,I,,,App,Initialize completed,,"},
                             Case{odd, "1234,I,,7,App,Initialize completed,,"},
                             Case{named, "1234,I,,Boot,App,Initialize completed,,"},
                             Case{full, "1234,C,12,7:Boot,App,\"a \"\"b\"\", c\",{Name},trace-span,@x,\"" +
                                            full.Error->text() + "\",Name,5,Text,\"x,y\""}}) {
        EXPECT_EQ(Formatters::Csv::Format(each.message), each.line);
    }
}

TEST(LogFiles, KeepThisRunAndTheOneBefore) {
    engine::Session session;
    TemporaryFolder folder;
    // Plays one whole run of a program over the same folder: new target, new factory, some lines,
    // disposal. The target is returned because its data can still be read afterwards.
    const auto run = [&](int lines) {
        std::vector<std::string> errors;
        const auto target = std::make_shared<Targets::RollingFiles::FileLoggerTarget>(
            folder / "Logs", LogLevel::Trace, [&](const Error& error) { errors.push_back(error.message()); });
        LoggerFactory factory(LogLevel::Information, {target}, [](const Error&) {});
        const auto logger = factory.CreateLogger("App");
        for (int i = 0; i < lines; ++i) Info(*logger, "line " + std::to_string(i));
        factory.Dispose();
        EXPECT_TRUE(errors.empty());
        return target;
    };
    // A run without lines creates no file, and with no earlier run the data at index 1 is a
    // placeholder text.
    EXPECT_EQ(run(0)->GetData(1, 100), "n/a");
    EXPECT_FALSE(engine::files::exists(folder / "Logs/current.log"));
    run(5000);
    const std::string written = engine::files::readAll(folder / "Logs/current.log");
    EXPECT_EQ(std::count(written.begin(), written.end(), '\n'), 5000);
    EXPECT_TRUE(written.starts_with("\xEF\xBB\xBF"));
    EXPECT_TRUE(written.ends_with("App,line 4999,,\n")) << "all is there when the factory has ended";

    const auto next = run(1);
    EXPECT_EQ(next->GetData(1, INT64_MAX), written);
    EXPECT_EQ(next->GetData(0, 9), "line 0,,\n");
    EXPECT_THROW(next->GetData(2, 1), Error);
}

TEST(LogFiles, ALongRunKeepsItsLatestDays) {
    engine::Session session;
    TemporaryFolder folder;
    const auto target = std::make_shared<Targets::RollingFiles::FileLoggerTarget>(
        folder / "Logs", LogLevel::Trace, [](const Error& error) { ADD_FAILURE() << error.message(); });
    LoggerFactory factory(LogLevel::Information, {target}, [](const Error&) {});
    const auto logger = factory.CreateLogger("App");
    // Writes 40 lines of a little over 1 MiB, about 40 MiB in total, while the folder must stay
    // below 20 MiB, so older data has to be dropped during the run.
    for (int day = 0; day < 40; ++day) {
        Info(*logger, std::to_string(day) + std::string(1 << 20, '.'));
        target->GetData(0, 1);  // waits until it is written
    }
    std::int64_t all = 0;
    for (const auto& file : engine::files::list(folder / "Logs")) all += file.size;
    EXPECT_LT(all, 20 << 20);
    // Both parts are searched because the newest line may be in either of them.
    EXPECT_TRUE((target->GetData(1, INT64_MAX) + target->GetData(0, INT64_MAX)).find("App,39...") !=
                std::string::npos);
}

}  // namespace
}  // namespace Kestrova::Logging

/*
 * Checks how a template and its arguments become a log entry, how a method timer reports its time,
 * and how the current activity follows nested and suspended calls. The first two tests read
 * entries from a recorder that takes Information and above. The last one installs a listener,
 * without which no activity is created at all, and notes what it is told at each stop. Time moves
 * only when the session is stepped, so durations can be compared exactly.
 */
#include "core/api/logging.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/activity.h"
#include "core/api/method_timer.h"
#include "engine/base/async.h"

namespace Kestrova {
namespace {

using testing::ElementsAre;

struct Recorder final : Logging::ILogger {
    bool IsEnabled(Logging::LogLevel level) const override { return level >= Logging::LogLevel::Information; }
    void Write(Logging::LogEntry entry) override { entries.push_back(std::move(entry)); }
    std::vector<Logging::LogEntry> entries;
};

TEST(Logging, FillsNamedHolesInTheirOrder) {
    using Logging::LogLevel;
    Recorder logger;
    Logging::Log(logger, LogLevel::Debug, {}, "dropped {A}", 1);
    // Arguments fill the holes by position, whatever their names. The number format N gives
    // 1,234,567.89, a day and a half becomes 1.12:00:00, and the empty optional leaves nothing
    // between its comma and "and". {E} has no argument left and stays as written.
    Logging::Log(logger, LogLevel::Error, {7, "Seven"}, engine::Error("cause"),
                 "{A:N}, {B}, {C}, {D} and {E}", 1234567.891, engine::TimeSpan::fromDays(1.5), true,
                 std::optional<int>());
    Logging::Info(logger, "plain {A}");
    ASSERT_EQ(logger.entries.size(), 2u);
    const Logging::LogEntry& entry = logger.entries[0];
    EXPECT_EQ(entry.Text, "1,234,567.89, 1.12:00:00, True,  and {E}");
    EXPECT_EQ(entry.Event.Id, 7);
    ASSERT_EQ(entry.Properties.size(), 4u);
    EXPECT_EQ(entry.Properties[0].first, "A");
    // The empty optional is still recorded as a property, with a null value.
    EXPECT_TRUE(entry.Properties[3].second.IsNull());
    EXPECT_EQ(logger.entries[1].Text, "plain {A}");

    // Rounding happens before sign and grouping are decided: -0.001 becomes 0.00 without a minus,
    // and 999.999 carries over into a new group as 1,000.00.
    for (const auto& [value, text] : std::vector<std::pair<double, std::string>>{
             {0, "0.00"}, {-0.001, "0.00"}, {999.999, "1,000.00"}, {-1000, "-1,000.00"}, {12, "12.00"}}) {
        EXPECT_EQ(Logging::LogValue(value).ToString("N"), text);
    }
}

TEST(Logging, TellsHowLongAMethodTook) {
    engine::Session session;
    Recorder logger;
    {
        // The first timer writes a line at its start and one when the block ends. The second has
        // no logger but still measures, and the third uses the default level, which the recorder
        // doesn't take, so two entries remain.
        const Diagnostics::ScopedMethodTimer timer(&logger, Logging::LogLevel::Information, "Load"),
            silent(nullptr, "Load"), detailed(&logger, "Load");
        session.step(0.25);
        EXPECT_EQ(silent.ElapsedTimeMs(), 250);
    }
    ASSERT_EQ(logger.entries.size(), 2u);
    EXPECT_EQ(logger.entries[0].Text, "Load");
    EXPECT_EQ(logger.entries[1].Text, "Load completed in 250ms");
}

// Runs inside the caller up to the first co_await, so "inner" starts while "ended" is still the
// caller's current activity. Both arguments are references and must outlive the task.
engine::Task<void> traced(const Diagnostics::ActivitySource& source, std::vector<std::string>& current) {
    const auto activity = source.StartActivity("inner");
    co_await engine::nextFrame();
    current.push_back(Diagnostics::Activity::Current()->OperationName());
    activity->Dispose();
    // The parent "ended" was stopped while this call was suspended, so the current activity falls
    // back past it to "outer".
    current.push_back(Diagnostics::Activity::Current()->OperationName());
}

TEST(Activity, FollowsItsFlowOfCalls) {
    engine::Session session;
    const Diagnostics::ActivitySource source("Game"), other("Other");
    EXPECT_EQ(source.StartActivity("unheard"), nullptr);

    std::vector<std::string> stopped, current;
    std::string parent;
    // The first function chooses sources by name: "Game" is heard, while "Other" still gets no
    // activity.
    Diagnostics::SetActivityListener({[](const std::string& name) { return name == "Game"; }, nullptr,
                                      [&](const Diagnostics::Activity& activity) {
                                          stopped.push_back(activity.OperationName());
                                          if (activity.OperationName() == "inner") {
                                              parent = activity.ParentSpanId();
                                              EXPECT_EQ(activity.Duration(),
                                                        engine::TimeSpan::fromSeconds(0.5));
                                          }
                                      }});
    EXPECT_EQ(other.StartActivity("unheard"), nullptr);
    {
        const auto outer = source.StartActivity("outer");
        const auto ended = source.StartActivity("ended");
        const auto task = traced(source, current);
        ended->Dispose();
        EXPECT_EQ(Diagnostics::Activity::Current(), outer) << "the callee's activity isn't the caller's";
        // Resumes the coroutine half a second after "inner" began, which is the duration the
        // listener expects. "ended" has already stopped by then and "outer" stops with the block,
        // which gives the order checked below.
        session.step(0.5);
        EXPECT_TRUE(task.isOk());
        EXPECT_EQ(parent, ended->SpanId());
    }
    EXPECT_THAT(current, ElementsAre("inner", "outer"));
    EXPECT_THAT(stopped, ElementsAre("ended", "inner", "outer"));
    EXPECT_EQ(Diagnostics::Activity::Current(), nullptr);
}

}  // namespace
}  // namespace Kestrova

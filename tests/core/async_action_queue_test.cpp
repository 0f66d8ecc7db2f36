/*
 * Tests a queue that runs asynchronous actions with a limit on how many run together, and the
 * wrapper that makes actions out of plain functions. The test actions write to a shared log when
 * they start and stop, and stay running until the test completes them or their token is cancelled.
 * The queue moves on only when the session steps, so a test changes something, calls started() and
 * compares what was logged in that step.
 */
#include "core/actions/async_action_queue.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/async.h"

namespace Kestrova::Actions {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using testing::ElementsAre;

// The queue wants a logger factory. Nothing it logs matters here, so each level is reported as
// off.
struct SilentLogs final : Logging::ILoggerFactory {
    struct Logger final : Logging::ILogger {
        bool IsEnabled(Logging::LogLevel) const override { return false; }
        void Write(Logging::LogEntry) override {}
    };
    std::unique_ptr<Logging::ILogger> CreateLogger(std::string) override {
        return std::make_unique<Logger>();
    }
};

struct AsyncActionQueueTest : testing::Test {
    ~AsyncActionQueueTest() override { session.end(); }

    // Notes its name when it starts and its end when it is cancelled, and runs until it is told to end.
    struct Action final : IAsyncAction {
        Action(std::vector<std::string>& log, std::string name) : log(log), name(std::move(name)) {}
        Task<void> InvokeAsync(CancelToken token) override {
            log.push_back(name);
            try {
                // Waits for whichever comes first, the test ending the action or the token being
                // cancelled.
                co_await engine::withCancellation(end.task(), token);
            } catch (...) {
                // Errors come through here as well as cancellation, so a broken action is also
                // noted as stopped. Rethrowing hands the outcome on to the task that the queue
                // gave out.
                log.push_back(name + " stopped");
                throw;
            }
        }
        std::vector<std::string>& log;
        std::string name;
        engine::CompletionSource<void> end;
    };
    std::shared_ptr<Action> action(std::string name) {
        return std::make_shared<Action>(log, std::move(name));
    }
    // Steps once and empties the log while returning it, so each expectation sees just what is new
    // since the last call.
    std::vector<std::string> started() {
        session.step();
        return std::exchange(log, {});
    }

    engine::Session session;
    SilentLogs logs;
    std::vector<std::string> log;
    AsyncActionQueue queue{logs, "Queue"};
};

TEST_F(AsyncActionQueueTest, RunsAFewAtATimeInTheirOrder) {
    const auto a = action("a"), b = action("b"), c = action("c"), d = action("d");
    engine::CancelSource source;
    const Task<void> first = queue.InvokeAsync(a, {}), second = queue.InvokeAsync(b, {}),
                     third = queue.InvokeAsync(c, source.token()),
                     fourth = queue.InvokeAsync(d, source.token());
    EXPECT_THAT(started(), ElementsAre()) << "they wait for Start";
    queue.SetConcurrencyLevel(2);
    queue.Start();
    EXPECT_TRUE(log.empty()) << "nothing runs inside the call";
    EXPECT_THAT(started(), ElementsAre("a", "b"));
    // With two places, a and b fill them and c waits. The failure of b frees its place for c, and
    // the error reaches b's own task without stopping the queue.
    b->end.trySetError(Error("broken"));
    EXPECT_THAT(started(), ElementsAre("b stopped", "c"));
    EXPECT_EQ(second.error().message(), "broken");
    // The same token covers c, which is running, and d, which is still waiting. d can be dropped
    // on the spot, while c needs a step to notice and unwind.
    source.cancel();
    EXPECT_TRUE(fourth.isCancelled()) << "a waiting action ends at once";
    EXPECT_FALSE(third.isDone());
    EXPECT_THAT(started(), ElementsAre("c stopped"));
    EXPECT_TRUE(third.isCancelled());
    a->end.trySetResult();
    started();
    EXPECT_TRUE(first.isOk());
}

TEST_F(AsyncActionQueueTest, RefusesWhatIsTooMuch) {
    engine::CancelSource source;
    std::vector<Task<void>> tasks;
    // The queue isn't started, so all 200 stay waiting. The first five get a token that is
    // cancelled below, yet they keep their places: the length in the message is still 200.
    for (int i = 0; i < 200; ++i) {
        tasks.push_back(queue.InvokeAsync(action("x"), i < 5 ? source.token() : CancelToken()));
    }
    source.cancel();
    // A token that is already cancelled is looked at before the capacity, so this call gives a
    // cancelled task instead of the error.
    EXPECT_TRUE(queue.InvokeAsync(action("late"), source.token()).isCancelled()) << "not counted";
    try {
        queue.InvokeAsync(action("more"), {}).forget();
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(error.message(),
                  "The action queue is at maximum capacity. Queue length is 200, 5 items cancelled.");
    }
}

// No concurrency level is set, and one action runs at a time: the second is still waiting when
// Reset comes, so it never logs that it stopped.
TEST_F(AsyncActionQueueTest, ResetStopsEverythingAndGoesOn) {
    queue.Start();
    const Task<void> running = queue.InvokeAsync(action("running"), {}),
                     waiting = queue.InvokeAsync(action("waiting"), {});
    started();
    queue.Reset();
    EXPECT_TRUE(waiting.isCancelled());
    const Task<void> after = queue.InvokeAsync(action("after"), {});
    // The queue goes on without another Start. Whether the old action unwinds before the new one
    // starts isn't fixed, hence the comparison without order.
    EXPECT_THAT(started(), testing::UnorderedElementsAre("running stopped", "after"));
    EXPECT_TRUE(running.isCancelled());
    queue.Dispose();
    started();
    EXPECT_TRUE(after.isCancelled());
    EXPECT_THROW(queue.InvokeAsync(action("late"), {}).forget(), Error);
}

TEST_F(AsyncActionQueueTest, PlainFunctionsAreActionsToo) {
    int calls = 0;
    const auto count = [&] { ++calls; };
    DelegateAction action(count);
    EXPECT_TRUE(action.InvokeAsync({}).isOk());
    EXPECT_EQ(calls, 1) << "inside the call";
    // The last argument moves the call to a worker, so the session has to run until the result is
    // back.
    const Task<void> onWorker = DelegateAction(count, "Save", true).InvokeAsync({});
    EXPECT_TRUE(session.runUntil([&] { return onWorker.isDone(); }));
    engine::CancelSource source;
    source.cancel();
    EXPECT_TRUE(action.InvokeAsync(source.token()).isCancelled());
    // One call was made directly and one on the worker. The cancelled token kept the function from
    // being called a third time.
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(action.ToString() + " " + DelegateAction(count, "Save").ToString(),
              "DelegateAction DelegateAction(Save)");
}

}  // namespace
}  // namespace Kestrova::Actions

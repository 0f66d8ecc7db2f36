/*
 * Pins down when coroutine tasks run, fail, time out and are cancelled, and how events and
 * completions call their listeners. A coroutine runs inside the call up to its first unfinished
 * wait; after that the session resumes it. Tests therefore settle a source or cancel a token
 * first, then pump or step the session, and look at the task last. Work that is still waiting
 * belongs to the session, which can abandon it or free it at its end.
 */
#include "engine/base/async.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/base/completion.h"
#include "engine/base/event.h"
#include "engine/base/scope.h"

namespace engine {
namespace {

class AsyncTest : public testing::Test {
protected:
    AsyncTest() {
        setLogHandler(
            [this](LogKind, std::string_view message, const Error*) { logged.emplace_back(message); });
    }
    // Runs before the members are destroyed, so nothing logged while the session ends reaches the
    // vector.
    ~AsyncTest() override { setLogHandler(nullptr); }

    std::vector<std::string> logged;
    Session session;
    std::vector<std::string> seen;
};

Task<int> addLater(Task<int> number, int more) {
    co_return co_await number + more;
}

// The task and the text are taken by value, because they must live in the coroutine's frame across
// the wait. The vector is merely pointed to and has to outlive the coroutine.
Task<void> note(std::vector<std::string>* seen, Task<void> before, std::string text) {
    co_await before;
    seen->push_back(text);
}

TEST_F(AsyncTest, RunsToItsFirstWaitInsideTheCallAndPostsTheWaitersOfASource) {
    CompletionSource<int> source;
    const Task<int> sum = addLater(addLater(source.task(), 1), 10);
    EXPECT_FALSE(sum.isDone());
    // Settling the source posts its waiter instead of running it, so sum is still open until the
    // pump. The later 6 is refused, and the result is 5 + 1 + 10 = 16.
    EXPECT_TRUE(source.trySetResult(5));
    EXPECT_FALSE(source.trySetResult(6));
    EXPECT_FALSE(sum.isDone());
    session.pump();
    EXPECT_EQ(sum.result(), 16);
}

TEST_F(AsyncTest, ResumesParentsInlineWithoutGrowingTheStack) {
    CompletionSource<int> source;
    Task<int> chain = source.task();
    // Every turn wraps the task before it, so one result has to travel through 300,000 parents in
    // a single pump. Resuming each parent by a nested call would exhaust the stack.
    for (int i = 0; i < 300'000; ++i) chain = addLater(chain, 1);
    source.trySetResult(0);
    session.pump();
    EXPECT_EQ(chain.result(), 300'000);
}

TEST_F(AsyncTest, ALoopOfOperationsThatEndAtOnceKeepsTheStackFlat) {
    auto loop = [](Task<void> gate) -> Task<int> {
        // The gate moves the whole loop into the pump, so it runs as a resumed coroutine and not
        // inside the first call.
        co_await gate;
        int sum = 0;
        // Both tasks are finished when the wait begins, so the loop must go on without going
        // through the session and without nesting deeper.
        for (int i = 0; i < 300'000; ++i) sum += co_await addLater(taskOf(1), 0);
        co_return sum;
    };
    CompletionSource<void> gate;
    const Task<int> sum = loop(gate.task());
    gate.trySetResult();
    session.pump();
    EXPECT_EQ(sum.result(), 300'000);
}

TEST_F(AsyncTest, KeepsErrorsUntilSomebodyLooksAndLogsTheOthers) {
    auto fail = [](std::string why) -> Task<void> {
        co_await nextFrame();
        throw Error::invalidOperation(why);
    };
    Task<void> kept = fail("kept");
    // Nobody can look at this error any more, so it goes to the log. The one held in kept isn't
    // logged, which leaves exactly one line.
    fail("lost").forget();
    session.step();
    session.step();
    ASSERT_TRUE(kept.isFailed());
    EXPECT_EQ(kept.error().message(), "kept");
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find("lost"), std::string::npos);
}

TEST_F(AsyncTest, CancellingRunsCallbacksInsideAndPostsCoroutines) {
    CancelSource source;
    const Task<void> wait = delay(TimeSpan::fromSeconds(5), source.token());
    const CancelRegistration registration = source.token().onCancel([&] { seen.push_back("callback"); });
    // Registered callbacks run inside cancel, while the coroutine behind the delay hears of it at
    // the next pump.
    source.cancel();
    EXPECT_EQ(seen, std::vector<std::string>{"callback"});
    EXPECT_FALSE(wait.isDone());
    session.pump();
    ASSERT_TRUE(wait.isCancelled());
    EXPECT_TRUE(source.token().caused(wait.error()));
    // A linked source begins cancelled if one of its tokens already is; an empty token among them
    // does no harm.
    const CancelSource linked = CancelSource::linked({CancelToken(), source.token()});
    EXPECT_TRUE(linked.isCancelled());
}

TEST_F(AsyncTest, DelaysFollowTheirClock) {
    const Task<void> real = delay(TimeSpan::fromSeconds(1));
    const Task<void> focused = delay(TimeSpan::fromSeconds(1), {}, ClockKind::Focused);
    // Without focus the real clock goes on to 1.1 seconds while the focused one stands still. The
    // second delay therefore needs its full second after focus returns.
    session.clock().setFocused(false);
    session.step(0.9);
    EXPECT_FALSE(real.isDone());
    session.step(0.2);
    EXPECT_TRUE(real.isOk());
    session.clock().setFocused(true);
    session.step(0.9);
    EXPECT_FALSE(focused.isDone());
    session.step(0.2);
    EXPECT_TRUE(focused.isOk());
}

TEST_F(AsyncTest, CombinatorsWaitAsTheyPromise) {
    CompletionSource<int> first, second;
    const Task<std::vector<int>> all = whenAll(std::vector{first.task(), second.task()});
    const Task<int> any = whenAny(std::vector{first.task(), second.task()});
    // A failed task counts as finished for whenAny, which gives its index, 1. whenAll goes on
    // waiting and then reports the error that comes first in the list, not first in time.
    second.trySetError(Error("second"));
    session.pump();
    EXPECT_EQ(any.result(), 1);
    EXPECT_FALSE(all.isDone());
    first.trySetError(Error("first"));
    session.pump();
    EXPECT_EQ(all.error().message(), "first");

    CompletionSource<int> slow;
    const Task<int> limited = withTimeout(slow.task(), TimeSpan::fromSeconds(1));
    session.step(2);
    EXPECT_EQ(limited.error().message(), "The task has timed out.");
    // Without a limit the same task comes back, with no wrapper around it.
    EXPECT_EQ(withTimeout(slow.task(), noTimeout), slow.task());
    // A limit of zero fails an open task at once, but a finished one still gives its result.
    EXPECT_TRUE(withTimeout(slow.task(), TimeSpan::zero()).isFailed());
    EXPECT_EQ(withTimeout(taskOf(1), TimeSpan::zero()).result(), 1);
    // Negative lengths other than noTimeout are refused with an exception.
    EXPECT_THROW(withTimeout(slow.task(), TimeSpan::fromMilliseconds(-2)).forget(), Error);

    CancelSource source;
    EXPECT_EQ(withCancellation(slow.task(), {}), slow.task());
    const Task<int> waiting = withCancellation(slow.task(), source.token());
    source.cancel();
    EXPECT_FALSE(waiting.isDone()) << "waiters go on later";
    // With a token that is already cancelled the answer is immediate, though a finished task still
    // wins.
    EXPECT_TRUE(withCancellation(slow.task(), source.token()).isCancelled());
    EXPECT_EQ(withCancellation(taskOf(1), source.token()).result(), 1);
    session.step();
    EXPECT_TRUE(source.token().caused(waiting.error()));
    // Only the waiting was given up; the task underneath stays open.
    EXPECT_FALSE(slow.task().isDone());
}

TEST_F(AsyncTest, PoolResultsComeBackOnTheMainThread) {
    bool onMain = true;
    auto work = [](bool* resumedOnMain) -> Task<int> {
        // 42 proves that the function ran away from the main thread.
        const int result = co_await runOnPool([] { return isMainThread() ? 0 : 42; });
        *resumedOnMain = isMainThread();
        co_return result;
    };
    const Task<int> task = work(&onMain);
    ASSERT_TRUE(session.runUntil([&] { return task.isDone(); }));
    EXPECT_EQ(task.result(), 42);
    EXPECT_TRUE(onMain);
}

TEST_F(AsyncTest, TheEndOfTheSessionFreesWhatStillWaits) {
    auto guard = std::make_shared<int>(7);
    CompletionSource<void> never;
    note(&seen, never.task(), "never").forget();
    auto hold = [](std::shared_ptr<int> value, Task<void> gate) -> Task<int> {
        co_await gate;
        co_return *value;
    };
    const Task<int> waiting = hold(guard, never.task());
    // One reference is the test's, the other lies in the suspended coroutine's frame. Ending the
    // session destroys that frame, though the task's handle is still held and stays open.
    EXPECT_EQ(guard.use_count(), 2);
    session.end();
    EXPECT_EQ(guard.use_count(), 1);
    EXPECT_FALSE(waiting.isDone());
}

// Uses its own session, as it must end within the test. The first piece of work is finished, but
// the coroutine isn't resumed to begin the second, so the count stays at 1.
TEST(SessionEnd, NothingIsBegunOnWorkersAnyMore) {
    auto work = [](int* begun) -> Task<void> {
        co_await runOnPool([begun] { ++*begun; });
        co_await runOnPool([begun] { ++*begun; });
    };
    // Declared outside the session's block, because a worker may still write to it while the
    // session ends.
    int begun = 0;
    {
        Session session(1);
        work(&begun).forget();
    }
    EXPECT_EQ(begun, 1) << "what was begun is finished";
}

TEST_F(AsyncTest, AbandonedOperationsNeverGoOn) {
    const CompletionSource<void> gate;
    note(&seen, gate.task(), "too late").forget();
    // Drops just what is waiting at this moment; a coroutine that starts waiting on the same gate
    // afterwards does go on.
    session.abandonOperations();
    note(&seen, gate.task(), "new").forget();
    gate.trySetResult();
    session.step();
    EXPECT_EQ(seen, std::vector<std::string>{"new"});
}

struct Name final : AmbientContext {
    explicit Name(std::string text) : text(std::move(text)) {}
    std::string text;
};

// Gives an empty name both without a context and with one of another type.
std::string currentName() {
    const auto* name = dynamic_cast<const Name*>(ambientContext().get());
    return name ? name->text : "";
}

TEST_F(AsyncTest, AFlowOfCallsKeepsItsContextAcrossWaits) {
    auto work = [](std::vector<std::string>* seen, std::string name) -> Task<void> {
        // Runs inside the call, before the first wait. The caller's context must be back when the
        // call returns, and each flow must find its own after the frame.
        ambientContext() = std::make_shared<Name>(name);
        co_await nextFrame();
        seen->push_back(currentName());
    };
    const Task<void> a = work(&seen, "a"), b = work(&seen, "b");
    EXPECT_EQ(currentName(), "");
    session.step();
    session.step();
    EXPECT_EQ(seen, (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(currentName(), "");
}

TEST_F(AsyncTest, EventsSkipListenersThatLeaveAndOutliveTheirErrors) {
    // Held by pointer because the last listener destroys the event while it is being raised.
    auto event = std::make_unique<Event<int>>();
    Scope scope;
    Subscription second;
    event->subscribe(scope, [&](int value) {
        seen.push_back("first" + std::to_string(value));
        second.reset();
        // Raises again from within: first2 and last2 come before the outer raise reaches last1.
        // The second listener has left by then and is skipped in both, and the exceptions stop
        // nobody else.
        if (value == 1) event->raise(2);
        throw Error("ignored");
    });
    second = event->subscribe([&](int) { seen.push_back("second"); });
    const Subscription last = event->subscribe([&](int value) {
        seen.push_back("last" + std::to_string(value));
        if (value == 3) event.reset();
    });
    event->raise(1);
    EXPECT_EQ(seen, (std::vector<std::string>{"first1", "first2", "last2", "last1"}));
    // Ends the first subscription, so raising 3 adds one entry, last3, to the four before it.
    scope.end();
    event->raise(3);
    EXPECT_EQ(seen.back(), "last3");
    EXPECT_EQ(seen.size(), 5u);
}

TEST_F(AsyncTest, ACompletionIsCalledExactlyOnce) {
    int calls = 0;
    {
        const Completion<> done = [&] { ++calls; };
        done();
        done();
    }
    EXPECT_EQ(calls, 1);
    {
        // A completion that is dropped without a call still fires once, but posted: the count
        // changes at the pump and not at the end of the block.
        const Completion<> forgotten = [&] { ++calls; };
    }
    EXPECT_EQ(calls, 1);
    session.pump();
    EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace engine

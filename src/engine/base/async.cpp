/*
 * Builds waits out of completion sources: a callback of the queue, a timer, a token or another
 * task ends the source, and the coroutine that awaits its task goes on.
 */
#include "engine/base/async.h"

namespace engine {

Task<void> nextFrame() {
    CompletionSource<void> done;
    Session& session = Session::current();
    session.queue().postAfterFrame(session.clock().frame(), [done] { done.trySetResult(); });
    return done.task();
}

Task<void> delay(TimeSpan span, CancelToken token, ClockKind clock) {
    token.throwIfCancelled();
    CompletionSource<void> done;
    Timers& timers = Session::current().timers();
    const std::uint64_t timer = timers.add(span, clock, [done] { done.trySetResult(); });
    // Lives as long as the wait, so the callback is unregistered once the timer has fired.
    // Whichever of the two comes first decides the outcome.
    const CancelRegistration registration = token.onCancel([done, token, timer, &timers] {
        timers.remove(timer);
        done.trySetCancelled(token);
    });
    co_await done.task();
}

Task<void> whenCancelled(CancelToken token) {
    CompletionSource<void> done;
    const CancelRegistration registration = token.onCancel([done] { done.trySetResult(); });
    co_await done.task();
}

Task<void> whenAll(std::vector<Task<void>> tasks) {
    std::optional<Error> failure;
    for (const Task<void>& task : tasks) {
        try {
            co_await task;
        } catch (...) {
            // Later errors are dropped, but the loop goes on, so that no task is still running
            // when this one fails.
            if (!failure) failure = Error::current();
        }
    }
    if (failure) throw *failure;
}

Task<void> keepUntilDone(std::shared_ptr<const void> object, Task<void> task) {
    if (task.isDone()) co_return;
    // Not awaited itself: an error that nobody else looks at is still to be logged.
    CompletionSource<void> done;
    task.whenDone([done] { done.trySetResult(); });
    co_await done.task();
}

}  // namespace engine

#pragma once

#include <functional>
#include <type_traits>
#include <vector>

#include "engine/base/session.h"
#include "engine/base/task.h"
#include "engine/base/workers.h"

namespace engine {

// Ends in a pass of the main queue of a later frame.
Task<void> nextFrame();
// Ends after the span on the session's clock; cancelled with the token.
Task<void> delay(TimeSpan span, CancelToken token = {}, ClockKind clock = ClockKind::Real);
// Ends when the token is cancelled, without an error.
Task<void> whenCancelled(CancelToken token);

inline bool isMainThread() {
    return Session::isMainThread();
}
inline void postToMain(std::function<void()> call) {
    Session::current().queue().post(std::move(call));
}

// Runs a plain function with copied inputs on a worker thread. Not started any more once the token is cancelled.
template <class Function>
auto runOnPool(Function function, CancelToken token = {}) -> Task<std::invoke_result_t<Function>> {
    using Result = std::invoke_result_t<Function>;
    CompletionSource<Result> done;
    Session::current().workers().run([done, token, function = std::move(function)]() mutable {
        try {
            token.throwIfCancelled();
            if constexpr (std::is_void_v<Result>) {
                function();
                done.trySetResult();
            } else {
                done.trySetResult(function());
            }
        } catch (...) {
            done.trySetError(Error::current());
        }
    });
    return done.task();
}

// Ends after all have ended; then fails with the first error in their order.
template <class T>
Task<std::vector<T>> whenAll(std::vector<Task<T>> tasks) {
    std::vector<T> results;
    std::optional<Error> failure;
    for (const Task<T>& task : tasks) {
        try {
            results.push_back(co_await task);
        } catch (...) {
            if (!failure) failure = Error::current();
        }
    }
    if (failure) throw *failure;
    co_return results;
}
Task<void> whenAll(std::vector<Task<void>> tasks);

// Keeps an object until the task has ended: for operations that are methods of it and that their starter may give up.
Task<void> keepUntilDone(std::shared_ptr<const void> object, Task<void> task);

// The index of the first task that has ended, however it ended; the lowest when there are several.
template <class T>
Task<int> whenAny(std::vector<Task<T>> tasks) {
    CompletionSource<void> any;
    for (const Task<T>& task : tasks) task.whenDone([any] { any.trySetResult(); });
    co_await any.task();
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        if (tasks[i].isDone()) co_return static_cast<int>(i);
    }
    co_return -1;
}

inline Error timeoutError() {
    return Error(ErrorKind::Timeout, "The task has timed out.");
}

// Ends `to` as `from` ends.
template <class T>
void forwardOutcome(const Task<T>& from, CompletionSource<T> to) {
    const std::weak_ptr weak = from.state();
    from.whenDone([weak, to] {
        const Task<T> ended(weak.lock());
        if (!ended) return;
        if (!ended.isOk()) {
            to.trySetError(ended.error());
        } else if constexpr (std::is_void_v<T>) {
            to.trySetResult();
        } else {
            to.trySetResult(ended.result());
        }
    });
}

namespace detail {

template <class T>
Task<T> untilCancelled(Task<T> task, CancelToken token) {
    CompletionSource<T> wait;
    forwardOutcome(task, wait);
    const CancelRegistration registration = token.onCancel([wait, token] { wait.trySetCancelled(token); });
    co_return co_await wait.task();
}

template <class T>
Task<T> untilTimeout(Task<T> task, TimeSpan span, ClockKind clock) {
    CompletionSource<T> wait;
    forwardOutcome(task, wait);
    Timers& timers = Session::current().timers();
    const std::uint64_t timer = timers.add(span, clock, [wait] { wait.trySetError(timeoutError()); });
    wait.task().whenDone([&timers, timer] { timers.remove(timer); });
    co_return co_await wait.task();
}

}  // namespace detail

// Ends the caller's wait when the token is cancelled; the operation itself goes on. A task that has ended already
// wins over a token that is cancelled already.
template <class T>
Task<T> withCancellation(Task<T> task, CancelToken token) {
    if (task.isDone() || !token.canBeCancelled()) return task;
    if (token.isCancelled()) return Task<T>::fromCancelled(token);
    return detail::untilCancelled(std::move(task), std::move(token));
}

inline constexpr TimeSpan noTimeout = TimeSpan(-TimeSpan::ticksPerMillisecond);

// Ends the caller's wait with a time-out error; the operation itself goes on. No time at all fails at once, unless the
// task has ended.
template <class T>
Task<T> withTimeout(Task<T> task, TimeSpan span, ClockKind clock = ClockKind::Real) {
    if (span < noTimeout) throw Error::outOfRange("timeoutMs");
    if (task.isDone() || span == noTimeout) return task;
    if (span <= TimeSpan::zero()) return Task<T>::fromError(timeoutError());
    return detail::untilTimeout(std::move(task), span, clock);
}

}  // namespace engine

#pragma once

#include <atomic>
#include <coroutine>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/cancel.h"
#include "engine/base/error.h"

// Tasks: operations that take time.
//
// A function that returns Task<T> and uses co_await or co_return starts at once on the caller's thread and runs to
// its first real wait before the call returns. Coroutines run on the main thread only. Two rules say when a waiting
// coroutine goes on:
//   - the end of a child operation resumes its parent inline, by transfer, without growing the stack;
//   - setting a CompletionSource posts its waiters to the main queue and returns first.
// Errors for wrong use belong into the call, not into the task: a plain function checks and throws, then calls the
// coroutine. Pass what a coroutine needs by value: it outlives the call.

namespace engine {

// What follows a flow of calls across its waits, such as the current activity and the log scopes. A coroutine starts
// with its caller's context; changes inside it don't reach the caller.
struct AmbientContext {
    virtual ~AmbientContext() = default;
};
std::shared_ptr<const AmbientContext>& ambientContext();

template <class T>
class Task;

namespace detail {

enum class TaskStatus : unsigned char { Pending, Done, Failed, Cancelled };

// Something that waits for a task; it is resumed or called once.
struct Waiter {
    virtual ~Waiter() = default;
    // Returns what should run next, or none.
    virtual std::coroutine_handle<> wake() = 0;
    // The task has gone without an end.
    virtual void abandon() {}
};

class TaskStateBase {
public:
    TaskStateBase() = default;
    TaskStateBase(const TaskStateBase&) = delete;
    ~TaskStateBase();

    TaskStatus status() const { return status_.load(std::memory_order_acquire); }
    bool isPending() const { return status() == TaskStatus::Pending; }
    const Error& error() const;
    bool setError(Error error);
    // Ends a coroutine's task; what it returns goes on at once.
    std::coroutine_handle<> end(std::optional<Error> error);
    // False when the task has ended already: the caller goes on at once.
    bool addWaiter(Waiter* waiter);
    void removeWaiter(Waiter* waiter);
    // Wakes all waiters; the last one is returned so that it can run by transfer.
    std::coroutine_handle<> wakeWaiters();
    static void postWaiters(std::shared_ptr<TaskStateBase> state);
    void throwIfFailed() const;

protected:
    // Runs `store` and ends the task, unless another outcome came first.
    template <class Store>
    bool finish(TaskStatus status, Store&& store) {
        std::lock_guard lock(mutex_);
        if (!isPending()) return false;
        store();
        status_.store(status, std::memory_order_release);
        return true;
    }

private:
    std::mutex mutex_;
    std::atomic<TaskStatus> status_ = TaskStatus::Pending;
    mutable std::atomic<bool> observed_ = false;
    std::optional<Error> error_;
    std::vector<Waiter*> waiters_;
};

template <class T>
class TaskState : public TaskStateBase {
public:
    template <class Value>
    bool setResult(Value&& value) {
        return finish(TaskStatus::Done, [&] { result_.emplace(std::forward<Value>(value)); });
    }
    // What a coroutine returned; the task ends with its frame.
    template <class Value>
    void keepResult(Value&& value) {
        result_.emplace(std::forward<Value>(value));
    }
    const T& result() const { return *result_; }

private:
    std::optional<T> result_;
};

template <>
class TaskState<void> : public TaskStateBase {
public:
    bool setResult() {
        return finish(TaskStatus::Done, [] {});
    }
};

// One coroutine frame in its session's list of those that live.
struct FrameLink {
    FrameLink();
    ~FrameLink();
    void enter();
    void leave();

    FrameLink *previous = nullptr, *next = nullptr, **list = nullptr;
    std::coroutine_handle<> frame;
    std::shared_ptr<const AmbientContext> context, outer;
};

template <class T>
struct TaskAwaiter final : Waiter {
    TaskAwaiter(std::shared_ptr<TaskState<T>> awaited, FrameLink& waiting)
        : state(std::move(awaited)), link(waiting) {}
    TaskAwaiter(const TaskAwaiter&) = delete;
    ~TaskAwaiter() override {
        if (suspended) state->removeWaiter(this);
    }

    bool await_ready() const {
        if (!state) throw Error(ErrorKind::NullReference, "An absent task was awaited.");
        return !state->isPending();
    }
    bool await_suspend(std::coroutine_handle<>) {
        link.leave();
        suspended = true;
        if (state->addWaiter(this)) return true;
        suspended = false;
        link.enter();
        return false;
    }
    std::coroutine_handle<> wake() override {
        suspended = false;
        link.enter();
        return link.frame;
    }
    T await_resume() {
        state->throwIfFailed();
        if constexpr (!std::is_void_v<T>) return state->result();
    }

    std::shared_ptr<TaskState<T>> state;
    FrameLink& link;
    bool suspended = false;
};

struct FinalAwaiter {
    bool await_ready() const noexcept { return false; }
    void await_resume() const noexcept {}
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> frame) const noexcept {
        // The frame goes first: whoever is resumed finds its arguments released.
        const auto state = std::move(frame.promise().state);
        std::optional<Error> error = std::move(frame.promise().failure);
        frame.promise().leave();
        frame.destroy();
        return state->end(std::move(error));
    }
};

template <class T>
struct PromiseBase : FrameLink {
    std::suspend_never initial_suspend() const noexcept { return {}; }
    FinalAwaiter final_suspend() const noexcept { return {}; }
    void unhandled_exception() { failure = Error::current(); }

    template <class U>
    TaskAwaiter<U> await_transform(const Task<U>& task) {
        return {task.state(), *this};
    }

    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();
    std::optional<Error> failure;
};

template <class T>
struct Promise : PromiseBase<T> {
    Task<T> get_return_object();
    template <class Value>
    requires std::is_convertible_v<Value, T>
    void return_value(Value&& value) { this->state->keepResult(std::forward<Value>(value)); }
};

template <>
struct Promise<void> : PromiseBase<void> {
    Task<void> get_return_object();
    void return_void() {}
};

}  // namespace detail

// The handle of an operation. Copies are the same task; it can be polled, awaited several times, or dropped: the
// operation goes on, and an error that nobody saw is logged. A default-made task is absent and counts as done.
template <class T = void>
class [[nodiscard]] Task {
public:
    using promise_type = detail::Promise<T>;

    Task() = default;
    explicit Task(std::shared_ptr<detail::TaskState<T>> state) : state_(std::move(state)) {}

    static Task fromError(Error error) {
        auto state = std::make_shared<detail::TaskState<T>>();
        state->setError(std::move(error));
        return Task(std::move(state));
    }
    static Task fromCancelled(const CancelToken& token = {}) { return fromError(token.error()); }

    explicit operator bool() const { return state_ != nullptr; }
    bool operator==(const Task&) const = default;

    bool isDone() const { return !state_ || !state_->isPending(); }
    bool isOk() const { return !state_ || state_->status() == detail::TaskStatus::Done; }
    bool isFailed() const { return state_ && state_->status() == detail::TaskStatus::Failed; }
    bool isCancelled() const { return state_ && state_->status() == detail::TaskStatus::Cancelled; }
    // Of a task that failed or was cancelled.
    const Error& error() const { return state_->error(); }
    // Of a task that is done; throws its error when it has one.
    auto result() const -> std::add_lvalue_reference_t<std::add_const_t<T>> {
        if (!state_ || state_->isPending()) throw Error::invalidOperation("The task hasn't ended.");
        state_->throwIfFailed();
        if constexpr (!std::is_void_v<T>) return state_->result();
    }

    // Calls when the task has ended: at once if it has, otherwise where an awaiting coroutine would go on. Don't hold
    // the task itself in the call; it would keep one that never ends alive.
    void whenDone(std::function<void()> call) const;
    // Says that nobody will look at the result; an error is still logged.
    void forget() const {}

    const std::shared_ptr<detail::TaskState<T>>& state() const { return state_; }

private:
    std::shared_ptr<detail::TaskState<T>> state_;
};

template <class T>
Task<std::decay_t<T>> taskOf(T&& value) {
    auto state = std::make_shared<detail::TaskState<std::decay_t<T>>>();
    state->setResult(std::forward<T>(value));
    return Task<std::decay_t<T>>(std::move(state));
}
Task<void> doneTask();

// A task that is ended by hand, from any thread. The first outcome wins; later ones are refused without harm.
template <class T = void>
class CompletionSource {
public:
    Task<T> task() const { return Task<T>(state_); }

    template <class Value = T>
    requires(!std::is_void_v<T>) bool trySetResult(Value&& value) const {
        if (!state_->setResult(std::forward<Value>(value))) return false;
        state_->postWaiters(state_);
        return true;
    }
    bool trySetResult() const requires std::is_void_v<T> {
        if (!state_->setResult()) return false;
        state_->postWaiters(state_);
        return true;
    }
    bool trySetError(Error error) const {
        if (!state_->setError(std::move(error))) return false;
        state_->postWaiters(state_);
        return true;
    }
    bool trySetCancelled(const CancelToken& token = {}) const { return trySetError(token.error()); }

private:
    std::shared_ptr<detail::TaskState<T>> state_ = std::make_shared<detail::TaskState<T>>();
};

namespace detail {

void addCallback(TaskStateBase& state, std::function<void()> call);

template <class T>
Task<T> Promise<T>::get_return_object() {
    this->frame = std::coroutine_handle<Promise>::from_promise(*this);
    return Task<T>(this->state);
}

inline Task<void> Promise<void>::get_return_object() {
    frame = std::coroutine_handle<Promise>::from_promise(*this);
    return Task<void>(state);
}

}  // namespace detail

template <class T>
void Task<T>::whenDone(std::function<void()> call) const {
    if (!state_) return call();
    detail::addCallback(*state_, std::move(call));
}

}  // namespace engine

/*
 * Carries the outcome of an operation to those who wait for it. A coroutine's end stores the
 * outcome and hands back a waiter to run next; a task ended by hand posts its waiters to the main
 * queue instead. FrameLink lists the live coroutine frames and swaps the ambient context when they
 * suspend and resume.
 */
#include "engine/base/task.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/task_frames.h"

namespace engine {

std::shared_ptr<const AmbientContext>& ambientContext() {
    thread_local std::shared_ptr<const AmbientContext> context;
    return context;
}

Task<void> doneTask() {
    auto state = std::make_shared<detail::TaskState<void>>();
    state->setResult();
    return Task<void>(std::move(state));
}

namespace detail {

TaskStateBase::~TaskStateBase() {
    if (status() == TaskStatus::Failed && !observed_) logException(*error_, "Operation that nobody awaited");
    // A callback still listed here frees itself; an awaiting coroutine shares ownership of the
    // state, so it isn't among them.
    for (Waiter* waiter : waiters_) waiter->abandon();
}

const Error& TaskStateBase::error() const {
    if (!error_) throw Error::invalidOperation("The task has no error.");
    observed_ = true;
    return *error_;
}

bool TaskStateBase::setError(Error error) {
    const TaskStatus status = error.isCancelled() ? TaskStatus::Cancelled : TaskStatus::Failed;
    return finish(status, [&] { error_.emplace(std::move(error)); });
}

std::coroutine_handle<> TaskStateBase::end(std::optional<Error> error) {
    if (error) {
        setError(std::move(*error));
    } else {
        finish(TaskStatus::Done, [] {});
    }
    return wakeWaiters();
}

bool TaskStateBase::addWaiter(Waiter* waiter) {
    std::lock_guard lock(mutex_);
    // Tested under the mutex that `finish` holds: a waiter is either listed before the end, or
    // refused and goes on by itself.
    if (!isPending()) return false;
    waiters_.push_back(waiter);
    return true;
}

void TaskStateBase::removeWaiter(Waiter* waiter) {
    std::lock_guard lock(mutex_);
    std::erase(waiters_, waiter);
}

// Takes waiters one by one and wakes them without the lock, since a resumed coroutine may destroy
// another, which then calls removeWaiter. Of three waiters, two are resumed here and the third is
// returned.
std::coroutine_handle<> TaskStateBase::wakeWaiters() {
    for (;;) {
        Waiter* waiter = nullptr;
        bool last = false;
        {
            std::lock_guard lock(mutex_);
            if (waiters_.empty()) return std::noop_coroutine();
            waiter = waiters_.front();
            waiters_.erase(waiters_.begin());
            last = waiters_.empty();
        }
        const std::coroutine_handle<> next = waiter->wake();
        if (last) return next;
        next.resume();
    }
}

void TaskStateBase::postWaiters(std::shared_ptr<TaskStateBase> state) {
    {
        std::lock_guard lock(state->mutex_);
        if (state->waiters_.empty()) return;
    }
    if (!Session::exists()) return;
    Session::current().queue().post([state = std::move(state)] { state->wakeWaiters().resume(); });
}

void TaskStateBase::throwIfFailed() const {
    if (error_) throw error();
}

void addCallback(TaskStateBase& state, std::function<void()> call) {
    struct Callback final : Waiter {
        explicit Callback(std::function<void()> function) : call(std::move(function)) {}
        std::coroutine_handle<> wake() override {
            const std::unique_ptr<Callback> self(this);
            guarded("Completion callback", call);
            return std::noop_coroutine();
        }
        void abandon() override { delete this; }
        std::function<void()> call;
    };
    // Owns itself: either wake or abandon deletes it.
    auto* waiting = new Callback(std::move(call));
    if (!state.addWaiter(waiting)) waiting->wake();
}

// Both begin as the caller's context because the body starts without an enter; the first leave
// then gives the caller its own back.
FrameLink::FrameLink() : context(ambientContext()), outer(ambientContext()) {
    Session::current().frames().add(*this);
}

FrameLink::~FrameLink() {
    (previous ? previous->next : *list) = next;
    if (next) next->previous = previous;
}

void FrameLink::enter() {
    outer = std::exchange(ambientContext(), context);
}

// Keeps the coroutine's present context for its next enter and restores the one that enter
// replaced.
void FrameLink::leave() {
    context = std::exchange(ambientContext(), std::move(outer));
}

}  // namespace detail
}  // namespace engine

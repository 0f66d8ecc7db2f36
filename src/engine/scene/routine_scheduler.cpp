/*
 * Runs the routines of components in steps over the frames. `start` runs a routine at once up to
 * its first wait, which notes in the RoutineRun what it waits for; `pass` looks through the runs
 * and resumes the innermost coroutine of those that are due. Nested routines hand control to each
 * other directly and keep `leaf` up to date. Stopping can happen from inside a running routine or
 * condition, so `drop` may only mark a run, and entries leave `runs_` only at the end of the
 * outermost pass.
 */
#include "engine/scene/routine_scheduler.h"

#include <cstdint>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_name.h"
#include "engine/scene/component.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"

namespace engine {

// One started routine with the routines that it waits for; `leaf` is the innermost one.
struct RoutineRun {
    Component* host;
    Routine root;
    std::shared_ptr<RoutineHandle::State> state;
    std::coroutine_handle<> leaf;
    RoutineWait wait;
    double due = 0;
    // The frame in which the wait began; `isOver` refuses to end a wait within it.
    std::int64_t since = 0;
    // `isRunning` is also set while the run's condition is asked. `isStopped` marks normal ends
    // too, not just stopped routines.
    bool isRunning = false, isStopped = false;
};

namespace {

// Sums of frame times may end a hair below the time that was asked for.
constexpr double tolerance = 1e-9;

bool isOver(const RoutineRun& run) {
    const Clock& clock = Session::current().clock();
    // waitFrames(2) begun in frame 10 is due in frame 12; waitFrames(0) is due in 10 but held back
    // here until 11.
    if (clock.frame() <= run.since) return false;
    switch (run.wait.kind) {
        case RoutineWait::Kind::Frames:
            return static_cast<double>(clock.frame()) >= run.due;
        case RoutineWait::Kind::Seconds:
            return clock.time() >= run.due - tolerance;
        case RoutineWait::Kind::RealSeconds:
            return clock.realtime() >= run.due - tolerance;
        case RoutineWait::Kind::Condition:
            return run.wait.condition();
        case RoutineWait::Kind::EndOfFrame:
            // Only the pass after drawing ends this wait, and it doesn't ask here.
            return false;
    }
    return false;
}

}  // namespace

std::coroutine_handle<> Routine::promise_type::End::await_suspend(
    std::coroutine_handle<promise_type> frame) const noexcept {
    const promise_type& ended = frame.promise();
    // The outermost routine has nobody to go back to: control returns to RoutineScheduler::resume,
    // which finds the frame done.
    if (!ended.parent) return std::noop_coroutine();
    ended.run->leaf = ended.parent;
    return ended.parent;
}

void Routine::promise_type::Wait::await_suspend(std::coroutine_handle<promise_type> frame) {
    RoutineRun& run = *frame.promise().run;
    const Clock& clock = Session::current().clock();
    // One wait per run is enough, because only the innermost routine can be waiting.
    run.wait = std::move(wait);
    run.since = clock.frame();
    switch (run.wait.kind) {
        case RoutineWait::Kind::Frames:
            run.due = static_cast<double>(clock.frame()) + run.wait.amount;
            break;
        case RoutineWait::Kind::Seconds:
            run.due = clock.time() + run.wait.amount;
            break;
        case RoutineWait::Kind::RealSeconds:
            run.due = clock.realtime() + run.wait.amount;
            break;
        default:
            break;
    }
}

std::coroutine_handle<> Routine::promise_type::Child::await_suspend(
    std::coroutine_handle<promise_type> frame) {
    promise_type& child = routine.frame_.promise();
    child.run = frame.promise().run;
    child.parent = frame;
    child.run->leaf = routine.frame_;
    // The child starts within the same step, so awaiting a routine costs no frame by itself.
    return routine.frame_;
}

void Routine::promise_type::Child::await_resume() const {
    // A child's error surfaces at the parent's co_await, where the parent can catch it.
    if (routine.frame_ && routine.frame_.promise().failure) throw *routine.frame_.promise().failure;
}

RoutineScheduler& RoutineScheduler::current() {
    return MainLoop::current().routines();
}

RoutineScheduler::RoutineScheduler() = default;
RoutineScheduler::~RoutineScheduler() = default;

RoutineHandle RoutineScheduler::start(Component& host, Routine routine) {
    auto state = std::make_shared<RoutineHandle::State>();
    if (!routine.frame_) {
        state->ended.trySetResult();
        return RoutineHandle(std::move(state));
    }
    auto run = std::make_unique<RoutineRun>();
    state->run = run.get();
    run->host = &host;
    run->state = state;
    // Must be read before the move below, which empties `routine`.
    run->leaf = routine.frame_;
    run->root = std::move(routine);
    run->root.frame_.promise().run = run.get();
    host.hasRoutines_ = true;
    runs_.push_back(std::move(run));
    resume(*state->run);
    return RoutineHandle(std::move(state));
}

void RoutineScheduler::resume(RoutineRun& run) {
    run.isRunning = true;
    run.leaf.resume();
    run.isRunning = false;
    // Suspended at a wait: a later pass goes on from there.
    if (!run.isStopped && !run.root.frame_.done()) return;
    if (!run.isStopped) {
        const std::optional<Error>& failure = run.root.frame_.promise().failure;
        if (failure && !failure->isCancelled()) {
            logException(*failure, "Routine of " + classNameOf(*run.host) + " on " + run.host->node().path());
        }
        // Also after an error, so whoever awaits the handle goes on normally. For a stopped run,
        // `stop` sets the cancelled state instead.
        run.state->ended.trySetResult();
    }
    drop(run);
}

void RoutineScheduler::drop(RoutineRun& run) {
    run.isStopped = true;
    run.state->run = nullptr;
    // A coroutine can't be destroyed while it runs. `resume` or `pass` calls `drop` again once
    // control is back, and that call frees it.
    if (run.isRunning) return;
    // The run itself goes at the end of the next pass; what its routine holds goes now.
    const RoutineWait wait = std::move(run.wait);
    const Routine routine = std::move(run.root);
}

void RoutineScheduler::stop(const RoutineHandle& routine) {
    if (!routine.state_ || !routine.state_->run) return;
    // The caller's handle may live in the very coroutine that `drop` destroys, so the state is
    // held here.
    const std::shared_ptr<RoutineHandle::State> state = routine.state_;
    drop(*state->run);
    state->ended.trySetCancelled();
}

void RoutineScheduler::stopAll(Component& host) {
    host.hasRoutines_ = false;
    // By index, as destructors run by `stop` may start routines and so make `runs_` grow.
    for (std::size_t i = 0, count = runs_.size(); i < count; ++i) {
        if (runs_[i]->host == &host) stop(RoutineHandle(runs_[i]->state));
    }
}

void RoutineScheduler::pass(bool afterDrawing) {
    ++passes_;
    // Routines started during this pass have already taken their first step and wait for the next
    // one.
    for (std::size_t i = 0, count = runs_.size(); i < count; ++i) {
        RoutineRun& run = *runs_[i];
        if (run.isStopped || run.isRunning) continue;
        bool due = afterDrawing && run.wait.kind == RoutineWait::Kind::EndOfFrame;
        if (!afterDrawing) {
            // A condition may stop its own routine; the mark keeps `drop` from destroying the
            // condition during its call.
            run.isRunning = true;
            const bool hasAnswered = guarded("Condition of a routine", [&] { due = isOver(run); });
            run.isRunning = false;
            // A condition that throws ends its routine as cancelled.
            if (!hasAnswered) stop(RoutineHandle(run.state));
            if (run.isStopped) drop(run);
        }
        if (due && !run.isStopped) resume(run);
    }
    // An inner pass must not erase, since the outer one still counts through `runs_` by index.
    if (--passes_ == 0)
        std::erase_if(runs_, [](const auto& run) { return run->isStopped && !run->isRunning; });
}

}  // namespace engine

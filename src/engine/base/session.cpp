/*
 * Keeps the one running session and drives its frames. A step moves the clock, then calls the
 * frame function or pump, which runs the due timers before it drains the queue, so that what they
 * post still runs in that frame. Ending has a fixed order: cancel, drain, drop the workers, drain
 * again, close the queue, destroy the coroutines that still wait.
 */
#include "engine/base/session.h"

#include <chrono>
#include <ctime>

#include "engine/base/error.h"
#include "engine/base/log.h"
#include "engine/base/task_frames.h"
#include "engine/base/workers.h"

namespace engine {
namespace {

// The only mutable static: which session is running.
Session* running = nullptr;

}  // namespace

double Timers::now(ClockKind kind) const {
    return kind == ClockKind::Real ? clock_.realtime() : clock_.focusedTime();
}

std::uint64_t Timers::add(TimeSpan after, ClockKind kind, std::function<void()> call) {
    const double due = now(kind) + after.totalSeconds();
    std::lock_guard lock(mutex_);
    // Ids start at 1, which leaves 0 to mean no timer in remove.
    timers_[static_cast<int>(kind)].emplace(due, Timer{++lastId_, std::move(call)});
    return lastId_;
}

void Timers::remove(std::uint64_t id) {
    if (id == 0) return;
    // Declared before the lock and so destroyed after it is released: the destructor of something
    // captured may call add or remove without a deadlock.
    std::function<void()> dropped;
    std::lock_guard lock(mutex_);
    for (auto& timers : timers_) {
        for (auto timer = timers.begin(); timer != timers.end(); ++timer) {
            if (timer->second.id != id) continue;
            dropped = std::move(timer->second.call);
            timers.erase(timer);
            return;
        }
    }
}

void Timers::runDue() {
    for (const ClockKind kind : {ClockKind::Real, ClockKind::Focused}) {
        // Timers that are added meanwhile wait for the next frame, also those of 0 seconds.
        std::vector<std::function<void()>> due;
        {
            std::lock_guard lock(mutex_);
            auto& timers = timers_[static_cast<int>(kind)];
            // A timer due exactly now is included: at 2.0, those of 1.5 and 2.0 run and 2.5 stays.
            const auto end = timers.upper_bound(now(kind));
            for (auto timer = timers.begin(); timer != end; ++timer)
                due.push_back(std::move(timer->second.call));
            timers.erase(timers.begin(), end);
        }
        for (const auto& call : due) guarded("Timer", call);
    }
}

Session::Session(int workers)
    : timers_(clock_), mainThread_(std::this_thread::get_id()), workerCount_(workers) {
    if (running) throw Error::invalidOperation("A session is running already.");
    frames_ = std::make_unique<detail::FrameList>();
    running = this;
}

Session::~Session() {
    end();
    // The map lets go first; the vector then releases the objects newest first, so one that
    // fetched another in its constructor goes before it. `running` is still set meanwhile.
    slots_.clear();
    while (!slotOrder_.empty()) slotOrder_.pop_back();
    running = nullptr;
}

Session& Session::current() {
    if (!running) throw Error::invalidOperation("No session is running.");
    return *running;
}

bool Session::exists() {
    return running != nullptr;
}
bool Session::isMainThread() {
    return running && running->mainThread_ == std::this_thread::get_id();
}

WorkerPool& Session::workers() {
    if (!workers_) workers_ = std::make_unique<WorkerPool>(workerCount_);
    return *workers_;
}

void Session::pump() {
    timers_.runDue();
    queue_.drain(clock_.frame());
}

void Session::step(double seconds) {
    if (workers_) workers_->waitUntilIdle();
    clock_.advance(seconds);
    frame_ ? frame_() : pump();
}

bool Session::runUntil(const std::function<bool()>& condition, double realSeconds) {
    // On a busy machine the same frames take longer. What other programs take of the time doesn't count, and the
    // session's own clock has moved as far, too.
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(realSeconds);
    const std::clock_t start = std::clock();
    const double end = clock_.unscaledTime() + realSeconds;
    double waited = 0;
    while (!condition()) {
        const double worked = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        // All three must have run out. With 30 seconds allowed, 40 on the wall but only 12 of
        // processor time and 5 waited keep it going, as 17 is below 30.
        if (std::chrono::steady_clock::now() > deadline && worked + waited > realSeconds &&
            clock_.unscaledTime() > end)
            return false;
        // An idle wait takes hardly any processor time, so it is counted here as a millisecond.
        if (!queue_.waitForWork(1)) waited += 0.001;
        step();
    }
    return true;
}

void Session::abandonOperations() {
    frames_->destroyAll();
}

void Session::end() {
    if (ended_) return;
    // Set before anything is called, so that a nested call, or the destructor's after an explicit
    // one, returns at once.
    ended_ = true;
    ending_.cancel();
    queue_.drain(clock_.frame());
    workers_.reset();
    // Whoever goes on now must not begin anything that would still be running when all else has gone.
    workers_ = std::make_unique<WorkerPool>(0);
    queue_.drain(clock_.frame());
    queue_.close();
    frames_->destroyAll();
}

}  // namespace engine
